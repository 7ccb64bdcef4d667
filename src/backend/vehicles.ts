import { Injectable } from '@angular/core';
import { pathSegment, whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import type { Garage } from '#core/session/records';
import { BackendService, mixin } from './backend-service';
import type { CustomerData, InsuranceCompany } from './customers';
import type { Page } from './paging';

const USER_CARS = 'customer/customer/user_car';
const CATALOGUE = 'user/vehicle';
const BRANDS = `${CATALOGUE}/brand`;
const MODELS = 'admin/vehicle/model';
const QR_CODES = 'customer/qr_code';

type VehicleType = Garage['type'];

/** The members of a vehicle that the client can change. */
interface VehicleForm {
  reg_number?: string | null;
  /** The name of the model. */
  display_name?: string | null;
  /** The id of the brand. */
  maker_id?: number | null;
  model_id?: number | null;
  engine_number?: string | null;
  number_of_cylinder?: number | null;
  engine_capacity?: string | null;
  vehicle_color?: string | null;
  vin_number?: string | null;
  purchase_date?: string | null;
  manufacture_year?: number | null;
  /** In kilometres, or in miles for garages in the United States. */
  odometer?: number | null;
  insurance_company_id?: number | null;
  insurance_company?: string | null;
  /** The number of the policy. */
  insurance_number?: string | null;
  insurance_expiry_date?: string | null;
  validity_expire_time?: string | null;
  /** URLs of pictures, separated by ",". */
  rc_images?: string | null;
  insurance_images?: string | null;
  /** Sent back to the backend unchanged. */
  policy_type?: unknown;
  car_policy_details_for_insurance?: unknown;
}
type InsurerAddress = {
  [Member in keyof Omit<InsuranceCompany, 'id' | 'garage_id' | 'insurance_company_name' | 'updated_at'>]?: string | null;
};

/** `garage_id` is only set for a new vehicle. */
export type CreateVehicleRequest = VehicleForm & InsurerAddress & Versioned & { garage_id?: number };
/** The vehicle of a customer. */
export interface UserCar extends VehicleForm, InsurerAddress, Versioned {
  user_car_id: number;
  /** The owner. */
  user_id?: number;
}
/** A vehicle that was found by its VIN. It has an owner only if the vehicle is already stored. */
export interface FoundCar extends UserCar {
  maker_name?: string;
  customer?: CustomerData;
}
export type VehicleSearchField = 'reg_number' | 'customer_name' | 'vin_number';
export interface VehicleSearchEntry {
  user_car_id: number;
  reg_number?: string;
  vehicle_display_name?: string;
  user_id: number;
  user_display_name?: string;
  user_phone?: string;
}

export interface VehicleBrand {
  brand_id: number;
  brand_name: string;
  vehicle_type?: VehicleType;
}
export type FuelType = 'PETROL' | 'DIESEL' | 'HYBRID' | 'ELECTRIC';
export interface VehicleModel extends Versioned {
  model_id: number;
  model_name: string;
  /** Brand, model and fuel, without those that the garage hides. */
  display_name?: string;
  brand_id: number;
  brand_name?: string;
  /** Only set for models that the garage has added. */
  garage_id?: number;
  fuel_type?: FuelType;
  car_class_id?: number;
  vehicle_class_id?: number;
}
export interface CreateModelRequest {
  garage_id: number;
  brand_id: number;
  enable_flag: true;
  vehicle_type?: VehicleType;
  model_name: string;
  fuel_type: FuelType | null;
  vehicle_class_id?: number;
  /** Parts and services that fit this model will also fit the new one. */
  copy_from_model_id?: number;
}
export interface VehicleClass {
  car_class_id: number;
  car_class_category: string;
  model_ids?: number[];
}

export interface QrCode {
  code: string;
  customer_id: number;
  vehicle_id: number;
}
/** A batch of codes that were generated together. */
export interface QrCodeRequest {
  qr_id: number;
  count: number;
  /** The folder with the pictures, ending in "/". */
  directory: string;
  /** The URL of all pictures in one file, once it was requested. */
  zip_url?: string;
  updated_at: string;
}

export abstract class Vehicles extends BackendService {
  getUserVehicles(customerId: number) {
    return this.getQuietly<UserCar[]>(`customer/customer/${customerId}/user_car`);
  }
  getCusstomerVehicle(customerId: number, page_number: number) {
    return this.get<Page<UserCar>>(`customer/customer/${customerId}/user_car/v2`, { page_number });
  }
  createCustomerVehicle(customerId: number, vehicle: CreateVehicleRequest) {
    return this.post<UserCar>(`customer/customer/${customerId}/user_car`, this.withDatesInUtc(vehicle));
  }
  /** Updates a vehicle. Empty values are sent as null, because the backend keeps the value of members that are left out. */
  updateUserVehicle(vehicleId: number, vehicle: CreateVehicleRequest) {
    const entries = Object.entries(this.withDatesInUtc(vehicle)).map(([name, value]: [string, unknown]) => [name, value || null]);
    return this.put<UserCar>(`${USER_CARS}/${vehicleId}`, Object.fromEntries(entries));
  }
  private withDatesInUtc(vehicle: CreateVehicleRequest) {
    return this.inUtc(vehicle, 'purchase_date', 'insurance_expiry_date', 'validity_expire_time');
  }
  /** Moves the vehicle to another customer, with its orders and dues. */
  updateVehicleOwnership(vehicleId: number, to_customer_id: number) {
    return this.put<object>(`${USER_CARS}/${vehicleId}/owner`, {}, { to_customer_id });
  }

  getVehiclesByRegNoV3(number: string, garage_id: number, page_number = 0) {
    return this.get<Page<UserCar, 'user_vehicle_list'>>(`${USER_CARS}/v3`, { garage_id, number, page_number });
  }
  getVehiclesByRegNoV2(number: string, garage_id: number, page_number = 0) {
    return this.get<Page<UserCar, 'user_vehicle_list'>>(`${USER_CARS}/v2`, { garage_id, number, page_number });
  }
  vehicleSearchByCustomerId(garage_id: number, user_id: number, search_param: string, page: number) {
    return this.get<Page<VehicleSearchEntry, 'vehicle_response'>>(`${USER_CARS}/search`, { garage_id, user_id, search_param, page });
  }
  searchVehicleCustomer(text: string, garage_id: number, page_number = 0, field: VehicleSearchField = 'reg_number') {
    const query = { garage_id, [field]: text, page_number };
    return this.get<Page<VehicleSearchEntry, 'vehicle_response'>>('customer/customer/vehicle/search', query);
  }
  getVehiclesByVinNumber(garage_id: number, vin: string, vehicle_type: VehicleType, country_code?: string) {
    const query = { garage_id, vehicle_type, country_code };
    return this.get<{ user_vehicle_list: FoundCar[] }>(`${CATALOGUE}/vin/${pathSegment(vin)}`, query);
  }

  /** Returns the brands for the garage's type of vehicle that are sold in its country. */
  getAllBrand(garage_id = this.garageId) {
    const country_code = this.storage.get('SYSTEM_COUNTRY')?.country_code;
    return this.get<VehicleBrand[]>(`${BRANDS}/${this.kind}/all`, { garage_id, country_code });
  }
  getBrandById(brandId: number) {
    return this.get<VehicleBrand>(`${BRANDS}/${brandId}`);
  }
  getModelForBrand(brandId: number, hide_brand = false, hide_fuel = false, garage_id = this.garageId) {
    return this.get<VehicleModel[]>(`${BRANDS}/${brandId}/model`, { garage_id, hide_brand, hide_fuel });
  }
  getModelByBrandIds(brand_ids: readonly number[], garage_id: number) {
    return this.get<VehicleModel[]>(`${BRANDS}/model`, { garage_id, brand_ids });
  }
  /** Returns all models for the garage's type of vehicle, despite its name. */
  getAllBikeModels(garage_id = this.garageId) {
    return this.get<VehicleModel[]>(`${CATALOGUE}/model/${this.kind}/all`, this.kind === 'car' ? { garage_id } : {});
  }
  getVehicleClass() {
    return this.get<VehicleClass[]>(`${CATALOGUE}/class/all`, { vehicleType: this.garage?.type });
  }
  getVehicleClassWithModelId() {
    return this.get<VehicleClass[]>(`${CATALOGUE}/class/model`, { vehicleType: this.garage?.type });
  }
  private get kind() {
    return this.garage?.type === 'CAR' ? 'car' : 'bike';
  }
  /** Returns a list that begins with the new model. */
  createModelForBrand(brandId: number, model: CreateModelRequest) {
    return this.post<VehicleModel[]>(`${MODELS}/${brandId}`, model);
  }
  updateModelByModelId(modelId: number, model: VehicleModel) {
    return this.putRow<object>(`${MODELS}/${modelId}`, model);
  }
  copyServicesFromModel(garage_id: number, to_model_id: number, from_model_id: number, service_number_prefix: string) {
    return this.post<object>('oms/service/map_model', {}, { garage_id, to_model_id, from_model_id, service_number_prefix });
  }

  getQRCode(garage_id: number, page: number, customer_id?: number) {
    return this.get<Page<QrCode, 'qr_codes'>>(QR_CODES, { garage_id, page: whenSet(page), customer_id: whenSet(customer_id) });
  }
  /** Connects a code with a vehicle permanently: it can't be moved to another one. */
  attachQRCode({ garage_id, customer_id, vehicle_id, code }: QrCode & { garage_id: number }) {
    return this.post<object>(QR_CODES, {}, { garage_id, customer_id, vehicle_id, code });
  }
  /** Returns the customer, with the vehicle of this code first. Returns an empty object if the code isn't connected. */
  getCustomerByBarcode(garage_id: number, code: string) {
    return this.get<Partial<CustomerData>>(`${QR_CODES}/customer`, { garage_id, code });
  }
  generateQRCode(garage_id: number, count?: number) {
    return this.post<object>(`${QR_CODES}/bulk`, {}, { garage_id, count: whenSet(count) });
  }
  getGeneratedQrCodes(garage_id: number, page: number) {
    return this.get<Page<QrCodeRequest>>(`${QR_CODES}/requests`, { garage_id, page });
  }
  /** Packs a batch into one file. */
  generateQrCodeRequest(dir: string, garageId: number, id: number) {
    return this.get<object>(`analytics/zip/invoice/qr/${garageId}`, { dir, garageId, id });
  }
}

@Injectable({ providedIn: 'root' })
export class VehicleService extends mixin(Vehicles) {}
