import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { Leaving } from '#core/pages/leaving';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { toGarageProperties } from '#backend/garage-properties';
import { GaragePropertyService } from '#backend/garage-property.service';
import { bookingSlots } from '#pages/appointments/dialogs';
import { manufacturerPicker } from '#blocks/catalogue/dialogs';
import { reminderSettings } from '#pages/engagement/dialogs';
import { shiftMasters } from '#pages/workshop/dialogs';
import { garageSetting, subStatusMaster } from '../dialogs';
import { EntryListComponent, type Entry } from './entry-list.component';
import './icons';
import { TermsComponent, type WrittenTerms } from './terms.component';

/** Leads to the settings for the garage's daily work, and edits the terms printed on its documents. */
@Component({
  imports: [EntryListComponent, HeaderComponent, IonContent, TermsComponent],
  template: `
    <app-header [headerTitle]="t('Preferences')" />
    <ion-content>
      <app-entry-list [heading]="t('Orders')" [entries]="orders" />
      <app-entry-list [heading]="t('Money')" [entries]="money" />
      <h2 class="vm-group">{{ t('Terms and conditions') }}</h2>
      <app-terms [(written)]="terms" (saved)="leave()" />
      <!-- at the end, because these links are loaded later and nothing may move then -->
      <app-entry-list [heading]="t('Workshop')" [entries]="workshop()" />
    </ion-content>
  `,
})
export default class PreferencesPage {
  private readonly leaving = inject(Leaving);
  private readonly dialogs = inject(DialogService);
  private readonly garageProperties = inject(GaragePropertyService);
  private readonly page = pageRef<{ typed?: WrittenTerms }>();
  private readonly termsCard = viewChild.required(TermsComponent);
  readonly terms = signal<WrittenTerms>(this.page.params.typed ?? {});
  readonly t = t;

  readonly orders: Entry[] = [
    { icon: 'mandatory', label: text('Mandatory fields'), to: 'MandatoryFieldsPage' },
    { icon: 'notifications', label: text('Notifications'), to: 'OtherSettingsPage' },
    { icon: 'clock', label: text('Delivery time'), to: () => this.dialogs.open(garageSetting, { of: 'delivery' }) },
    { icon: 'date', label: text('Booking slots'), to: () => this.dialogs.open(bookingSlots, {}) },
    { icon: 'reminders', label: text('Service reminders'), to: () => this.dialogs.open(reminderSettings, {}) },
    { icon: 'reasons', label: text('Cancellation reason'), to: 'InvoiceReasonPage' },
  ];
  readonly money: Entry[] = [
    { icon: 'percent', label: text('Tax preference'), to: () => this.dialogs.open(garageSetting, { of: 'tax' }) },
    { icon: 'wallet', label: text('Payment modes'), to: 'PaymentMasterPage' },
    { icon: 'currency', label: text('Exchange rates'), to: 'ExchangeMasterPage' },
    { icon: 'expenses', label: text('Expense labels'), to: 'ExpenseLabelMasterPage' },
  ];
  private readonly properties = signal(toGarageProperties([]));
  readonly workshop = computed((): Entry[] => [
    { icon: 'car', label: text('Vehicle makes and models'), to: 'CustomModelPage' },
    { icon: 'factory', label: text('Part manufacturers'), to: () => this.dialogs.open(manufacturerPicker, {}) },
    ...(this.properties().shift_module_enabled
      ? [{ icon: 'hourglass', label: text('Shifts'), to: () => this.dialogs.open(shiftMasters, {}) }]
      : []),
    ...(this.properties().order_sub_status_enabled
      ? [{ icon: 'steps', label: text('Order sub-statuses'), to: () => this.dialogs.open(subStatusMaster, {}) }]
      : []),
    ...(this.properties().bay_enabled
      ? [{ icon: 'bays', label: text('Maximum active bays'), to: () => this.dialogs.open(garageSetting, { of: 'bays' }) }]
      : []),
  ]);

  constructor() {
    keepTyped(this.page, this.terms);
    askBeforeLeaving(() => this.termsCard().confirmLeaving());
  }

  /** Reloads the settings, since pages opened from here may have changed them. */
  ionViewWillEnter(): void {
    void this.refresh();
  }
  private readonly refresh = userAction(async () => this.properties.set(await this.garageProperties.getGarageProperties(true)));

  leave(): void {
    this.leaving.forgetQuestion();
    this.page.close();
  }
}
