import { inject, Injectable } from '@angular/core';
import { DialogService } from '../../../app/core/dialogs';
import { NavigationService } from '../../../app/core/navigation';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { CustomerService } from '../../../backend/customer.service';
import type { CustomerData } from '../../../backend/customers';
import type { UserCar } from '../../../backend/vehicles';
import { itemPicker } from '../../pickers/dialogs';
import { type Intake, intakeOf, newIntake, refreshed } from './intake';
import { IntakeState, type Left } from './intake.state';

/** Opens the form for whom the user has found, or for somebody new. */
@Injectable()
export class PickingService {
  private readonly backend = inject(CustomerService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly state = inject(IntakeState);

  async pickVehicle(vehicle: UserCar, customer?: CustomerData): Promise<void> {
    const { state } = this;
    const sought = state.sought();
    const owner = customer ?? (await this.backend.getCustomerById(vehicle.user_id!));
    // the user went on searching meanwhile
    if (state.sought() !== sought) return;
    const booked = state.bookedBy(owner.user_id);
    state.open(intakeOf(vehicle, owner, booked, state.place), sought.by === 'reg_number' ? (vehicle.reg_number ?? '') : undefined);
    await this.showAppointments(owner);
  }

  /** The pages that follow may have changed customer or vehicle. */
  async refresh(): Promise<void> {
    const { state } = this;
    const former = state.intake();
    if (!former?.storedCustomer || !former.storedVehicle) return;
    const { user_car_id } = former.storedVehicle;
    const customer = await this.backend.getCustomerById(former.storedCustomer.user_id);
    const vehicle = customer.customer_details?.user_cars?.find((car) => car.user_car_id === user_car_id);
    if (state.intake() !== former) return;
    if (!vehicle) return this.followSold(former);
    const hasNewPapers = state.papers.differFrom(former.vehicle);
    state.keep(refreshed(former, vehicle, customer, state.place));
    if (!hasNewPapers) state.papers.load(state.intake()!.vehicle);
  }

  async takeUp(left: Left): Promise<void> {
    this.state.takeUp(left);
    await this.refresh();
  }

  /** An order is for whom the vehicle belongs to now. Nothing typed of the former owner comes along. */
  private async followSold(former: Intake): Promise<void> {
    const { state } = this;
    const { user_car_id, reg_number } = former.storedVehicle!;
    const { user_vehicle_list: found } = await this.backend.getVehiclesByRegNoV3(reg_number ?? '', state.place.garage.garage_id);
    const vehicle = found.find((car) => car.user_car_id === user_car_id);
    if (!vehicle?.user_id || state.intake() !== former) return;
    const owner = await this.backend.getCustomerById(vehicle.user_id);
    if (state.intake() !== former) return;
    const { odometer, fuel, customFields } = former;
    state.keep({ ...intakeOf(vehicle, owner, former.booked, state.place), odometer, fuel, customFields });
    state.papers.load(vehicle);
    await this.util.presentToast('This vehicle has a new owner. Please check the customer.');
  }

  async pickCustomer(customer: CustomerData): Promise<void> {
    const vehicles = customer.customer_details?.user_cars ?? [];
    if (!vehicles.length) return this.offerVehicle(customer);
    const vehicle = vehicles.length > 1 ? await this.chooseVehicle(vehicles) : vehicles[0];
    if (vehicle) await this.pickVehicle({ ...vehicle, user_id: customer.user_id }, customer);
  }

  private async chooseVehicle(vehicles: UserCar[]): Promise<UserCar | undefined> {
    const displayData = vehicles.map(({ user_car_id, display_name, reg_number }) => ({
      value: user_car_id,
      displayName: `${display_name ?? ''}(${reg_number ?? ''})`,
    }));
    const choice = await this.dialogs.open(itemPicker, { screenClass: t('Select Vehicle'), isSearch: true, displayData });
    return vehicles.find(({ user_car_id }) => user_car_id === choice?.selectedEntry[0]?.value);
  }

  private async offerVehicle(customer_data: CustomerData): Promise<void> {
    const wanted = await this.util.confirm(
      'No vehicles found',
      "The chosen customer doesn't have any vehicles attached, please create a vehicle to proceed",
      'Create Vehicle',
    );
    if (wanted) await this.navigation.push('AddVehiclePage', { customer_data });
  }

  /** `isKnown`: a vehicle with this plate is stored already. */
  async addNew(isKnown: boolean): Promise<void> {
    const { state } = this;
    const { by, text } = state.sought();
    if (
      isKnown &&
      !(await this.util.confirm('Create New', 'Are you sure want to create new jobcard with same vehicle number', 'Yes', 'No'))
    )
      return;
    state.open(newIntake(by === 'reg_number' ? { plate: text } : { name: text }, state.bookedBy(), state.place));
  }

  /** The order should come from the customer's appointment, if there is one. Whoever was led here by one has chosen already. */
  private async showAppointments({ user_id }: CustomerData): Promise<void> {
    const intake = this.state.intake();
    if (intake?.booked.appointment_id) return;
    const { garage_id } = this.state.place.garage;
    const { appointments } = await this.backend.getAppointments(garage_id, 0, { statuses: ['CONFIRMED'], customer_id: user_id });
    // whoever types already isn't led away
    if (appointments.length && this.state.intake() === intake)
      await this.navigation.push('AppointmentCalendarModalPage', { appointments, source: 'create-customer' });
  }
}
