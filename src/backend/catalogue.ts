import { Injectable } from '@angular/core';
import { pickWhenSet, whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { BackendService, mixin } from './backend-service';
import type { Page } from './paging';
import type { StockMaster } from './stock';
import { Vehicles } from './vehicles';
import { Vendors } from './vendors';
import type { ItemType, PartType } from './value-types';

const PARTS = 'oms/part';
const SERVICES = 'oms/service';
const CATEGORIES = 'oms/component_category';
const MANUFACTURERS = 'oms/manufacturer';

/** The vehicles that an item fits: one model, or without a `model_id` all models of the brand. */
export interface Fitment {
  brand_id: number;
  model_id?: number;
}

export interface Master extends Versioned {
  garage_id?: number;
  /** The item fits every vehicle. Otherwise it fits only `vehicles`. */
  is_generic: boolean;
  vehicles: Fitment[];
  description?: string;
  /** The name of the category. */
  component_category?: string;
  tax_category_id?: number;
  /** The URL of the picture. "" removes it. */
  image?: string;
  /** If false, the item is only shown on existing records. */
  active?: boolean;
}
export interface PartMasterRequest extends Master {
  type: PartType;
  part_name: string;
  /** The name of a tyre or battery. */
  non_spare_name?: string | null;
  part_number?: string;
  part_barcode?: string;
  sku?: string;
  hsn?: string;
  unit?: string;
  manufacturer_id?: number;
  /** Including tax. */
  purchase_price?: number | null;
  /** The price without tax, despite its name. */
  purchase_price_tax?: number | null;
  /** In percent. */
  purchase_tax?: number;
  purchase_tax_category_id?: number;
  average_purchase_price?: number;
  /** The selling price. */
  mrp?: number | null;
  /** In percent. */
  selling_tax?: number;
  /** In percent of the purchase price. */
  margin?: number | null;
  size?: string | null;
  pattern?: string | null;
  manufacturing_year?: string | null;
  expire_year?: string | null;
}
export interface PartRecord extends PartMasterRequest {
  part_id: number;
  // responses don't contain null, which only clears a value in requests
  purchase_price?: number;
  purchase_price_tax?: number;
  mrp?: number;
  /** The part's number and name. */
  part_display_name: string;
  part_manufacturer?: PartManufacturer;
  /** The purchase tax in percent. */
  purchase_price_tax_value?: number;
  /** The price agreed with the customer, if the list was requested for one. */
  price?: number;
  stock_master?: StockMaster;
  /** How often the part was used. Only in recommendations. */
  count?: number;
  /** The head office sets name, number and category, so the garage can't edit them. */
  edit_restricted_from_app?: boolean;
}
export interface ServiceMasterRequest extends Master {
  service_name: string;
  service_number?: string;
  sac?: string;
  /** Hours of labour. Null removes them. */
  hours?: number | null;
  price?: number | null;
}
export interface ServiceMaster extends ServiceMasterRequest {
  hours?: number;
  price?: number;
  service_id: number;
  service_display_name: string;
  edit_restricted_from_app?: boolean;
}
/** The name of a part that every garage can use without having the part in its own catalogue. */
export interface GenericPart {
  part_id: number;
  part_name: string;
}
export interface GenericService {
  service_id: number;
  service_name: string;
}

export interface CatalogueFilter {
  model_id?: number | null;
  brand_id?: number | null;
  page_number?: number;
  category_name?: string;
  /** Adds the prices agreed with this customer. */
  customer_id?: number;
}
export interface PartFilter extends CatalogueFilter {
  part_name?: string;
  include_stock?: boolean;
}
export interface ServiceFilter extends CatalogueFilter {
  service_name?: string;
}
export interface OtherPartsFilter {
  page_number: number;
  part_name?: string;
  vendor_id?: number;
  category_name?: string;
}

export interface ComponentCategory {
  component_category_id: number;
  component_category_name: string;
  type?: ItemType;
  /** Only in a tree, if the category has subcategories. */
  sub_category_list?: ComponentCategory[];
}
export interface ComponentCategoryRequest {
  component_category_name: string;
  /** Undefined or null for a category of the top level. */
  parent_id?: number | null;
  type?: ItemType;
  garage_id?: number;
  active?: boolean;
  is_generic?: boolean;
}
export interface PartManufacturer extends Versioned {
  manufacturer_id?: number;
  manufacturer_name: string;
  garage_id: number;
  active: boolean;
  is_generic?: boolean;
}
/** A change of a part or service. */
export interface MasterAuditEntry {
  /** The whole record after the change, as JSON. */
  action: string;
  user_name?: string;
  screen?: string;
  type: ItemType;
}

export abstract class Catalogue extends BackendService {
  getGaragePartsV2(garage_id: number, filter: PartFilter) {
    return this.get<Page<PartRecord, 'part_response_list'>>(`${PARTS}/v3`, partQuery(garage_id, filter));
  }
  getGaragePartsRecommendV2(garage_id: number, filter: PartFilter) {
    return this.get<Page<PartRecord, 'part_response_list'>>('oms/part_recommendation', partQuery(garage_id, filter));
  }
  /** Returns the parts that have no agreed price with the vendor. */
  getOtherPartsForVendor(garage_id: number, filter: OtherPartsFilter) {
    const query = { garage_id, page_number: filter.page_number, ...pickWhenSet(filter, 'part_name', 'vendor_id', 'category_name') };
    return this.get<Page<PartRecord, 'part_response_list'>>(`${PARTS}/other/vendor`, query);
  }
  getGarageParts(garage_id: number) {
    return this.get<PartRecord[]>(PARTS, { garage_id });
  }
  getPartsByIds(part_ids: readonly number[]) {
    return this.get<PartRecord[]>(`${PARTS}/all`, { part_ids });
  }
  getPartsByIdsLucene(garage_id: number, part_ids: readonly number[]) {
    return this.get<PartRecord[]>(`${PARTS}/all/lucene`, { garage_id, part_ids });
  }
  getPartsByPartNumber(part_numbers: readonly string[], garage_id: number) {
    return this.get<PartRecord[]>(`${PARTS}/all/number`, { garage_id, part_numbers });
  }
  /** Whether another part has this name or number. */
  checkPartPresent(garage_id: number, part_name: string, part_number?: string, part_id?: number) {
    const query = { garage_id, part_name, part_number: whenSet(part_number), part_id: whenSet(part_id) };
    return this.get<boolean>(`${PARTS}/present`, query);
  }
  getVehicleForPartId(partId: number) {
    return this.get<Fitment[]>(`${PARTS}/${partId}/vehicles`);
  }
  createGaragePart(part: PartMasterRequest) {
    return this.post<PartRecord>(PARTS, part);
  }
  updateGaragePart(partId: number, part: PartMasterRequest) {
    return this.put<PartRecord>(`${PARTS}/${partId}`, part);
  }
  createPartsMaster(garage_id: number, parts: readonly PartMasterRequest[]) {
    return this.post<PartRecord[]>(`${PARTS}/list`, parts, { garage_id });
  }
  /** Returns those of the parts that the garage doesn't have in its catalogue. */
  checkPartsExistInMyGarage(garage_id: number, parts: readonly PartRecord[]) {
    return this.postRepeatable<PartRecord[]>(`${PARTS}/list/present`, parts, { garage_id });
  }

  getGarageServicesV2(garage_id: number, filter: ServiceFilter) {
    const query = pickWhenSet(filter, 'model_id', 'brand_id', 'page_number', 'service_name', 'category_name', 'customer_id');
    return this.get<Page<ServiceMaster, 'service_response_list'>>(`${SERVICES}/v2/lucene`, { garage_id, ...query });
  }
  getGarageServices(garage_id: number) {
    return this.get<ServiceMaster[]>(SERVICES, { garage_id });
  }
  getServicesByIds(service_ids: readonly number[]) {
    return this.get<ServiceMaster[]>(`${SERVICES}/all`, { service_ids });
  }
  getServicesByIdsLucene(garage_id: number, service_ids: readonly number[]) {
    return this.get<ServiceMaster[]>(`${SERVICES}/all/lucene`, { garage_id, service_ids });
  }
  getServiceByServiceNumber(service_numbers: readonly string[], garage_id: number) {
    return this.get<ServiceMaster[]>(`${SERVICES}/all/number`, { garage_id, service_numbers });
  }
  /** Whether another service has this name or number. */
  checkServicePresent(garage_id: number, service_name: string, service_number?: string, service_id?: number) {
    const query = { garage_id, service_name, service_number: whenSet(service_number), service_id: whenSet(service_id) };
    return this.get<boolean>(`${SERVICES}/present`, query);
  }
  getVehicleForServicetId(serviceId: number) {
    return this.get<Fitment[]>(`${SERVICES}/${serviceId}/vehicles`);
  }
  createGarageService(service: ServiceMasterRequest) {
    return this.post<ServiceMaster>(SERVICES, service);
  }
  updateGarageService(serviceId: number, service: ServiceMasterRequest) {
    return this.put<ServiceMaster>(`${SERVICES}/${serviceId}`, service);
  }

  getAllParts(vehicle_type = this.garage?.type) {
    return this.get<GenericPart[]>('user/part/all', { vehicle_type });
  }
  getAllServices(vehicle_type = this.garage?.type) {
    return this.get<GenericService[]>('user/service/all', { vehicle_type });
  }
  getPartsListByIds(partIds: readonly number[]) {
    return this.postRepeatable<GenericPart[]>('user/part/list', partIds);
  }
  getServicesListByIds(serviceIds: readonly number[]) {
    return this.postRepeatable<GenericService[]>('user/service/list', serviceIds);
  }

  /** Returns the categories of all levels in a flat list. */
  getGarageCompoCategories(garage_id: number) {
    return this.get<ComponentCategory[]>(CATEGORIES, { garage_id });
  }
  /** Returns the categories as a tree. */
  getCategoryV1(garage_id: number, type?: ItemType) {
    return this.get<ComponentCategory[]>(`${CATEGORIES}/v1`, { garage_id, type });
  }
  createCompoCategory(category: ComponentCategoryRequest) {
    return this.post<ComponentCategory>(CATEGORIES, category);
  }
  createComponentCategory(category: ComponentCategoryRequest) {
    return this.post<ComponentCategory>(`${CATEGORIES}/v1`, category, undefined, { unique: 'component_category_name' });
  }
  /** Renames a category, also on the parts and services that belong to it. */
  updateCategory(component_category_name: string, categoryId: number) {
    return this.put<ComponentCategory>(`${CATEGORIES}/${categoryId}`, { component_category_name });
  }
  deleteCategory(categoryId: number) {
    return this.delete<object>(`${CATEGORIES}/${categoryId}`);
  }

  getManufacturers(garage_id: number) {
    return this.get<PartManufacturer[]>(MANUFACTURERS, { garage_id });
  }
  createManufacturer(manufacturer: PartManufacturer) {
    return this.post<PartManufacturer>(MANUFACTURERS, manufacturer);
  }
  updateManufacturer(manufacturer: PartManufacturer, manufacturerId: number) {
    return this.putRow<PartManufacturer>(`${MANUFACTURERS}/${manufacturerId}`, manufacturer);
  }
  /** Returns null if nothing has changed yet. */
  getMasterAuditHistory(type_id: number, type: ItemType) {
    return this.get<MasterAuditEntry[] | null>('activity/master_audit/GLOBAL', { type, type_id, garage_id: this.garageId });
  }
}

const partQuery = (garage_id: number, filter: PartFilter) => ({
  garage_id,
  ...pickWhenSet(filter, 'model_id', 'brand_id', 'page_number', 'part_name', 'category_name', 'include_stock', 'customer_id'),
});

/** What the forms and pickers of the catalogue need: parts and services, the vehicles that they fit, and the vendors' prices. */
@Injectable({ providedIn: 'root' })
export class CatalogueLookupService extends mixin(Catalogue, Vehicles, Vendors) {}
