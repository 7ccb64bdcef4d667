import type { Versioned } from '#core/backend/changed-meanwhile';

/** The records of the session, with the backend's names. Other members that the backend sends are kept. */

export interface AuthInfo {
  /** Starts with "Bearer ". */
  access_token: string;
  created?: boolean;
  user_id: number;
  phone?: string;
}

export interface Currency {
  currency_id?: number;
  currency_name?: string;
  currency_code: string;
  currency_symbol: string;
  /** Set if a foreign currency is chosen for a purchase or payment. */
  exchange_value?: number;
}

export interface Country {
  country_id?: number;
  /** Two letters, except "USA" for the United States. */
  country_code: string;
  country_name: string;
  /** Digits without "+". */
  phone_code: string;
  display_name?: string;
  currencies?: Currency[];
}

export interface Language {
  language_id?: number;
  language_name: string;
  language_code: 'en' | 'ar' | 'sp';
  display_name?: string;
}

export interface Garage extends Versioned {
  garage_id: number;
  garage_name: string;
  owner_name?: string;
  type?: 'CAR' | 'BIKE';
  time_zone?: string;
  country_code?: string;
  currency_code?: string;
  language_code?: string;
  /** Set for every registered garage. */
  garage_group_id?: number;
  /** Set only if the group has several branches. */
  group_id?: number;
  head_office?: boolean;
  is_tax_applicable?: boolean;
  tax_number?: string;
  group_tax_number?: string;
  part_issuance_enabled?: boolean;
  part_issuance_enabled_date?: string;
  inventory_enabled?: boolean;
  active?: boolean;
  mobile_number?: string;
  email?: string;
  website?: string;
  logo_url?: string;
  address?: string;
  street?: string;
  additional_street?: string;
  additional_number?: string;
  building_number?: string;
  neighbourhood?: string;
  city?: string;
  state?: string;
  /** The postal code. */
  pin?: string;
  google_mybusiness_link?: string;
  /** Latitude and longitude, separated by ",". */
  geo_coordinates?: string;
  estimate_terms?: string;
  invoice_terms?: string;
  created_at?: string;
  created_by?: number;
  updated_by?: number;
}

export interface GarageUser extends Versioned {
  user_id: number;
  first_name?: string;
  last_name?: string;
  display_name?: string;
  mobile_number?: string;
  country_phone_code?: string;
  email?: string;
  /** Role names, separated by ",". */
  roles?: string;
  /** One garage id, or several separated by ",". */
  garage_id?: string | number;
  garage_group_id?: number;
  /** In percent. */
  max_discount?: number;
  pass_code?: string;
  profile_pic?: string;
  language_code?: string;
  is_active?: boolean;
}
