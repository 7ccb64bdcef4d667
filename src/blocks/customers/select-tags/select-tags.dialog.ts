import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import type { CustomerTag } from '#backend/customers';

/** Chooses the tag of a customer. A customer has only one. */
@Component({
  imports: [IonButton, IonFooter, ListPickerComponent],
  template: `
    <app-list-picker
      key="tag_id"
      label="tag_name"
      [heading]="t('Select tags')"
      [emptyText]="t('No tags found')"
      [list]="tags"
      [chosenId]="selected()?.tag_id"
      (choose)="selected.set($event)"
    >
      <ng-template #row let-tag>
        <span class="vm-tag" [style.--c]="tag.tag_color">{{ tag.tag_name }}</span>
      </ng-template>
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="submit()">{{ t('Submit') }}</ion-button>
        </div>
      </ion-footer>
    </app-list-picker>
  `,
})
export default class SelectTagsDialog {
  private readonly customers = inject(CustomerService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<{ selectedTag?: CustomerTag }, CustomerTag>();
  readonly t = t;

  readonly selected = signal(this.page.params.selectedTag);
  readonly tags = singlePageList(() => this.customers.getAllCustomerTag(this.garageId));

  constructor() {
    void this.tags.reload();
  }

  submit(): void {
    const tag = this.selected();
    if (tag?.tag_id) this.page.close(tag);
    else void this.util.presentToast('Please select tag');
  }
}
