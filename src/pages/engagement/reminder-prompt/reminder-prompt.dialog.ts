import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { AnalyticsService } from '../../../app/core/analytics';
import { guard } from '../../../app/core/busy';
import { garageToday } from '../../../app/core/dates';
import { pageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { DayFieldComponent } from '../../../app/shared/day-field.component';
import { HeaderComponent } from '../../../app/shared/header.component';
import type { CustomerData } from '../../../backend/customers';
import { GarageService } from '../../../backend/garage.service';
import type { UserCar } from '../../../backend/vehicles';
import { typedNumber } from '../../../domain/money/rounding';
import { afterMonths, nextService, type Usage } from './next-service';

const CHOICES = [
  { value: 'THREE', label: text('After 3 Months'), months: 3 },
  { value: 'SIX', label: text('After 6 Months'), months: 6 },
  { value: 'SELECT', label: text('Select Date Manually'), months: undefined },
] as const;

interface Given {
  customer_data: CustomerData;
  vehicle_data?: UserCar;
  order_id?: number;
}

@Component({
  imports: [
    ...[DayFieldComponent, FormsModule, HeaderComponent],
    ...[IonButton, IonCard, IonContent, IonFooter, IonInput, IonItem, IonToggle],
  ],
  templateUrl: './reminder-prompt.dialog.html',
})
export default class ReminderPromptDialog {
  private readonly backend = inject(GarageService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  private readonly garage = inject(StorageService).get('GARAGE_INFO')!;
  readonly page = pageRef<Given>();
  readonly t = t;

  readonly CHOICES = CHOICES;
  readonly isInMiles = this.garage.country_code === 'USA';
  readonly unit = t(this.isInMiles ? 'Mile' : 'Km');
  readonly today = garageToday(this.garage.time_zone);

  readonly isComputed = signal(false);
  readonly usage = signal<Usage>({ distance: '', months: '', daily: '' });
  readonly choice = signal<(typeof CHOICES)[number]>(CHOICES[0]);
  readonly day = signal<string | null | undefined>(undefined);
  readonly odometer = signal<number | null | undefined>(undefined);

  compute(field: keyof Usage, typed: string): void {
    this.usage.update((usage) => ({ ...usage, [field]: typedNumber(typed) }));
    const { day, reading } = nextService(this.usage(), this.today, this.page.params.vehicle_data?.odometer ?? 0);
    this.choice.set(CHOICES[2]);
    this.day.set(day);
    if (reading !== undefined) this.odometer.set(reading);
  }

  skip(): void {
    this.analytics.trackEvent('Click', 'onDontSetReminderClick');
    this.page.close();
  }

  set = guard(async () => {
    const { customer_data, vehicle_data, order_id } = this.page.params;
    const { months } = this.choice();
    const day = months ? afterMonths(this.today, months) : this.day();
    if (!day) return this.util.presentToast('Please select date');
    this.analytics.trackEvent('Click', 'onSetReminderClick');
    await this.backend.createReminder({
      garage_id: this.garage.garage_id,
      customer_id: customer_data!.user_id,
      vehicle_id: vehicle_data?.user_car_id,
      order_id,
      type: 'REMINDER',
      channels: ['EMAIL', 'SMS'],
      next_schedule: `${day.slice(0, 10)}T11:00:00`,
      odometer_reading: this.odometer() ?? undefined,
    });
    // the invoice names the next service; the reminder stands without it
    if (order_id) void this.backend.onUpdateInvoicePdf(order_id).catch(() => undefined);
    this.page.close();
    await this.util.presentToast('Reminder set successfully', 'done');
  });
}
