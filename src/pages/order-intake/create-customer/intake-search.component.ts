/*
 * Finds stored vehicles by plate or VIN and customers by name or phone number, and hands the
 * chosen one to PickingService. Both kinds of answers become the same sort of row in findMatches,
 * and openMatch tells them apart again by the record they carry. If nothing fits, addNew goes on
 * with what was typed, and an intake that was left can be continued.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { userAction } from '#core/backend/busy';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { CustomerService } from '#backend/customer.service';
import { searchedNumber } from '#rules/customers/phone-number';
import { type Found, RegistrationSearchComponent, type Search } from '#blocks/registration/registration-search.component';
import { IntakeState } from './intake.state';
import { PickingService } from './picking.service';
import { ScanningService } from './scanning.service';

/** Finds a stored vehicle by plate or VIN, or a customer by name. On a phone, the user can also scan a code for both. */
@Component({
  selector: 'app-intake-search',
  imports: [IonButton, IonIcon, IonItem, IonLabel, RegistrationSearchComponent],
  templateUrl: './intake-search.component.html',
})
export class IntakeSearchComponent {
  private readonly backend = inject(CustomerService);
  private readonly picking = inject(PickingService);
  readonly scanning = inject(ScanningService);
  readonly state = inject(IntakeState);
  readonly t = t;
  readonly hints = { reg_number: text('VIN/license plate no.'), customer_name: text('Customer search') };

  private readonly search = viewChild.required(RegistrationSearchComponent);
  /**
   * Undefined without a left intake; continueIntake may only be called when there is one.
   */
  readonly leftIntake = computed(() => {
    const { customer, vehicle } = this.state.leftIntake()?.intake ?? {};
    return customer && { plate: vehicle?.reg_number, name: customer.display_name };
  });
  readonly continueIntake = () => this.picking.continueIntake(this.state.leftIntake()!);

  /**
   * Lets the page start the search when it is entered without an intake.
   */
  find(): Promise<void> {
    return this.search().find();
  }

  readonly findMatches = async ({ by, text }: Search): Promise<Found[]> => {
    const { garage_id } = this.state.place.garage;
    if (by === 'reg_number') {
      const { user_vehicle_list } = await this.backend.getVehiclesByRegNoV3(text, garage_id);
      return user_vehicle_list.map((vehicle) => {
        // The whole vehicle travels along in the row, because openMatch passes it on.
        const { user_car_id, reg_number = '', vin_number, display_name } = vehicle;
        return { id: user_car_id, title: reg_number, number: vin_number, note: display_name ?? '', vehicle };
      });
    }
    // Text that searchedNumber recognises is sought as a phone number, anything else as a trimmed
    // name. Both go out in the same name parameter.
    const name = searchedNumber(text, String(this.state.place.country.phone_code)) ?? text.trim();
    const { customer_list } = await this.backend.getGarageCustomerV2(garage_id, { name });
    return customer_list.map((customer) => {
      const { user_id, display_name, mobile_number, reg_number } = customer;
      return { id: user_id, title: display_name, number: mobile_number, note: reg_number, customer };
    });
  };

  /**
   * Each row from findMatches carries either a customer or a vehicle, so one without a customer
   * has a vehicle.
   */
  readonly openMatch = ({ vehicle, customer }: Found) =>
    customer ? this.picking.pickCustomer(customer) : this.picking.pickVehicle(vehicle!);

  scanVehicle = userAction(() => this.scanning.findVehicle());
  scanCustomer = userAction(() => this.scanning.findCustomer());

  addNew = userAction(async () => {
    const { by, text } = this.state.query();
    // The typed plate is compared with the rows, so they have to be settled first. A search by
    // name has no plate to compare.
    const rows = by === 'reg_number' ? await this.search().settled() : [];
    // Tells addNew whether the plate is among the matches. The comparison is exact: 'ABC1234'
    // doesn't equal 'ABC 1234'.
    await this.picking.addNew(rows.some(({ vehicle }) => vehicle?.reg_number === text));
  });
}
