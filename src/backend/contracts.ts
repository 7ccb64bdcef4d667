import { Injectable } from '@angular/core';
import { whenSet } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { PartRecord, ServiceMaster } from './catalogue';
import type { TaxCategory } from './lists';
import type { Page } from './paging';
import type { ContractTarget } from './words';

const CONTRACT_PACKAGES = 'oms/amc_package';
const CONTRACTS = 'oms/customer_amc_package';

/** An item of a maintenance contract. */
export interface AmcItem {
  /** Of the service or part. */
  id: number;
  item_name: string;
  quantity: number;
  /** Percent while some of the quantity is left; 100 is free. */
  discount: number;
  /** What orders have used up, in a customer's contract. */
  availed_quantity?: number;
}
interface ContractTerms {
  garage_id: number;
  description?: string;
  /** Percent on everything that the contract doesn't list. */
  discount_on_services: number;
  discount_on_parts: number;
  total_price: number;
  services: AmcItem[];
  parts: AmcItem[];
}
/** A maintenance contract as the garage offers it. */
export interface AmcPackage extends ContractTerms {
  id?: number;
  amc_package_type: 'AMC';
  name: string;
  validity_in_months: number;
  applicable_to: ContractTarget;
  tax_category?: TaxCategory;
  /** Orders list the contract as this service. */
  service?: ServiceMaster;
}
/** How a contract that was sold is still to be billed. */
export interface AwaitedOrder {
  /** The order's mark: however often it is sent, it is stored once. */
  uuid: string;
  /** Of the contract, without tax. */
  price: number;
  tax_category?: TaxCategory;
}
/** A maintenance contract for a customer's vehicle. */
export interface CustomerAmcPackage extends ContractTerms {
  /** Orders call it `customer_amc_package_id`. */
  customer_package_id?: number;
  amc_package_name: string;
  amc_package_id?: number;
  customer_id: number;
  vehicle_id: number;
  purchase_date: string;
  /** Earlier than what it was sold for when its sale was made void. */
  expiry_date: string;
  /** What it was sold for. Missing where the backend doesn't tell. */
  validity_in_months?: number;
  /** Orders list the contract as this service. */
  service_id: number;
  services_list?: ServiceMaster[];
  parts_list?: PartRecord[];
  /** Until this order is stored, the contract gives nothing. Missing once it is, and where the backend doesn't know of such orders. */
  awaited_order?: AwaitedOrder;
}
/** Work that another workshop did. */
export interface OutsourcedWorkEntry {
  external_workshop_name?: string;
  external_workshop_vat_no?: string;
  invoice_number?: string;
  /** One item a line. */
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
  /** The vehicle's current contract; empty when there is none. `quietly`: for a page that can do without it. */
  getCustomerAmcPackage(customer_id: number, vehicle_id: number, quietly = false) {
    const query = { customer_id, vehicle_id };
    return quietly
      ? this.getQuietly<Partial<CustomerAmcPackage>>(CONTRACTS, query)
      : this.get<Partial<CustomerAmcPackage>>(CONTRACTS, query);
  }
  getCustomerAmcPackageDataFromCustomerPackageId(customerPackageId: number) {
    return this.get<CustomerAmcPackage>(`${CONTRACTS}/${customerPackageId}`);
  }
  /** Present and past contracts. */
  getCustomerAmcPackageV2(customer_id: number, vehicle_id?: number) {
    return this.get<CustomerAmcPackage[]>(`${CONTRACTS}/all`, { customer_id, vehicle_id });
  }
  getCustomerOutsourcePackageV2(garage_id: number, group_id?: number, reg_number?: string) {
    const query = { garage_id, group_id: whenSet(group_id), reg_number: whenSet(reg_number) };
    return this.get<OutsourcedWorkEntry[]>('oms/outsource_work', query);
  }
}
