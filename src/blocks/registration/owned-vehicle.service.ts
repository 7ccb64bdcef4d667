import { inject, Injectable } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { itemPicker } from '#blocks/pickers/dialogs';

/** Finds the vehicle of a customer who was found by name. The customer may have several vehicles, or none yet. */
@Injectable({ providedIn: 'root' })
export class OwnedVehicleService {
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);

  /** Undefined if the user chooses none, or goes to the page that creates one. */
  async choose(customer: CustomerData): Promise<UserCar | undefined> {
    const vehicles = customer.customer_details?.user_cars ?? [];
    if (!vehicles.length) await this.offerNew(customer);
    const vehicle = vehicles.length > 1 ? await this.chooseAmong(vehicles) : vehicles[0];
    return vehicle && { ...vehicle, user_id: customer.user_id };
  }

  private async chooseAmong(vehicles: UserCar[]): Promise<UserCar | undefined> {
    const displayData = vehicles.map(({ user_car_id, display_name, reg_number }) => ({
      value: user_car_id,
      displayName: `${display_name ?? ''}(${reg_number ?? ''})`,
    }));
    const choice = await this.dialogs.open(itemPicker, { screenClass: t('Select vehicle'), isSearch: true, displayData });
    return vehicles.find(({ user_car_id }) => user_car_id === choice?.selectedEntry[0]?.value);
  }

  private async offerNew(customer_data: CustomerData): Promise<void> {
    const isConfirmed = await this.util.confirm(
      'No vehicles found',
      "The chosen customer doesn't have any vehicles attached, please create a vehicle to proceed",
      'Create vehicle',
    );
    if (isConfirmed) await this.navigation.push('AddVehiclePage', { customer_data });
  }
}
