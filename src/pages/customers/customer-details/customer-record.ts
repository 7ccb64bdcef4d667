import { computed, inject, Injectable, signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { limitTo3Seconds } from '#core/session/timeout';
import { StorageService } from '#core/session/session';
import { PagedList } from '#shared/paged-list';
import { AmcService, type CustomerAmcPackage } from '#backend/contracts';
import { CustomerService } from '#backend/customer.service';
import type { CustomerCreditSummary, NotificationHistoryEntry } from '#backend/customers';
import { DiscountCodeService, type LoyaltyWallet } from '#backend/discounts';
import type { LogSubject } from '#backend/order-log';
import type { Order } from '#backend/orders';
import { CustomerPaymentService, type CustomerPaymentSummary } from '#backend/payments';
import type { UserCar } from '#backend/vehicles';
import { unbilled } from '#rules/contracts/discounts';

/** Everything that the garage has stored about a customer. Each response fills its own signal. */
@Injectable()
export class CustomerRecord {
  private readonly customers = inject(CustomerService);
  private readonly contracts = inject(AmcService);
  private readonly payments = inject(CustomerPaymentService);
  private readonly wallets = inject(DiscountCodeService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly params = pageRef<PageParams['CustomerDetails']>().params;

  readonly customer = signal(this.params.customer);
  readonly logSubject = computed((): LogSubject => ({ type: 'CUSTOMER', type_id: this.customer()!.user_id }));
  readonly vehicles = signal<UserCar[]>([]);
  readonly summary = signal<CustomerPaymentSummary | undefined>(undefined);
  readonly credit = signal<CustomerCreditSummary | undefined>(undefined);
  readonly wallet = signal<LoyaltyWallet | undefined>(undefined);

  /** Maintenance contracts that aren't billed yet. */
  readonly unbilled = signal<CustomerAmcPackage[]>([]);

  /**
   * Undefined until the page can be drawn: when all requests are finished ("complete"), or after 3 seconds without those that take longer
   * ("partial"). It doesn't change after that.
   */
  readonly readiness = signal<'complete' | 'partial' | undefined>(undefined);

  readonly orders = new PagedList<Order>(async (page) => {
    const { vehicle_id } = this.params;
    for (let next = page + 1; ; next++) {
      const { orders, last } = await this.ordersOn(next - 1);
      const rows = vehicle_id ? orders.filter(({ user_car_id }) => user_car_id === vehicle_id) : orders;
      // a page without orders of this vehicle isn't the end of the list
      if (rows.length || last) return { rows, last, next };
    }
  });
  readonly notifications = new PagedList<NotificationHistoryEntry>(async (page) => {
    const { content: rows, last } = await this.customers.getCustomerNotifHistory(this.customer()!.user_id, page);
    return { rows, last };
  });

  constructor() {
    if (!this.customer()) return;
    void this.orders.reload();
    void this.notifications.reload();
  }

  private ordersOn(page: number) {
    return this.customers.getOrdersForGarageV3(this.garageId, { user_id: this.customer()!.user_id, page, include_invoice: true });
  }

  /** Reads all orders of a vehicle, including those that the list hasn't loaded yet. */
  async ordersOf(vehicle: UserCar): Promise<Order[]> {
    const found: Order[] = [];
    for (let page = 0; ; page++) {
      const { orders, last } = await this.ordersOn(page);
      found.push(...orders.filter(({ user_car_id }) => user_car_id === vehicle.user_car_id));
      if (last) return found;
    }
  }

  private loadNumber = 0;

  /** Reads everything again. If a request fails, the previous value stays. Responses to earlier calls are ignored. */
  async load(): Promise<void> {
    const previous = this.customer()!;
    const { user_id } = previous;
    const loadNumber = ++this.loadNumber;
    const keep = async <T>(response: Promise<T>, apply: (value: T) => void) => {
      try {
        const value = await response;
        if (loadNumber === this.loadNumber) apply(value);
      } catch (error) {
        if (!(error instanceof ReportedError)) throw error;
      }
    };
    const responses = Promise.all([
      keep(this.customers.getGarageCustomerV2(this.garageId, { customer_id: user_id, page_number: 0 }), ({ customer_list: [latest] }) =>
        // a tag that the user has chosen meanwhile is newer
        this.customer.update((now) => (now === previous && latest ? latest : now)),
      ),
      keep(this.customers.getUserVehicles(user_id), (vehicles) => this.vehicles.update((existing) => vehicles ?? existing)),
      keep(this.payments.getPaymentDetails(user_id), (summary) => this.summary.set(summary)),
      keep(this.customers.getCustomerCreditSummary(user_id), (credit) => this.credit.set(credit)),
      keep(this.contracts.getCustomerAmcPackageV2(user_id), (contracts) => this.unbilled.set(unbilled(contracts))),
      keep(this.wallets.getCustomerLoyaltyInformation(this.garageId, user_id), ({ loyalty_response: [wallet] }) => this.wallet.set(wallet)),
    ]).finally(() => this.readiness.update((readiness) => readiness ?? 'complete'));
    await limitTo3Seconds(responses);
    this.readiness.update((readiness) => readiness ?? 'partial');
  }
}
