import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { GarageService } from '#backend/garage.service';
import type { GarageTag } from '#backend/lists';
import { tagEditor } from '../dialogs';
import './icons';

/** Edits the tags for orders and appointments, and those for customers. */
@Component({
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonSegment, IonSegmentButton, ListPageComponent],
  template: `
    <app-list-page [heading]="t('Tags')" [list]="tags()" emptyIcon="tag" [emptyText]="t('No tags found')">
      <ion-button bar [attr.aria-label]="t('Create new tag')" (click)="edit()" [disabled]="edit.busy()">
        <ion-icon slot="icon-only" name="add" />
      </ion-button>
      <ion-segment [(ngModel)]="kind" (ngModelChange)="show()">
        <ion-segment-button value="order">{{ t('Orders') }}</ion-segment-button>
        <ion-segment-button value="customer">{{ t('Customers') }}</ion-segment-button>
      </ion-segment>
      <ion-card>
        @for (tag of tags().rows(); track tag.tag_id) {
          <div class="vm-head">
            <h2>
              <span class="vm-tag" [style.--c]="tag.tag_color">{{ tag.tag_name }}</span>
            </h2>
            <ion-button fill="clear" size="small" (click)="edit(tag)" [disabled]="edit.busy()">{{ t('Edit') }}</ion-button>
            <ion-button fill="clear" [attr.aria-label]="t('Delete')" (click)="remove(tag)" [disabled]="remove.busy()">
              <ion-icon slot="icon-only" name="trash" />
            </ion-button>
          </div>
        }
      </ion-card>
      <ion-button empty fill="outline" (click)="edit()">{{ t('Create new tag') }}</ion-button>
    </app-list-page>
  `,
})
export default class GarageTagsPage {
  private readonly service = inject(GarageService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;

  private readonly lists = {
    order: singlePageList(() => this.service.getGarageTags()),
    customer: singlePageList(() => this.service.getAllCustomerTag(this.garageId)),
  };
  readonly kind = signal<keyof typeof this.lists>('order');
  readonly tags = computed(() => this.lists[this.kind()]);

  constructor() {
    this.show();
  }

  show(): void {
    void this.tags().reload({ keepRows: true });
  }

  edit = userAction(async (tag?: GarageTag) => {
    await this.dialogs.open(tagEditor, { tag, isCustomerTag: this.kind() === 'customer' });
    this.show();
  });

  remove = userAction(async ({ tag_id }: GarageTag) => {
    if (!(await this.util.confirm('Are you sure?', 'Do you want to delete this tag?', 'Yes', 'No', true))) return;
    await (this.kind() === 'customer' ? this.service.deleteCustomerTag(tag_id!) : this.service.deleteTag(tag_id!));
    this.show();
    await this.util.presentToast('Tag removed successfully', 'done');
  });
}
