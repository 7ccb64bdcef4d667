import { inject, Injectable } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { ScanService } from '#shared/scan-code/scan.service';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import type { FoundCar } from '#backend/vehicles';
import { scannedVin } from '#rules/vehicles/vehicle-rules';
import { newIntake } from './intake';
import { IntakeState } from './intake.state';
import { PickingService } from './picking.service';

/** Finds a vehicle or its owner with a code that the camera reads. */
@Injectable()
export class ScanningService {
  private readonly backend = inject(CustomerService);
  private readonly picking = inject(PickingService);
  private readonly state = inject(IntakeState);
  private readonly util = inject(UtilService);
  private readonly scanner = inject(ScanService);
  readonly isAvailable = this.scanner.isAvailable;

  async findVehicle(): Promise<void> {
    const code = await this.scanner.scan();
    if (!code) return;
    const vin = scannedVin(code);
    const found = await this.vehicleOf(vin).catch(this.tell(text('Please try again or enter VIN no. manually')));
    if (found?.user_id) {
      await this.picking.pickVehicle(found, found.customer);
      return this.state.isLocked.set(true);
    }
    const intake = newIntake({ vin }, this.state.bookingOf(), this.state.place);
    const { display_name, maker_id, model_id, number_of_cylinder, engine_capacity, vehicle_color } = found ?? {};
    const decoded = { display_name, maker_id, model_id, number_of_cylinder, engine_capacity, vehicle_color };
    this.state.open({ ...intake, vehicle: { ...intake.vehicle, ...decoded } });
  }

  /** In the United States, the backend can tell make and model from the VIN, even if the garage doesn't know the vehicle. */
  private async vehicleOf(vin: string): Promise<FoundCar | undefined> {
    const { garage_id, country_code, type } = this.state.place.garage;
    if (country_code === 'USA') return (await this.backend.getVehiclesByVinNumber(garage_id, vin, type, country_code)).user_vehicle_list[0];
    const { user_vehicle_list } = await this.backend.getVehiclesByRegNoV3(vin, garage_id);
    return user_vehicle_list.find(({ vin_number }) => vin_number === vin);
  }

  async findCustomer(): Promise<void> {
    const code = await this.scanner.scan();
    if (!code) return;
    const { garage_id } = this.state.place.garage;
    const response = this.backend.getCustomerByBarcode(garage_id, code);
    const customer = await response.catch(this.tell(text('QR code is not linked with this vehicle')));
    if (!customer) return;
    if (!customer.user_id) return this.util.presentToast('Customer not linked with barcode, please attach barcode with customer');
    // the vehicle with this code comes first
    const vehicle = customer.customer_details?.user_cars?.[0];
    const owner = customer as CustomerData;
    await (vehicle ? this.picking.pickVehicle({ ...vehicle, user_id: owner.user_id }, owner) : this.picking.pickCustomer(owner));
  }

  /** Tells the user what to do after a failed request. */
  private readonly tell = (message: string) => (error: unknown) => {
    if (!(error instanceof ReportedError)) throw error;
    void this.util.presentToast(message);
    return undefined;
  };
}
