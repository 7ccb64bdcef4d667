import { pickWhenSet, whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { BackendService } from './backend-service';
import type { GarageTag } from './lists';
import type { Page } from './paging';
import type { UserCar } from './vehicles';
import type { CustomerCategory, OrderStatus } from './value-types';

/**
 * For `trackChanges`: the beginning of all paths that change customers or their vehicles. After such a change, lists that show them must be
 * reloaded.
 */
export const PEOPLE = 'customer/customer';
const CUSTOMERS = 'customer/customer/';
const SEARCH = 'customer/customer/search';
const TAGS = 'customer/tag';
const CREDIT = 'oms/credit';
const INSURERS = 'customer/insurance';
const INSURER_SUMS = 'oms/insurance/company';

export interface CustomerAddress {
  address_line1?: string;
  /** Latitude and longitude, separated by ",". */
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
/** A tag whose `tag_type` is "CUSTOMER". */
export type CustomerTag = GarageTag;

export interface CustomerData extends Versioned {
  user_id: number;
  display_name: string;
  /** Only digits, beginning with the country's phone code. */
  mobile_number?: string;
  country_phone_code?: string;
  email?: string;
  /** The customer's tax number. */
  gst?: string;
  group_gst_number?: string;
  customer_category?: CustomerCategory;
  /** Part of the address. */
  additional_number?: string;
  /** The number plate of the customer's first vehicle. */
  reg_number?: string;
  tag?: CustomerTag;
  customer_details?: {
    customer_address?: CustomerAddress;
    user_cars?: UserCar[];
    occupation?: string;
    organisation?: string;
    /** How the customer heard of the garage. */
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
/** Members that are left out keep their stored value. */
export interface UpdateCustomerRequest extends Partial<CustomerForm>, Versioned {
  garage_id?: number;
  primary_phone?: string;
  primary_email?: string;
}

export interface CustomerFilter {
  customer_id?: number;
  name?: string;
  /** The complete number, including the phone code. */
  phone?: string;
  page_number?: number;
  tag_ids?: readonly number[];
}

/** How much a customer may owe, and the customer's discounts in percent. */
export interface CustomerCredit extends Versioned {
  customer_credit_id?: number;
  customer_id: number;
  garage_id: number;
  enabled?: boolean;
  credit_limit?: number;
  /** In days. */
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
  /** The message wasn't delivered: a text message, or an e-mail that no mail server has accepted. */
  unsent?: boolean;
  /** A mail that is sent as soon as the mail server takes it. */
  waits?: boolean;
}

export interface InsuranceCompany extends Versioned {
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
/** The sum of the invoices to an insurer. */
export interface InsurerTotals {
  insuranceCompanyId: number;
  amount: number;
  invoiceCount: number;
}
export interface InsurerPayments {
  /** The sum paid for invoices. */
  amount: number;
  /** To be refunded. An overpaid invoice doesn't pay for another one. */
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
    return this.postRepeatable<CustomerData[]>(`${CUSTOMERS}all`, customerIds);
  }
  getCustomerCategory(user_id: number, garage_id: number) {
    return this.get<{ customer_category?: CustomerCategory }>(`${CUSTOMERS}category`, { user_id, garage_id });
  }
  createCustomerCategory(user_id: number, category: CustomerCategory, garage_id: number) {
    return this.post<object>(`${CUSTOMERS}category`, undefined, { user_id, category, garage_id });
  }

  getGarageCustomerV2(garage_id: number, filter: CustomerFilter) {
    const query = { garage_id, ...pickWhenSet(filter, 'customer_id', 'name', 'phone', 'page_number', 'tag_ids') };
    return this.get<Page<CustomerData, 'customer_list'>>(`${SEARCH}/v2`, query);
  }
  /** With `statuses`, returns only customers who have an order in one of them. */
  getCustomerListOnSearchString(search_string: string, garage_id: number, page = 0, statuses: readonly OrderStatus[] = []) {
    return this.get<CustomerData[]>(`${SEARCH}/v3`, { search_string, garage_id, page, statuses: whenSet(statuses) });
  }
  universalSearchForCustomer(garage_id: number, search_param: string, page = 0) {
    // "serach" is the backend's spelling
    return this.get<Page<CustomerData, 'customer_list'>>(`${CUSTOMERS}serach/universal`, { garage_id, search_param, page });
  }
  searchCustomerLuceneV2(garage_id: number, page_number: number, search_param?: string) {
    const query = { garage_id, page_number, search_param: whenSet(search_param) };
    return this.get<Page<CustomerData, 'customer_list'>>(`${SEARCH}/lucene/v2`, query);
  }
  /** Finds customers by their mobile number without phone code. */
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

  /** Returns an empty object if the customer has no credit. */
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
  /** Returns the insurers that every garage can add to its own list. */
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
  /** Returns what the insurer has paid so far. */
  getInsuranceDueAmount(garage_id: number, insuranceCompanyId: number) {
    return this.get<InsurerPayments>(`${INSURER_SUMS}/paid/${insuranceCompanyId}`, { garage_id });
  }
}
