import { chosen, whenSet } from '#core/backend/address';
import type { Dated } from '#core/backend/changed-meanwhile';
import { BackendService } from './backend-service';
import type { GarageTag } from './lists';
import type { Page } from './paging';
import type { UserCar } from './vehicles';
import type { CustomerCategory, OrderStatus } from './words';

/** Where customers and their vehicles are changed, for `changesIn`: every list that shows them is old then. */
export const PEOPLE = 'customer/customer';
const CUSTOMERS = 'customer/customer/';
const SEARCH = 'customer/customer/search';
const TAGS = 'customer/tag';
const CREDIT = 'oms/credit';
const INSURERS = 'customer/insurance';
const INSURER_SUMS = 'oms/insurance/company';

export interface CustomerAddress {
  address_line1?: string;
  /** Latitude and longitude joined by ",". */
  geo_coordinates?: string;
  map_url?: string;
  street?: string;
  additional_street?: string;
  building_number?: string;
  neighbourhood?: string;
  city?: string;
  state?: string;
  pincode?: string;
  country_code?: string | null;
}
/** Its `tag_type` is "CUSTOMER". */
export type CustomerTag = GarageTag;

export interface CustomerData extends Dated {
  user_id: number;
  display_name: string;
  /** Digits, the country's phone code in front. */
  mobile_number?: string;
  country_phone_code?: string;
  email?: string;
  /** The customer's tax number. */
  gst?: string;
  group_gst_number?: string;
  customer_category?: CustomerCategory;
  /** Belongs to the address. */
  additional_number?: string;
  /** The plate of the first vehicle. */
  reg_number?: string;
  tag?: CustomerTag;
  customer_details?: {
    customer_address?: CustomerAddress;
    user_cars?: UserCar[];
    occupation?: string;
    organisation?: string;
    /** How the customer came to know the garage. */
    referrer?: string;
  };
}
interface CustomerForm {
  display_name?: string;
  country_phone_code?: string | null;
  customer_category?: CustomerCategory;
  gst?: string;
  group_gst_number?: string;
  additional_number?: string;
  occupation?: string;
  organisation?: string;
  referrer?: string;
  tag_id?: number;
  address: CustomerAddress;
}
export interface CreateCustomerRequest extends CustomerForm {
  garage_id: number;
  mobile_number: string;
  email?: string;
}
/** Members left out keep their value. */
export interface UpdateCustomerRequest extends Partial<CustomerForm>, Dated {
  garage_id?: number;
  primary_phone?: string;
  primary_email?: string;
}

export interface CustomerFilter {
  customer_id?: number;
  name?: string;
  /** The whole number, phone code included. */
  phone?: string;
  page_number?: number;
  tag_ids?: readonly number[];
}

/** What a customer may owe, and the discounts in percent. */
export interface CustomerCredit extends Dated {
  customer_credit_id?: number;
  customer_id: number;
  garage_id: number;
  enabled?: boolean;
  credit_limit?: number;
  /** Days. */
  duration?: number;
  part_discount: number;
  service_discount: number;
}
export interface CustomerCreditSummary {
  enabled?: boolean;
  credit_limit?: number;
  limit_used?: number;
}
export interface NotificationHistoryEntry {
  channel: string;
  type: string;
  data: string;
  created_at: string;
  /** It hasn't reached anybody: text messages, and mails that no server has taken. */
  unsent?: boolean;
  /** A mail that is sent as soon as the mail server takes it. */
  waits?: boolean;
}

export interface InsuranceCompany extends Dated {
  id?: number;
  garage_id?: number;
  insurance_company_name: string;
  insurance_company_address?: string;
  insurance_company_gstin?: string;
  insurance_company_group_gst_number?: string;
  insurance_company_street?: string;
  insurance_company_additional_street?: string;
  insurance_company_building_number?: string;
  insurance_company_additional_number?: string;
  insurance_company_neighbourhood?: string;
  insurance_company_city?: string;
  insurance_company_state?: string;
  insurance_company_pincode?: string;
  insurance_company_country_code?: string;
}
/** What an insurer was billed. */
export interface InsurerTotals {
  insuranceCompanyId: number;
  amount: number;
  invoiceCount: number;
}
export interface InsurerPaid {
  /** Of what was billed. */
  amount: number;
  /** To be given back: what was paid for one bill settles no other. */
  overpaid?: number;
}

export abstract class Customers extends BackendService {
  createCustomer(customer: CreateCustomerRequest) {
    return this.post<CustomerData>(CUSTOMERS, customer);
  }
  getCustomerById(customerId: number) {
    return this.get<CustomerData>(CUSTOMERS + customerId);
  }
  updateCustomerDetail(customer: UpdateCustomerRequest, customerId: number) {
    return this.put<CustomerData>(CUSTOMERS + customerId, customer);
  }
  getCustomerByCustomerIds(customerIds: readonly number[]) {
    return this.ask<CustomerData[]>(`${CUSTOMERS}all`, customerIds);
  }
  getCustomerCategory(user_id: number, garage_id: number) {
    return this.get<{ customer_category?: CustomerCategory }>(`${CUSTOMERS}category`, { user_id, garage_id });
  }
  createCustomerCategory(user_id: number, category: CustomerCategory, garage_id: number) {
    return this.post<object>(`${CUSTOMERS}category`, undefined, { user_id, category, garage_id });
  }

  getGarageCustomerV2(garage_id: number, filter: CustomerFilter) {
    const query = { garage_id, ...chosen(filter, 'customer_id', 'name', 'phone', 'page_number', 'tag_ids') };
    return this.get<Page<CustomerData, 'customer_list'>>(`${SEARCH}/v2`, query);
  }
  /** With statuses: the customers who have an order in them. */
  getCustomerListOnSearchString(search_string: string, garage_id: number, page = 0, statuses: readonly OrderStatus[] = []) {
    return this.get<CustomerData[]>(`${SEARCH}/v3`, { search_string, garage_id, page, statuses: whenSet(statuses) });
  }
  universalSearchForCustomer(garage_id: number, search_param: string, page = 0) {
    // spelt so by the backend
    return this.get<Page<CustomerData, 'customer_list'>>(`${CUSTOMERS}serach/universal`, { garage_id, search_param, page });
  }
  searchCustomerLuceneV2(garage_id: number, page_number: number, search_param?: string) {
    const query = { garage_id, page_number, search_param: whenSet(search_param) };
    return this.get<Page<CustomerData, 'customer_list'>>(`${SEARCH}/lucene/v2`, query);
  }
  /** Takes the number without phone code. */
  getVehicleByNumber(garage_id: number, mobile_number: string) {
    return this.get<{ customer_list: CustomerData[] }>(`${SEARCH}/mobile_number`, { garage_id, mobile_number });
  }

  getAllCustomerTag(garage_id: number) {
    return this.get<CustomerTag[]>(`${TAGS}/search`, { garage_id });
  }
  createCustomerTag(tag: CustomerTag) {
    return this.post<CustomerTag>(TAGS, tag);
  }
  updateCustomerTag(tagId: number, tag: CustomerTag) {
    return this.putRow<CustomerTag>(`${TAGS}/${tagId}`, tag);
  }
  deleteCustomerTag(tagId: number) {
    return this.delete<object>(`${TAGS}/${tagId}`);
  }

  /** Empty when the customer has none. */
  customerCredit(customerId: number) {
    return this.get<Partial<CustomerCredit>>(CREDIT, { customerId });
  }
  getCustomerCreditSummary(customerId: number) {
    return this.getQuietly<CustomerCreditSummary>(`${CREDIT}/summary`, { customerId });
  }
  createCustomerCredit(credit: CustomerCredit) {
    return this.post<CustomerCredit>(CREDIT, credit);
  }
  updateCustomerCredit(creditId: number, credit: CustomerCredit) {
    return this.put<CustomerCredit>(`${CREDIT}/${creditId}`, credit);
  }
  getCustomerNotifHistory(customer_id: number, page: number) {
    return this.get<Page<NotificationHistoryEntry>>('notification/notification_history/v3', { customer_id, page });
  }

  getInsuranceProviders(garage_id: number) {
    return this.get<InsuranceCompany[]>(INSURERS, { garage_id });
  }
  /** Insurers that every garage may take over. */
  getGenericInsuranceProviders() {
    return this.get<InsuranceCompany[]>(`${INSURERS}/generic`);
  }
  createInsuranceProvider(insurer: InsuranceCompany) {
    return this.post<InsuranceCompany>(INSURERS, insurer);
  }
  updateInsuranceProvider(insurer: InsuranceCompany & { id: number }) {
    return this.put<InsuranceCompany>(`${INSURERS}/${insurer.id}`, insurer);
  }
  getInsuranceTotalAmount(garage_id: number) {
    return this.get<InsurerTotals[]>(INSURER_SUMS, { garage_id });
  }
  /** What the insurer has paid so far. */
  getInsuranceDueAmount(garage_id: number, insuranceCompanyId: number) {
    return this.get<InsurerPaid>(`${INSURER_SUMS}/paid/${insuranceCompanyId}`, { garage_id });
  }
}
