import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { garageToday } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import type { CustomerData } from '#backend/customers';
import { GarageService } from '#backend/garage.service';
import type { UserCar } from '#backend/vehicles';
import { nextSchedule, type ReminderDate } from '../reminder-date/reminder-date';
import { ReminderDateComponent } from '../reminder-date/reminder-date.component';
import { nextService, type Usage } from './next-service';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { ODOMETER } from '#blocks/money/parse-number';

interface Params {
  customer_data: CustomerData;
  vehicle_data?: UserCar;
  order_id?: number;
}

@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    ReminderDateComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonInput,
    IonItem,
    IonToggle,
    NumberFieldDirective,
  ],
  templateUrl: './reminder-prompt.dialog.html',
})
export default class ReminderPromptDialog {
  private readonly backend = inject(GarageService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  private readonly garage = inject(StorageService).garage;
  readonly page = pageRef<Params>();
  readonly t = t;

  readonly isInMiles = this.garage.country_code === 'USA';
  readonly unit = t(this.isInMiles ? 'Miles' : 'Km');
  readonly today = garageToday(this.garage.time_zone);

  readonly isComputed = signal(false);
  readonly usage = signal<Usage>({ distance: '', months: '', daily: '' });
  readonly date = signal<ReminderDate>({ months: 3 });
  readonly odometer = signal<number | undefined>(undefined);
  readonly ODOMETER = ODOMETER;

  compute(field: keyof Usage, typed: string): void {
    this.usage.update((usage) => ({ ...usage, [field]: typed }));
    const { day, reading } = nextService(this.usage(), this.today, this.page.params.vehicle_data?.odometer ?? 0);
    this.date.set({ day });
    if (reading !== undefined) this.odometer.set(reading);
  }

  skip(): void {
    this.analytics.trackEvent('Click', 'onDontSetReminderClick');
    this.page.close();
  }

  set = userAction(async () => {
    const { customer_data, vehicle_data, order_id } = this.page.params;
    const next_schedule = nextSchedule(this.date(), this.today);
    if (!next_schedule) return this.util.presentToast('Please select date');
    this.analytics.trackEvent('Click', 'onSetReminderClick');
    await this.backend.createReminder({
      garage_id: this.garage.garage_id,
      customer_id: customer_data!.user_id,
      vehicle_id: vehicle_data?.user_car_id,
      order_id,
      type: 'REMINDER',
      channels: ['EMAIL', 'SMS'],
      next_schedule,
      odometer_reading: this.odometer(),
    });
    // adds the next service to the invoice; if that fails, the reminder is still stored
    if (order_id) void this.backend.onUpdateInvoicePdf(order_id).catch(() => undefined);
    this.page.close();
    await this.util.presentToast('Reminder set successfully', 'done');
  });
}
