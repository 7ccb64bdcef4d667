import type { Versioned } from '#core/backend/changed-meanwhile';
import type { Country, Currency, Language } from '#core/session/records';
import { BackendService } from './backend-service';

const TAX_CATEGORY = 'oms/tax_category';
const TAGS = 'oms/tags';

export interface TimeZone {
  /** The text that is shown to users. */
  time_zone: string;
  /** The name of the time zone, such as "Europe/London". */
  value: string;
}
export interface TaxComponent extends Versioned {
  tax_component_id?: number;
  tax_component_name: string;
  /** In percent. */
  value: number;
  description?: string;
}
export interface TaxCategory extends Versioned {
  tax_category_id: number;
  tax_name: string;
  /** The sum of the components, in percent. */
  total_value: number;
  hsn_or_sac?: string;
  active?: boolean;
  tax_component_list: TaxComponent[];
}
export interface TaxCategoryRequest {
  tax_name: string;
  tax_components: TaxComponent[];
  hsn_or_sac?: string;
  active?: boolean;
  garage_id?: number;
}
export interface Unit {
  unit_id: number;
  unit_name: string;
}
export interface Warranty {
  warranty_id: number;
  warranty_description: string;
}
export interface GarageTag extends Versioned {
  tag_id?: number;
  garage_id?: number;
  tag_name: string;
  tag_color: string;
  tag_type?: string;
  tag_description?: string;
}

export abstract class Lists extends BackendService {
  getCountryData() {
    return this.get<Country[]>('country');
  }
  getCountryDataByCountryCode(country_code: string) {
    return this.get<Country>('country', { country_code });
  }
  getAllCurrencies() {
    return this.get<Currency[]>('currency/all');
  }
  getAllLanguages() {
    return this.get<Language[]>('language/all');
  }
  getTimezone() {
    return this.get<TimeZone[]>('time_zone');
  }
  getGarageTaxCategories(garage_id = this.garageId, all = false) {
    return this.get<TaxCategory[]>(TAX_CATEGORY, { garage_id, all });
  }
  createTaxCategory(category: TaxCategoryRequest) {
    return this.post<TaxCategory>(TAX_CATEGORY, category, undefined, { unique: 'tax_name' });
  }
  updateTaxCategory(id: number, category: Partial<Pick<TaxCategory, 'tax_name' | 'active' | 'hsn_or_sac' | 'updated_at'>>) {
    return this.putRow<TaxCategory>(`${TAX_CATEGORY}/${id}`, category);
  }
  createTaxComponent(categoryId: number, component: TaxComponent) {
    return this.post<TaxComponent>(`${TAX_CATEGORY}/${categoryId}/component`, component);
  }
  updateTaxComponent(categoryId: number, componentId: number, component: TaxComponent) {
    return this.putRow<TaxComponent>(`${TAX_CATEGORY}/${categoryId}/component/${componentId}`, component);
  }
  deleteTaxComponent(componentId: number) {
    return this.delete<object>(`${TAX_CATEGORY}/component/${componentId}`);
  }
  getUnit(garage_id = this.garageId) {
    return this.get<Unit[]>('oms/unit', { garage_id });
  }
  getGarageWarranties(garage_id = this.garageId) {
    return this.get<Warranty[]>('oms/warranty', { garage_id });
  }
  getRecommendationMaster(garage_id = this.garageId) {
    return this.get<string[]>('oms/recommendation_master', { garage_id });
  }
  getGarageTags(garage_id = this.garageId) {
    return this.get<GarageTag[]>(`${TAGS}/all`, { garage_id });
  }
  createGarageTag(tag: GarageTag) {
    return this.post<GarageTag>(TAGS, tag);
  }
  updateGarageTag(id: number, tag: GarageTag) {
    return this.putRow<GarageTag>(`${TAGS}/${id}`, tag);
  }
  deleteTag(id: number) {
    return this.delete<object>(`${TAGS}/${id}`);
  }
  getMultiGarageTags(garage_ids: readonly number[]) {
    return this.get<GarageTag[]>(`${TAGS}/dashboard/all`, { garage_ids });
  }
}
