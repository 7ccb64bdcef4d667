/*
 * Lists, searches, stores and deletes the prices agreed with a customer, through parallel sets of
 * methods for parts and for services. A price is sent as a plain row of ids and an amount, and
 * comes back with its own `id` and the full part or service record.
 */
import type { PartRecord, ServiceMaster } from './catalogue';
import { BackendService } from './backend-service';
import type { Page } from './paging';

const PART_PRICES = 'oms/part_customer_price';
const SERVICE_PRICES = 'oms/service_customer_price';

/** The price of a part that was agreed with a customer. */
export interface CustomerPartPrice {
  customer_id: number;
  garage_id: number;
  part_id: number;
  price: number;
}
export interface StoredPartPrice extends CustomerPartPrice {
  id: number;
  part_response: PartRecord;
}
export interface CustomerServicePrice {
  customer_id: number;
  garage_id: number;
  service_id: number;
  price: number;
}
export interface StoredServicePrice extends CustomerServicePrice {
  id: number;
  service_response: ServiceMaster;
}

export abstract class CustomerPrices extends BackendService {
  getCustomerPartPrice(customer_id: number, garage_id: number, page: number) {
    return this.get<Page<StoredPartPrice>>(PART_PRICES, { customer_id, garage_id, page });
  }
  /**
   * Takes the garage first and the customer second, the reverse of `getCustomerPartPrice`. Both
   * are plain numbers, so the compiler accepts swapped arguments.
   */
  getCustomerParts(garage_id: number, customer_id: number, search_string: string, page: number) {
    return this.get<Page<StoredPartPrice>>(`${PART_PRICES}/search`, { customer_id, page, search_string, garage_id });
  }
  /** Replaces prices that are already stored for the same items. */
  partCustomerPriceRequest(prices: readonly CustomerPartPrice[]) {
    return this.post<StoredPartPrice[]>(PART_PRICES, prices);
  }
  /**
   * `priceId` is the `id` of a `StoredPartPrice`, not its `part_id`.
   */
  deleteCustomParts(priceId: number) {
    return this.delete<object>(`${PART_PRICES}/${priceId}`);
  }
  getCustomerServicePrice(customer_id: number, garage_id: number, page: number) {
    return this.get<Page<StoredServicePrice>>(SERVICE_PRICES, { customer_id, garage_id, page });
  }
  getCustomerService(garage_id: number, customer_id: number, search_string: string, page: number) {
    return this.get<Page<StoredServicePrice>>(`${SERVICE_PRICES}/search`, { customer_id, page, search_string, garage_id });
  }
  /**
   * Expects an array even for a single price. Each entry carries its own customer and garage, as
   * there are no separate parameters for them.
   */
  serviceCustomerPriceRequest(prices: readonly CustomerServicePrice[]) {
    return this.post<StoredServicePrice[]>(SERVICE_PRICES, prices);
  }
  deleteCustomService(priceId: number) {
    return this.delete<object>(`${SERVICE_PRICES}/${priceId}`);
  }
}
