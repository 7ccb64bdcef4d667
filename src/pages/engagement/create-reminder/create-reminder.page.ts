import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { garageToday, localTime } from '#core/words/dates';
import { EditedRecord } from '#core/typed/edited-record';
import { mergeChoices } from '#core/typed/merge-choices';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { CustomerService } from '#backend/customer.service';
import type { ReminderChannel, ReminderResponse } from '#backend/engagement';
import { GarageService } from '#backend/garage.service';
import type { UserCar } from '#backend/vehicles';
import { ReminderDateComponent } from '../reminder-date/reminder-date.component';
import { emailError, REMINDER_NAMES, reminderError, reminderForm, reminderRequest } from './reminder-form';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { ODOMETER } from '#blocks/money/parse-number';

const CHANNELS: ReminderChannel[] = ['EMAIL', 'SMS'];

/** Creates a reminder for a customer's vehicle, or edits a stored one. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    ReminderDateComponent,
    NumberFieldDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonInput,
    IonSelect,
    IonSelectOption,
  ],
  templateUrl: './create-reminder.page.html',
})
export default class CreateReminderPage {
  private readonly customers = inject(CustomerService);
  private readonly backend = inject(GarageService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  readonly page = pageRef<PageParams['CreateReminderPage']>();
  readonly localTime = localTime;
  readonly t = t;
  readonly CHANNELS = CHANNELS;

  readonly storedReminder = this.page.params.mode === 'EDIT' ? this.page.params.reminder_data : undefined;
  readonly customer = this.storedReminder?.customer ?? this.page.params.customer_data;
  readonly edited = new EditedRecord(this.page, {
    initial: this.storedReminder,
    read: () => this.readStored(),
    toForm: reminderForm,
    names: REMINDER_NAMES,
    lists: { channels: { merge: mergeChoices } },
    hiddenValues: (stored) => (stored ? { date: stored.next_schedule } : {}),
  });
  readonly form = this.edited.form;
  readonly asksForEmail = computed(() => !this.customer?.email && this.form().channels.includes('EMAIL'));

  /** Undefined until the vehicles are loaded. */
  readonly vehicles = signal<UserCar[] | undefined>(this.storedReminder && [this.storedReminder.user_vehicle ?? []].flat());
  readonly vehicleId = computed(() => this.form().vehicle_id ?? this.vehicles()?.[0]?.user_car_id);
  readonly unit = this.garage.country_code === 'USA' ? 'Mile' : 'Km';
  readonly ODOMETER = ODOMETER;

  constructor() {
    askWhileUnsaved(() => this.edited.typed());
    if (!this.storedReminder) void this.loadVehicles();
  }

  /** The user may just have added the customer's first vehicle on another page. */
  ionViewWillEnter(): void {
    this.edited.refresh();
    if (!this.storedReminder) void this.loadVehicles();
  }

  readonly loadVehicles = userAction(async () => {
    const vehicles = await this.customers.getUserVehicles(this.customer!.user_id);
    if (vehicles) this.vehicles.set(vehicles);
  });

  /** Searches the customer's reminders, because the backend can't return a single one. */
  private async readStored(): Promise<ReminderResponse | undefined> {
    if (!this.storedReminder) return undefined;
    const { customer_id, reminder_id } = this.storedReminder;
    for (let page = 0; ; page++) {
      const { reminder_responses, last } = await this.customers.getReminderV2(this.garage.garage_id, { customer_id, page });
      const stored = reminder_responses.find((reminderResponse) => reminderResponse.reminder_id === reminder_id);
      if (stored || last) return stored ?? this.storedReminder;
    }
  }

  addVehicle = userAction(() => this.navigation.push('CustomerVehiclesPage', { customer_data: this.customer! }));

  save = userAction(async () => {
    const stored = await this.edited.latest();
    const customer = this.customer!;
    const owner = { garage_id: this.garage.garage_id, customer_id: customer.user_id };
    const form = { ...this.form(), vehicle_id: this.vehicleId() };
    const today = garageToday(this.garage.time_zone);
    const error = reminderError(form, today) ?? (this.asksForEmail() ? emailError(form) : undefined);
    if (error) return this.util.presentToast(error);
    const request = reminderRequest(form, owner, today, stored);
    if (!request) return this.util.presentToast('Please select date');
    if (this.asksForEmail() && form.email) {
      // the reminder is stored even if the email address can't be
      this.customers.updateCustomerDetail({ primary_email: form.email.trim() }, customer.user_id).catch(() => undefined);
    }
    if (stored) this.edited.markSaved(await this.edited.trackSave(this.backend.updateReminder(stored.reminder_id, request)));
    else {
      await this.backend.createReminder(request);
      // the input counts as stored, so that the user doesn't create a second reminder when going back to this page
      this.edited.markSaved(undefined);
    }
    await this.leave(!!stored);
  });

  private async leave(isStored: boolean): Promise<void> {
    const customer = this.customer!;
    if (isStored) await this.navigation.push('ReminderScreen', { customerId: customer.user_id, customerData: customer });
    else if (this.navigation.canAccess('CustomerDetails')) await this.navigation.push('CustomerDetails', { customer });
    else this.page.close();
    await this.util.presentToast(isStored ? 'Reminder updated successfully' : 'Reminder set successfully', 'done');
  }
}
