/*
 * Loads the credit, the unpaid orders and the maintenance contract for the current intake, and
 * opens the pages for the vehicle's history and the contract. The resources follow ids derived
 * from IntakeState: a new id starts a load, and while an id is undefined nothing is requested, as
 * for a customer who isn't stored yet.
 */
import { computed, inject, Injectable, resource } from '@angular/core';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { CustomerService } from '#backend/customer.service';
import { AmcService } from '#backend/contracts';
import { IntakeState } from './intake.state';

/** What the user should know about a customer before accepting the vehicle. Each value may be missing. */
@Injectable()
export class CustomerFacts {
  private readonly backend = inject(CustomerService);
  private readonly contracts = inject(AmcService);
  private readonly state = inject(IntakeState);
  private readonly navigation = inject(NavigationService);
  private readonly analytics = inject(AnalyticsService);

  /**
   * Passing on only the id keeps edits from reloading anything: the intake may change, but an
   * equal id doesn't notify the resources.
   */
  private readonly customerId = computed(() => this.state.intake()?.storedCustomer?.user_id);
  private readonly vehicleId = computed(() => this.state.intake()?.storedVehicle?.user_car_id);
  /**
   * Reads the two computed ids and not the intake, because each run builds a new object. If it ran
   * on each edit, the contract would be loaded again every time.
   */
  private readonly pair = computed(() => {
    const [customerId, vehicleId] = [this.customerId(), this.vehicleId()];
    return customerId && vehicleId ? { customerId, vehicleId } : undefined;
  });

  readonly credit = resource({
    params: this.customerId,
    loader: ({ params }) => this.backend.getCustomerCreditSummary(params),
  });
  readonly due = resource({
    params: this.customerId,
    loader: async ({ params }) => {
      const response = await this.backend.getOrdersV3(this.state.place.garage.garage_id, params, ['PAYMENT_DUE']);
      // One order is enough; a missing response counts as nothing due.
      return !!response?.orders.length;
    },
  });
  readonly contract = resource({
    params: this.pair,
    loader: ({ params }) => this.contracts.getCustomerAmcPackage(params.customerId, params.vehicleId, true),
  });

  openHistory = userAction(() => {
    this.analytics.trackEvent('Click', 'onCustomerHistoryClick');
    // Both records must be stored before this is called. Each has a display_name, hence the
    // renaming.
    const { storedCustomer, storedVehicle } = this.state.intake()!;
    const { user_id, display_name: user_display_name, mobile_number: user_phone } = storedCustomer!;
    const { user_car_id, display_name, reg_number } = storedVehicle!;
    const vehicle = { user_car_id, vehicle_display_name: display_name ?? '', reg_number: reg_number ?? '' };
    return this.navigation.push('VehicleHistoryPage', {
      vehicle_data: { user_id, user_display_name, user_phone, ...vehicle },
      from: 'create_customer',
    });
  });

  /**
   * A contract is only loaded for a pair, so both ids are there when one can be opened.
   */
  openContract = userAction((contract_id: number) =>
    this.navigation.push('MaintenanceDetailsPage', { contract_id, customer_id: this.customerId()!, user_car_id: this.vehicleId()! }),
  );
}
