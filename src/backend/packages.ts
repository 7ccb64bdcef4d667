import { Injectable } from '@angular/core';
import { chosen, piece, whenSet } from '../app/core/address';
import { BackendService } from './backend-service';
import type { Fitment, PartRecord, ServiceMaster } from './catalogue';
import type { TaxCategory } from './lists';
import type { PartBreakupItem, ServiceBreakupItem } from './orders';
import type { Page } from './paging';
import type { ContractTarget } from './words';

const PACKAGES = 'oms/service_package';
const TYPES = 'oms/servicePackageCategory';
const CONTRACT_PACKAGES = 'oms/amc_package';
const CONTRACTS = 'oms/customer_amc_package';

interface PackageBase {
  garage_id: number;
  service_package_name: string;
  /** The code of its type. */
  package_type: string;
  description?: string;
  /** Shown to customers. */
  publish: boolean;
  active: boolean;
  /** For every vehicle; otherwise for those of `vehicles`, which are models alone where a class was chosen. */
  generic: boolean;
  vehicle_class_id?: number;
  vehicles: (Fitment | { model_id: number })[];
  services_json: ServiceBreakupItem[];
  parts_json: PartBreakupItem[];
  discount?: number;
  /** The price of the whole. */
  mrp?: number;
  image_link?: string;
}
export interface ServicePackageRequest extends PackageBase {
  /** The work is done at the customer's. */
  is_doorstep?: boolean;
  services_list: number[];
  parts_list: number[];
}
export interface ServicePackage extends PackageBase {
  service_package_id: number;
  doorstep?: boolean;
  service_ids_list?: number[];
  part_ids_list?: number[];
}
export interface PackageType {
  category_code?: string;
  category_name: string;
  /** Given by the backend: can't be changed. */
  default?: boolean;
  active: boolean;
  garage_id: number;
  /** First name. */
  created_by?: string;
}
export interface PackageQuery {
  active: boolean;
  model_id?: number;
  brand_id?: number;
  package_ids?: readonly number[];
  package_name?: string;
  page_number?: number;
}

export abstract class Packages extends BackendService {
  getGaragePackages(garage_id: number, active?: boolean) {
    return this.get<ServicePackage[]>(PACKAGES, { garage_id, active });
  }
  getGaragePackagesV1(garage_id: number, filter: PackageQuery) {
    const { active, page_number = 0 } = filter;
    const query = { garage_id, active, ...chosen(filter, 'model_id', 'brand_id', 'package_ids', 'package_name'), page_number };
    return this.get<Page<ServicePackage>>(`${PACKAGES}/v1`, query);
  }
  createServicePackage(servicePackage: ServicePackageRequest) {
    return this.post<ServicePackage>(PACKAGES, servicePackage);
  }
  updateServicePackage(servicePackage: Partial<ServicePackageRequest>, packageId: number) {
    return this.put<ServicePackage>(`${PACKAGES}/${packageId}`, servicePackage);
  }
  getGaragePackageTypes(garage_id: number) {
    return this.get<PackageType[]>(TYPES, { garage_id });
  }
  createGaragePackageTypes(type: PackageType) {
    return this.post<PackageType>(TYPES, type);
  }
  updateGaragePackageTypes(categoryCode: string, type: PackageType) {
    return this.put<PackageType>(`${TYPES}/${piece(categoryCode)}`, type);
  }
}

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
/** What contracts are sold from. */
export interface AmcPackage extends ContractTerms {
  id?: number;
  amc_package_type: 'AMC';
  name: string;
  validity_in_months: number;
  applicable_to: ContractTarget;
  tax_category?: TaxCategory;
  /** Stands for the contract on orders. */
  service?: ServiceMaster;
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
  expiry_date: string;
  /** Stands for the contract on orders. */
  service_id: number;
  services_list?: ServiceMaster[];
  parts_list?: PartRecord[];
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
  /** Present and past ones. */
  getCustomerAmcPackageV2(customer_id: number, vehicle_id?: number) {
    return this.getQuietly<CustomerAmcPackage[]>(`${CONTRACTS}/all`, { customer_id, vehicle_id });
  }
  getCustomerOutsourcePackageV2(garage_id: number, group_id?: number, reg_number?: string) {
    const query = { garage_id, group_id: whenSet(group_id), reg_number: whenSet(reg_number) };
    return this.getQuietly<OutsourcedWorkEntry[]>('oms/outsource_work', query);
  }
}
