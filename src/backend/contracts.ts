import { Injectable } from '@angular/core';
import { whenSet } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { PartRecord, ServiceMaster } from './catalogue';
import type { TaxCategory } from './lists';
import type { Page } from './paging';
import type { ContractTarget } from './value-types';

const CONTRACT_PACKAGES = 'oms/amc_package';
const CONTRACTS = 'oms/customer_amc_package';

/** A service or part that a maintenance contract includes. */
export interface AmcItem {
  /** The id of the service or part. */
  id: number;
  item_name: string;
  quantity: number;
  /** In percent, until the quantity is used up. 100 means free. */
  discount: number;
  /** The quantity that orders have used so far. Only in a customer's contract. */
  availed_quantity?: number;
}
interface ContractTerms {
  garage_id: number;
  description?: string;
  /** The discount on all services that the contract doesn't list, in percent. `discount_on_parts` is the same for parts. */
  discount_on_services: number;
  discount_on_parts: number;
  total_price: number;
  services: AmcItem[];
  parts: AmcItem[];
}
/** A maintenance contract that the garage offers. */
export interface AmcPackage extends ContractTerms {
  id?: number;
  amc_package_type: 'AMC';
  name: string;
  validity_in_months: number;
  applicable_to: ContractTarget;
  tax_category?: TaxCategory;
  /** The service that is listed on an order when the contract is sold. */
  service?: ServiceMaster;
}
/** The data for the order that bills a sold contract, until that order is created. */
export interface AwaitedOrder {
  /** The `uuid` of the order: however often the order is sent, it is stored once. */
  uuid: string;
  /** The price of the contract, without tax. */
  price: number;
  tax_category?: TaxCategory;
}
/** A maintenance contract that a customer bought for a vehicle. */
export interface CustomerAmcPackage extends ContractTerms {
  /** Orders refer to it as `customer_amc_package_id`. */
  customer_package_id?: number;
  amc_package_name: string;
  amc_package_id?: number;
  customer_id: number;
  vehicle_id: number;
  purchase_date: string;
  /** If the sale was voided, the contract expires earlier than agreed. */
  expiry_date: string;
  /** The validity as it was sold. Older backends don't send it. */
  validity_in_months?: number;
  /** The service that is listed on the order for the contract. */
  service_id: number;
  services_list?: ServiceMaster[];
  parts_list?: PartRecord[];
  /** The contract gives no discounts until this order is created. Undefined after that, and if the backend doesn't support it. */
  awaited_order?: AwaitedOrder;
}
/** Work on the vehicle that another workshop did. */
export interface OutsourcedWorkEntry {
  external_workshop_name?: string;
  external_workshop_vat_no?: string;
  invoice_number?: string;
  /** One item per line. */
  item_list?: string;
  service_date?: string;
  total?: number;
}

/** Maintenance contracts. */
@Injectable({ providedIn: 'root' })
export class AmcService extends BackendService {
  createAmcPackage(contractPackage: AmcPackage) {
    return this.post<AmcPackage>(CONTRACT_PACKAGES, contractPackage);
  }
  getAmcPackage(garage_id: number, page = 0) {
    return this.get<Page<AmcPackage>>(CONTRACT_PACKAGES, { garage_id, page: whenSet(page) });
  }
  getAmcPackageByPackageId(id: number) {
    return this.get<AmcPackage>(`${CONTRACT_PACKAGES}/${id}`, { id });
  }
  attachCustomerAmcPackage(contract: CustomerAmcPackage) {
    return this.post<CustomerAmcPackage>(CONTRACTS, this.inUtc(contract, 'purchase_date', 'expiry_date'));
  }
  /** Returns the vehicle's current contract, or an empty object. With `quietly`, a failed request shows no message. */
  getCustomerAmcPackage(customer_id: number, vehicle_id: number, quietly = false) {
    const query = { customer_id, vehicle_id };
    return quietly
      ? this.getQuietly<Partial<CustomerAmcPackage>>(CONTRACTS, query)
      : this.get<Partial<CustomerAmcPackage>>(CONTRACTS, query);
  }
  getCustomerAmcPackageDataFromCustomerPackageId(customerPackageId: number) {
    return this.get<CustomerAmcPackage>(`${CONTRACTS}/${customerPackageId}`);
  }
  /** Returns the current and past contracts. */
  getCustomerAmcPackageV2(customer_id: number, vehicle_id?: number) {
    return this.get<CustomerAmcPackage[]>(`${CONTRACTS}/all`, { customer_id, vehicle_id });
  }
  getCustomerOutsourcePackageV2(garage_id: number, group_id?: number, reg_number?: string) {
    const query = { garage_id, group_id: whenSet(group_id), reg_number: whenSet(reg_number) };
    return this.get<OutsourcedWorkEntry[]>('oms/outsource_work', query);
  }
}
