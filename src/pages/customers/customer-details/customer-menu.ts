import { inject, Injectable } from '@angular/core';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { saveFile } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { ContactService } from '#blocks/customers/contact.service';
import { CustomerPagesService } from '#blocks/customers/customer-pages.service';
import { vehicleText } from '#rules/vehicles/vehicle-text';
import { vehiclePicker } from '#pages/vehicles/dialogs';
import { customerCredit } from '../dialogs';
import { CustomerRecord } from './customer-record';
import { tableName, vehicleTable } from './vehicle-export';

interface Entry {
  text: string;
  icon: string;
  event?: string;
  run: () => unknown;
}

/** The actions in the customer's menu. */
@Injectable()
export class CustomerMenu {
  private readonly record = inject(CustomerRecord);
  private readonly contact = inject(ContactService);
  private readonly pages = inject(CustomerPagesService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly loader = inject(LoaderService);
  private readonly analytics = inject(AnalyticsService);

  private readonly entries: Entry[] = [
    { text: text('Credit setting'), icon: 'credit', event: 'onCreditSetting', run: () => this.setCredit() },
    { text: text('Create order'), icon: 'new-order', event: 'onCreateOrder', run: () => this.createOrder() },
    { text: text('Activity log'), icon: 'history', event: 'onCreateOrder', run: () => this.openActivityLog() },
    { text: text('Add note'), icon: 'note', event: 'onCreateOrder', run: () => this.contact.addNote(this.record.logSubject()) },
    {
      text: text('Customer price list'),
      icon: 'credit',
      event: 'onCreateOrder',
      run: () => this.openPrices(),
    },
    { text: text('Export vehicle details'), icon: 'download', event: 'onExportVehicleClick', run: () => this.exportVehicle() },
    { text: text('Create maintenance contract'), icon: 'note', run: () => this.createContract() },
  ];

  readonly show = userAction(() =>
    this.util.showActions(
      this.record.customer()!.display_name,
      this.entries.map(({ event, run, ...entry }) => ({
        ...entry,
        run: () => {
          if (event) this.analytics.trackEvent('Click', event);
          return run();
        },
      })),
    ),
  );

  readonly openActivityLog = userAction(() => this.pages.openActivityLog(this.record.customer()!));

  readonly createOrder = userAction(async () => {
    const customer_data = this.record.customer()!;
    const vehicle_data = await this.dialogs.open(vehiclePicker, { customerData: customer_data });
    if (vehicle_data) await this.navigation.push('CreateCustomer', { customer_data, vehicle_data });
  });

  private async createContract(): Promise<void> {
    const customerData = this.record.customer()!;
    const vehicle = await this.dialogs.open(vehiclePicker, { customerData });
    if (!vehicle) return;
    await this.navigation.push('MaintenanceContractPage', { customer_id: customerData.user_id, user_car_id: vehicle.user_car_id });
  }

  private async setCredit(): Promise<void> {
    await this.dialogs.open(customerCredit, { customerData: this.record.customer()! });
    await this.record.load();
  }

  private openPrices(): Promise<void> {
    if (!this.navigation.canAccess('PricingListPage')) return this.util.presentToast('Please contact garage owner');
    const { user_id, display_name } = this.record.customer()!;
    return this.navigation.push('PricingListPage', { customerId: user_id, name: display_name });
  }

  private async exportVehicle(): Promise<void> {
    const vehicles = this.record.vehicles();
    const choices = vehicles.map((vehicle) => ({ label: vehicleText(vehicle), value: vehicle.user_car_id }));
    const id = await this.util.choose('Select vehicle', choices, undefined, 'OK');
    const vehicle = vehicles.find(({ user_car_id }) => user_car_id === id);
    if (!vehicle) return;
    const orders = await this.loader.during(this.record.ordersOf(vehicle));
    saveFile(new Blob([vehicleTable(vehicle, orders)], { type: 'text/csv;charset=utf-8' }), tableName(vehicle));
  }
}
