import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { changedMembers } from '#core/typed/changed-members';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ColourChoiceComponent } from '#shared/colour-choice.component';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { OrderService } from '#backend/order.service';
import type { OrderSubStatus } from '#backend/orders';
import './icons';
import { inSequence, newSubStatus, subStatusError } from './sub-status';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { type NumberKind, WHOLE } from '#blocks/money/parse-number';

const TITLES = {
  list: text('Manage order sub-statuses'),
  edit: text('Edit order sub-status'),
  create: text('Create order sub-status'),
};

/** Lists, creates and edits the garage's sub-statuses, which divide the status "in progress" of orders into steps. */
@Component({
  imports: [
    ColourChoiceComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    NumberFieldDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonToggle,
  ],
  templateUrl: './create-substatus.dialog.html',
  styles: `
    .status {
      border: 2px solid var(--c);
      border-inline-start-width: 8px;
    }
    .buttons {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 8px;
    }
  `,
})
export default class CreateSubstatusDialog {
  private readonly backend = inject(OrderService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef();
  readonly t = t;
  readonly SEQUENCE_NUMBER: NumberKind = { ...WHOLE, max: 99 };

  readonly subStatuses = singlePageList(async () => inSequence(await this.backend.getAllSubStatuses(this.garageId)));
  readonly view = signal<keyof typeof TITLES>('list');
  readonly title = computed(() => TITLES[this.view()]);
  /** Kept separately, so that a new sub-status that the user has typed isn't lost while they look at the list. */
  private readonly records = signal({ create: newSubStatus(this.garageId), edit: newSubStatus(this.garageId) });
  private readonly isNew = computed(() => this.view() !== 'edit');
  readonly record = computed(() => this.records()[this.isNew() ? 'create' : 'edit']);
  private stored?: OrderSubStatus;

  constructor() {
    const isEdited = () => !this.isNew() && Object.keys(changedMembers(this.record(), this.stored!)).length > 0;
    askBeforeLosing(() => [this.records().create, isEdited()]);
    void this.subStatuses.reload();
  }

  edit(subStatus: OrderSubStatus): void {
    this.view.set('edit');
    this.stored = subStatus;
    this.set(subStatus);
  }

  set(changes: Partial<OrderSubStatus>): void {
    const record = { ...this.record(), ...changes };
    this.records.update((records) => ({ ...records, [this.isNew() ? 'create' : 'edit']: record }));
  }

  save = userAction(() => (this.isNew() ? this.create() : this.update()));

  private async create(): Promise<void> {
    const record = { ...this.record(), name: this.record().name.trim() };
    const error = subStatusError(record, this.subStatuses.rows());
    if (error) return this.util.presentToast(error);
    await this.backend.createSubStatus(record);
    this.set(newSubStatus(this.garageId));
    this.showList();
    await this.util.presentToast('Sub-status created successfully', 'done');
  }

  private async update(): Promise<void> {
    const { order_sub_status_id, name, color, sequence_number, status, updated_at } = this.record();
    const record = { garage_id: this.garageId, name, color, sequence_number, status, updated_at };
    await this.backend.editSubstatus(record, order_sub_status_id!);
    this.showList();
  }

  showList(): void {
    this.view.set('list');
    void this.subStatuses.reload({ keepRows: true });
  }
}
