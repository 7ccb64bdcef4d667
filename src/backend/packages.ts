import type { Versioned } from '#core/backend/changed-meanwhile';
import { pickWhenSet, pathSegment } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { Fitment } from './catalogue';
import type { PartBreakupItem, ServiceBreakupItem } from './orders';
import type { Page } from './paging';

const PACKAGES = 'oms/service_package';
const TYPES = 'oms/servicePackageCategory';

interface PackageBase extends Versioned {
  garage_id: number;
  service_package_name: string;
  /** The `category_code` of the package's type. */
  package_type: string;
  description?: string;
  /** Whether customers can see the package. */
  publish: boolean;
  active: boolean;
  /**
   * The package is for every vehicle. Otherwise it is only for `vehicles`. These are models without a brand if a vehicle class was chosen.
   */
  generic: boolean;
  vehicles: (Fitment | { model_id: number })[];
  /** The sum of the discounts on the lines, before tax. If there are none, a discount on the package's total. */
  discount?: number;
  /** The price of the package. */
  mrp?: number;
  image_link?: string;
}
export interface ServicePackageRequest extends PackageBase {
  /** The work is done at the customer's place. */
  is_doorstep?: boolean;
  /** Null if no class is chosen any more. */
  vehicle_class_id: number | null;
  services_list: number[];
  parts_list: number[];
  /** Null keeps the stored lines. */
  services_json: ServiceBreakupItem[] | null;
  parts_json: PartBreakupItem[] | null;
}
export interface ServicePackage extends PackageBase {
  service_package_id: number;
  doorstep?: boolean;
  vehicle_class_id?: number;
  services_json: ServiceBreakupItem[];
  parts_json: PartBreakupItem[];
  service_ids_list?: number[];
  part_ids_list?: number[];
}
export interface PackageType extends Versioned {
  category_code?: string;
  category_name: string;
  /** Created by the backend, so the garage can't change it. */
  default?: boolean;
  active: boolean;
  garage_id: number;
  /** The first name of the user. */
  created_by?: string;
}
export interface PackageQuery {
  active?: boolean;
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
    const query = { garage_id, active, ...pickWhenSet(filter, 'model_id', 'brand_id', 'package_ids', 'package_name'), page_number };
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
    return this.putRow<PackageType>(`${TYPES}/${pathSegment(categoryCode)}`, type);
  }
}
