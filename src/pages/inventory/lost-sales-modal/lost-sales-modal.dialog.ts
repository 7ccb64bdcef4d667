import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { AnalyticsService } from '#core/pages/analytics';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import type { PartRecord } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { phoneCodeText, internationalNumberError } from '#rules/customers/phone-number';
import { LOST_SALE_REASONS } from '#rules/stock/lost-sale-reasons';

interface Params {
  /** The part that the customer wanted, if the garage has it in its list. */
  part?: PartRecord;
  /** Otherwise, the text that the user has searched for. */
  search_string?: string;
}

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonInput, IonSelect, IonSelectOption],
  template: `
    <app-header [headerTitle]="t('Record lost sale')" />
    <ion-content>
      <ion-card>
        <div class="vm-fields">
          <ion-input
            labelPlacement="stacked"
            maxlength="255"
            [label]="t('Part name') + ' *'"
            [readonly]="!!part"
            [ngModel]="lostSale().part_name"
            (ngModelChange)="set({ part_name: $event })"
          />
          <ion-input
            labelPlacement="stacked"
            maxlength="255"
            autocapitalize="words"
            [label]="t('Customer name')"
            [ngModel]="lostSale().customer_name"
            (ngModelChange)="set({ customer_name: $event })"
          />
          <ion-input
            labelPlacement="stacked"
            type="tel"
            maxlength="20"
            [label]="t('Mobile no.') + codeText"
            [ngModel]="lostSale().mobile_number"
            (ngModelChange)="set({ mobile_number: $event })"
          />
          <ion-select
            labelPlacement="stacked"
            interface="popover"
            toggleIcon="chevron-down"
            [label]="t('Select reason') + ' *'"
            [ngModel]="lostSale().reason"
            (ngModelChange)="set({ reason: $event })"
          >
            @for (reason of reasons; track reason[0]) {
              <ion-select-option [value]="reason[0]">{{ t(reason[1]) }}</ion-select-option>
            }
          </ion-select>
        </div>
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class LostSalesDialog {
  private readonly inventory = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<Params, boolean>();
  readonly part = this.page.params.part;
  readonly t = t;

  private readonly phoneCode = String(this.storage.get('SYSTEM_COUNTRY')?.phone_code ?? '');
  readonly codeText = phoneCodeText(this.phoneCode);
  readonly reasons = Object.entries(LOST_SALE_REASONS);
  readonly lostSale = signal({
    part_name: this.part?.part_display_name ?? this.page.params.search_string ?? '',
    customer_name: '',
    mobile_number: '',
    reason: '',
  });

  constructor() {
    inject(AnalyticsService).trackView('LostSalesModalPage');
    askBeforeLosing(this.lostSale);
  }

  set(changes: Partial<ReturnType<typeof this.lostSale>>): void {
    this.lostSale.update((lostSale) => ({ ...lostSale, ...changes }));
  }

  save = userAction(async () => {
    const { part_name, mobile_number, reason } = this.lostSale();
    if (!part_name.trim()) return this.util.presentToast('Please enter part name');
    if (!reason) return this.util.presentToast('Please select reason');
    const error = internationalNumberError(mobile_number, this.phoneCode);
    if (error) return this.util.presentToast(error);
    const { garage_id } = this.storage.garage;
    await this.inventory.createLostSale({ ...this.lostSale(), part_id: this.part?.part_id, garage_id });
    void this.util.presentToast('Lost sale reason logged successfully', 'done');
    this.page.close(true);
  });
}
