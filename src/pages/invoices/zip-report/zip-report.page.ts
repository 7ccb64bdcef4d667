import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { userAction } from '#core/backend/busy';
import { garageToday } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ANY_DAYS, PAST_PERIODS, type PeriodChoice } from '#shared/period/period';
import { PeriodComponent } from '#shared/period/period.component';
import type { CustomerData } from '#backend/customers';
import { OrderService } from '#backend/order.service';
import { customerPicker } from '#blocks/customers/dialogs';
import { archiveDays, isTooLong } from './archive-days';

/** Requests the invoices of a period in one file. It is created later and sent by email. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonRadio,
    IonRadioGroup,
    PeriodComponent,
  ],
  template: `
    <app-header [headerTitle]="t('Invoice archive')" [subtitle]="t('(by invoice date)')" />
    <ion-content>
      <ion-card>
        <ion-radio-group [attr.aria-label]="t('Customer')" [(ngModel)]="customerChoice">
          <ion-item>
            <ion-radio labelPlacement="end" justify="start" value="all">{{ t('All customers') }}</ion-radio>
          </ion-item>
          <ion-item>
            <ion-radio labelPlacement="end" justify="start" value="specific-customer">{{ t('Specific customer') }}</ion-radio>
          </ion-item>
        </ion-radio-group>
        @if (customerChoice() === 'specific-customer') {
          <button class="vm-pick" (click)="chooseCustomer()" [disabled]="chooseCustomer.busy()">
            <span class="vm-fact"
              ><small>{{ t('Customer') }}</small
              ><bdi [class.vm-empty]="!customer()">{{ customer()?.display_name ?? t('Select customer') }}</bdi></span
            >
            <ion-icon name="chevron-forward" />
          </button>
        }
      </ion-card>
      <ion-card>
        <app-period [choices]="periods" [(period)]="period" [(range)]="range" [bounds]="{ pastOnly: true, months: 3 }" />
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="send()" [disabled]="isSent() || send.busy()">{{ t('Send to email') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class ZipReportPage {
  private readonly backend = inject(OrderService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  readonly periods = PAST_PERIODS;
  readonly t = t;

  readonly customerChoice = signal<'all' | 'specific-customer'>('all');
  readonly customer = signal<CustomerData | undefined>(undefined);
  readonly period = signal<PeriodChoice | ''>('TODAY');
  /** The selected days, if the period is "RANGE". */
  readonly range = signal(ANY_DAYS);
  /** Prevents another request until the page is opened again, because the email takes a while and users would press the button again. */
  readonly isSent = signal(false);

  chooseCustomer = userAction(async () => {
    const customer = this.customer();
    const chosen = await this.dialogs.open(customerPicker, { selectedCustomers: customer && [customer] });
    if (chosen?.[0]) this.customer.set(chosen[0]);
  });

  send = userAction(async () => {
    const period = this.period();
    const days = period === 'RANGE' ? this.range() : period && archiveDays(period, garageToday(this.garage.time_zone));
    if (!days || !days.to) return;
    if (isTooLong(days)) return this.util.alert('', "The date range can't be longer than 30 days", 'Cancel');
    const customerId = this.customerChoice() === 'all' ? undefined : this.customer()?.user_id;
    if (this.customerChoice() !== 'all' && !customerId) return this.util.presentToast('Please select customer');
    await this.loader.during(this.backend.bulkInvoiceExport(this.garage.garage_id, customerId, days.from, days.to));
    this.isSent.set(true);
    await this.util.presentToast('Invoice report sent to your email. Check your email after some time.', 'done');
  });
}
