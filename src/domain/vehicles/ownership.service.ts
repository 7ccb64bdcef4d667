/*
 * Opens the customer picker for a vehicle if the user's roles allow it, and starts again from the
 * dashboard once the picker has given a result.
 */
import { inject, Injectable } from '@angular/core';
import { DialogService } from '../../app/core/dialogs';
import { NavigationService } from '../../app/core/navigation';
import { GARAGE_OWNER, mayOpen, VEHICLE_OWNERSHIP_CHANGE } from '../../app/core/roles';
import { StorageService } from '../../app/core/session';
import { UtilService } from '../../app/core/util';
import type { UserCar } from '../../backend/vehicles';
import { customerPicker } from '../../pages/customers/dialogs';
import './icons';

/** For a vehicle that was sold. */
@Injectable({ providedIn: 'root' })
export class OwnershipService {
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  /**
   * Read from the storage at each access, so it follows the user who is stored at that moment.
   */
  get mayChange(): boolean {
    return mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, VEHICLE_OWNERSHIP_CHANGE]);
  }

  async change(selectedVehicle: UserCar, customerId: number): Promise<void> {
    // Asked again here, so a caller that didn't look at `mayChange` gets a message instead of the
    // picker.
    if (!this.mayChange)
      return this.util.alert('Access Denied!', 'You are not authorized to perform this operation, please contact garage owner');
    // Without a result the user stays on the page, and `mayLeave` is left as it was.
    if (!(await this.dialogs.open(customerPicker, { selectedVehicle, customerId }))) return;
    // the pages below show the vehicle at its former owner's
    this.navigation.mayLeave = undefined;
    await this.navigation.setRoot('Dashboard');
  }
}
