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
import { IntakeState, type Left } from './intake.state';

/** Opens the form for whom the user has found, or for somebody new. */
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
    // the user went on searching meanwhile
    if (state.query() !== searchText) return;
    const booked = state.bookedBy(owner.user_id);
    state.open(intakeOf(vehicle, owner, booked, state.place), searchText.by === 'reg_number' ? (vehicle.reg_number ?? '') : undefined);
    await this.showAppointments(owner);
  }

  /** The pages that follow may have changed customer or vehicle. */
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

  async takeUp(left: Left): Promise<void> {
    this.state.takeUp(left);
    await this.refresh();
  }

  async pickCustomer(customer: CustomerData): Promise<void> {
    const vehicle = await this.ownedVehicles.choose(customer);
    if (vehicle) await this.pickVehicle(vehicle, customer);
  }

  /** The plate of another vehicle that somebody wants to use all the same. */
  private shared?: string;
  readonly mayShare = (plate: string | null | undefined) => !!this.shared && isSamePlate(plate, this.shared);

  /** `isKnown`: a vehicle with this plate is stored already. */
  async addNew(isKnown: boolean): Promise<void> {
    const { state } = this;
    const { by, text } = state.query();
    if (
      isKnown &&
      !(await this.util.confirm('Create new', 'Are you sure you want to create a new jobcard with the same vehicle number?', 'Yes', 'No'))
    )
      return;
    this.shared = isKnown ? text : undefined;
    state.open(newIntake(by === 'reg_number' ? { plate: text } : { name: text }, state.bookedBy(), state.place));
  }

  /** The order should come from the customer's appointment, if there is one. The one that led here is confirmed until there is an order. */
  private async showAppointments({ user_id }: CustomerData): Promise<void> {
    const intake = this.state.intake();
    const { garage_id } = this.state.place.garage;
    const confirmed = await this.backend.getAppointments(garage_id, 0, { statuses: ['CONFIRMED'], customer_id: user_id });
    const appointments = confirmed.appointments.filter(({ appointment_id }) => appointment_id !== intake?.booked.appointment_id);
    // whoever types already isn't led away
    if (appointments.length && this.state.intake() === intake)
      await this.navigation.push('AppointmentCalendarModalPage', { appointments, source: 'create-customer' });
  }
}
