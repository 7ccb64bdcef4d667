import { inject, Injectable } from '@angular/core';
import { Leaving } from '#core/pages/leaving';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { GARAGE_OWNER, mayOpen, VEHICLE_OWNERSHIP_CHANGE } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { customerPicker } from '#blocks/customers/dialogs';
import './icons';

/** Changes the owner of a vehicle that was sold. */
@Injectable({ providedIn: 'root' })
export class OwnershipService {
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly leaving = inject(Leaving);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  get mayChange(): boolean {
    return mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, VEHICLE_OWNERSHIP_CHANGE]);
  }

  private sold?: { owner: CustomerData; user_car_id: number };
  /**
   * Returns the new owner if this vehicle has just been sold. The order page below needs it, because it still contains the previous owner.
   */
  takeNewOwner(vehicle: UserCar | undefined): CustomerData | undefined {
    const { sold } = this;
    this.sold = undefined;
    return sold?.user_car_id === vehicle?.user_car_id ? sold?.owner : undefined;
  }

  async change(selectedVehicle: UserCar, customerId: number): Promise<void> {
    if (!this.mayChange)
      return this.util.alert('Access denied!', 'You are not authorized to perform this operation. Please contact garage owner');
    const [owner] = (await this.dialogs.open(customerPicker, { selectedVehicle, customerId })) ?? [];
    if (!owner) return;
    // the pages below still show the vehicle with its previous owner, so they close without asking about unsaved changes
    this.leaving.forgetQuestion();
    if (this.navigation.isAwaited) {
      this.sold = { owner, user_car_id: selectedVehicle.user_car_id };
      return this.navigation.backToForm();
    }
    await this.navigation.setRoot('Dashboard');
  }
}
