import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { userAction } from '#core/backend/busy';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { localMediumTime } from '#core/words/day-forms';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import type { StoredOrderNote } from '#backend/order-log';
import { OrderService } from '#backend/order.service';
import type { ServiceBreakupItem } from '#backend/orders';
import '../icons';

type NotedService = Pick<ServiceBreakupItem, 'service_id' | 'service_name'>;

@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonIcon,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    ListEndComponent,
  ],
  template: `
    <app-header [headerTitle]="t('Internal notes')">
      <ion-button [attr.aria-label]="t('Reset')" (click)="reset()"><ion-icon slot="icon-only" name="refresh" /></ion-button>
    </app-header>
    <ion-content>
      <!-- a note can only be added to a service -->
      @if (services.length || editedNote()) {
        <ion-card>
          <ion-select labelPlacement="stacked" interface="popover" toggleIcon="chevron-down" [label]="t('Service')" [(ngModel)]="service">
            @for (line of services; track line.service_id) {
              <ion-select-option [value]="line.service_id">{{ line.service_name }}</ion-select-option>
            }
          </ion-select>
          <ion-textarea labelPlacement="stacked" autoGrow [rows]="2" [label]="t('Note')" [(ngModel)]="note" />
          <ion-card-content>
            <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t(editedNote() ? 'Update note' : 'Save') }}</ion-button>
          </ion-card-content>
        </ion-card>
      }
      @if (notes.rows().length) {
        <ion-card>
          @for (entry of notes.rows(); track entry.order_note_id) {
            <ion-card-content>
              <div class="vm-bar">
                <b
                  ><bdi>{{ nameOf(entry) }}</bdi></b
                >
                <span class="vm-note vm-end">
                  <span dir="ltr">{{ timeOf(entry) }}</span>
                  @if (entry.created_by_name; as name) {
                    <br />{{ t('By') }}: <bdi>{{ name }}</bdi>
                  }
                </span>
              </div>
              <div class="vm-bar">
                <p class="vm-written">
                  <bdi>{{ entry.order_note }}</bdi>
                </p>
                <button class="vm-tap vm-end" [attr.aria-label]="t('Edit')" (click)="edit(entry)"><ion-icon name="edit" /></button>
              </div>
            </ion-card-content>
          }
        </ion-card>
      }
      <app-list-end [list]="notes" emptyIcon="note" [emptyText]="t('No notes yet')" />
    </ion-content>
  `,
})
export default class OrderNotesDialog {
  private readonly orders = inject(OrderService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  /** `activitylog`: shows only the notes on this service, not those on the whole order. */
  readonly page = pageRef<{ services?: NotedService[]; orderid?: number; activitylog?: NotedService & { order_id: number } }>();
  readonly t = t;

  private readonly singleService = this.page.params.activitylog;
  private readonly orderId = (this.singleService?.order_id ?? this.page.params.orderid)!;
  /** Without duplicates, because a service may have two lines. */
  readonly services = [
    ...new Map(
      (this.singleService ? [this.singleService] : (this.page.params.services ?? [])).map((line) => [line.service_id, line]),
    ).values(),
  ];
  readonly notes = singlePageList(() => this.orders.getInternalNote(this.orderId, this.singleService?.service_id));
  readonly service = signal(this.singleService?.service_id);
  readonly note = signal('');
  /** The note that is being edited. */
  readonly editedNote = signal<StoredOrderNote | undefined>(undefined);

  constructor() {
    askBeforeLosing(() => this.note() !== (this.editedNote()?.order_note ?? ''));
    void this.notes.reload();
  }

  nameOf({ service_id }: StoredOrderNote): string {
    return this.services.find((line) => line.service_id === service_id)?.service_name ?? '';
  }
  timeOf({ created_at }: StoredOrderNote): string {
    return localMediumTime(created_at, this.storage.get('GARAGE_INFO')?.time_zone);
  }

  edit(entry: StoredOrderNote): void {
    this.editedNote.set(entry);
    this.service.set(entry.service_id);
    this.note.set(entry.order_note);
  }

  reset(): void {
    this.editedNote.set(undefined);
    this.service.set(this.singleService?.service_id);
    this.note.set('');
  }

  save = userAction(async () => {
    const service_id = this.service();
    const edited = this.editedNote();
    if (!service_id) return this.util.presentToast('Please select service');
    if (!this.note()) return this.util.presentToast('Please add internal note');
    const { user_id } = this.storage.get('GARAGE_USER_INFO')!;
    const note = { order_note: this.note(), order_id: this.orderId, user_id, service_id };
    try {
      if (edited) this.editedNote.set(await this.orders.updateOrderNote(edited.order_note_id, { ...note, updated_at: edited.updated_at }));
      else {
        await this.orders.addInternalNote(note);
        this.note.set('');
        void this.util.presentToast('Service note added successfully', 'done');
      }
    } finally {
      await this.notes.reload({ keepRows: true });
    }
  });
}
