import { inject, Injectable } from '@angular/core';
import { NavigationService } from '#core/pages/navigation';
import { UtilService } from '#core/messages/util';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { isSamePlate } from '#rules/vehicles/vehicle-rules';
import { latestRegistration } from '#rules/registration/latest-registration';
import { OwnedVehicleService } from '#blocks/registration/owned-vehicle.service';
import { intakeOf, newIntake } from './intake';
import { IntakeState, type LeftIntake } from './intake.state';

/** Opens the form for the customer and vehicle that the user has found, or for new ones. */
@Injectable()
export class PickingService {
  private readonly backend = inject(CustomerService);
  private readonly navigation = inject(NavigationService);
  private readonly ownedVehicles = inject(OwnedVehicleService);
  private readonly util = inject(UtilService);
  private readonly state = inject(IntakeState);

  async pickVehicle(vehicle: UserCar, customer?: CustomerData): Promise<void> {
    const { state } = this;
    const searchText = state.query();
    const owner = customer ?? (await this.backend.getCustomerById(vehicle.user_id!));
    // the user has continued searching in the meantime
    if (state.query() !== searchText) return;
    const booked = state.bookingOf(owner.user_id);
    state.open(intakeOf(vehicle, owner, booked, state.place), searchText.by === 'reg_number' ? (vehicle.reg_number ?? '') : undefined);
    await this.showAppointments(owner);
  }

  /** Loads customer and vehicle again, because later pages may have changed them. */
  async refresh(): Promise<void> {
    const { state } = this;
    const previous = state.intake();
    const latest = previous && (await latestRegistration(this.backend, previous, state.place));
    if (!latest || state.intake() !== previous) return;
    const { registration, isSold } = latest;
    state.keep(registration);
    if (!isSold) return state.papers.follow(registration.vehicle);
    state.papers.load(registration.vehicle);
    await this.util.presentToast('This vehicle has a new owner. Please check the customer.');
  }

  async continueIntake(leftIntake: LeftIntake): Promise<void> {
    this.state.continueIntake(leftIntake);
    await this.refresh();
  }

  async pickCustomer(customer: CustomerData): Promise<void> {
    const vehicle = await this.ownedVehicles.choose(customer);
    if (vehicle) await this.pickVehicle(vehicle, customer);
  }

  /** A plate that another vehicle already has, but that the user wants to use anyway. */
  private sharedPlate?: string;
  readonly mayShare = (plate: string | null | undefined) => !!this.sharedPlate && isSamePlate(plate, this.sharedPlate);

  /** `isExisting`: a vehicle with this plate is already stored. */
  async addNew(isExisting: boolean): Promise<void> {
    const { state } = this;
    const { by, text } = state.query();
    if (
      isExisting &&
      !(await this.util.confirm('Create new', 'Are you sure you want to create a new jobcard with the same vehicle number?', 'Yes', 'No'))
    )
      return;
    this.sharedPlate = isExisting ? text : undefined;
    state.open(newIntake(by === 'reg_number' ? { plate: text } : { name: text }, state.bookingOf(), state.place));
  }

  /**
   * Shows the customer's confirmed appointments, because the order should be created from one of them. The appointment that led here stays
   * confirmed until there is an order, so it is left out.
   */
  private async showAppointments({ user_id }: CustomerData): Promise<void> {
    const intake = this.state.intake();
    const { garage_id } = this.state.place.garage;
    const confirmed = await this.backend.getAppointments(garage_id, 0, { statuses: ['CONFIRMED'], customer_id: user_id });
    const appointments = confirmed.appointments.filter(({ appointment_id }) => appointment_id !== intake?.booked.appointment_id);
    // a user who is already typing isn't interrupted
    if (appointments.length && this.state.intake() === intake)
      await this.navigation.push('AppointmentCalendarModalPage', { appointments, source: 'create-customer' });
  }
}
