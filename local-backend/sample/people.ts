/*
 * Holds the accounts of the sample users as plain data, with their branches and roles. `satisfies`
 * checks each entry against Person but keeps the exact keys, so a misspelt user or field is a
 * compile error, and an optional field such as max_discount can be read only from an entry that
 * sets it. Several roles are written as one string with commas and no spaces. No two entries share
 * a mobile number or a pass code, which a new entry should keep up.
 */
import type { GarageUser } from '../engine/accounts';
import type { Branch } from './garages';

/**
 * All fields of GarageUser are optional here except the three declared below. `garages` is removed
 * with Omit first, so that it can be declared again with a type of its own. Fields such as email,
 * language_code or is_active may therefore be missing, and code that reads a Person has to cope
 * with that.
 */
export interface Person extends Omit<Partial<GarageUser>, 'garages'> {
  /**
   * Required, unlike the fields that come from Partial, so an entry without a name doesn't
   * compile.
   */
  display_name: string;
  /**
   * A string of digits without the country code. An entry with a foreign number gives the code
   * separately in country_phone_code.
   */
  mobile_number: string;
  /**
   * Keys of branches, not ids of stored garages, so a misspelt branch is found by the compiler.
   * The type would accept an empty list, but each entry names at least one branch, and an owner
   * can have several.
   */
  garages: Branch[];
}

/**
 * Shared by the entries of all owners, so that their role is spelt the same everywhere. It is a
 * single role, while other entries join several with commas.
 */
const OWNER = 'GARAGE_OWNER';

/** The users of the sample garages. The code of each sign-in is printed in the terminal. */
export const people = {
  rajesh: {
    display_name: 'Rajesh Kulkarni',
    mobile_number: '9845011223',
    email: 'rajesh@shreeganeshmotors.example',
    garages: ['indiranagar', 'whitefield', 'koramangala'],
    roles: OWNER,
    pass_code: 'RK1001',
  },
  anita: {
    display_name: 'Anita Desai',
    mobile_number: '9845022334',
    email: 'anita@shreeganeshmotors.example',
    garages: ['indiranagar'],
    roles: OWNER,
    pass_code: 'AD1002',
  },
  /** Service adviser */
  imran: {
    display_name: 'Imran Shaikh',
    mobile_number: '9845033445',
    garages: ['indiranagar'],
    roles: 'VIEW_ORDER,CREATE_ORDER,EDIT_ORDER,CANCEL_ORDER,VIEW_INVOICE,CREATE_INVOICE,CUSTOMER_MANAGEMENT,REMINDER_MANAGEMENT',
    pass_code: 'IS1003',
    max_discount: 10,
  },
  /** Cashier */
  lakshmi: {
    display_name: 'Lakshmi Narayanan',
    mobile_number: '9845044556',
    garages: ['indiranagar'],
    roles: 'VIEW_ORDER,VIEW_INVOICE,PAYMENT,SHIFT_USER',
    pass_code: 'LN1004',
  },
  /** Accounts only */
  george: {
    display_name: 'George Mathew',
    mobile_number: '9845055667',
    garages: ['indiranagar'],
    roles: 'ACCOUNTS_MANAGEMENT',
    pass_code: 'GM1005',
  },
  /** Store keeper */
  farida: {
    display_name: 'Farida Begum',
    mobile_number: '9845066778',
    garages: ['indiranagar'],
    roles: 'VIEW_INVENTORY,CREATE_INVENTORY,EDIT_INVENTORY,VIEW_SERVICE_PARTS,PARTS_APPROVAL,VENDOR_MANAGEMENT',
    pass_code: 'FB1006',
  },
  suresh: {
    display_name: 'Suresh Gowda',
    mobile_number: '9845077889',
    garages: ['indiranagar'],
    roles: 'TECHNICIAN',
    pass_code: 'SG1007',
  },
  prakash: {
    display_name: 'Prakash Naik',
    mobile_number: '9845021111',
    garages: ['indiranagar'],
    roles: 'TECHNICIAN',
    pass_code: 'PN1011',
  },
  joseph: {
    display_name: 'Joseph Dsouza',
    mobile_number: '9845021112',
    garages: ['indiranagar'],
    roles: 'TECHNICIAN',
    pass_code: 'JD1012',
  },
  iqbal: {
    display_name: 'Iqbal Ahmed',
    mobile_number: '9845021113',
    garages: ['indiranagar'],
    roles: 'TECHNICIAN,MASTER_TECHNICIAN',
    pass_code: 'IA1013',
  },
  santosh: {
    display_name: 'Santosh Kumar',
    mobile_number: '9845021114',
    garages: ['indiranagar'],
    roles: 'TECHNICIAN',
    pass_code: 'SK1014',
  },
  deepak: {
    display_name: 'Deepak Shetty',
    mobile_number: '9845021115',
    garages: ['indiranagar'],
    roles: 'TECHNICIAN',
    pass_code: 'DS1015',
  },
  ramesh: {
    display_name: 'Ramesh Babu',
    mobile_number: '9845021116',
    garages: ['indiranagar'],
    roles: 'TECHNICIAN',
    pass_code: 'RB1016',
  },
  naveen: {
    display_name: 'Naveen Hegde',
    mobile_number: '9845021117',
    garages: ['indiranagar'],
    roles: 'TECHNICIAN',
    pass_code: 'NH1017',
  },
  /** The tablet that the technicians of the workshop share */
  tablet: {
    display_name: 'Workshop tablet',
    mobile_number: '9845021118',
    garages: ['indiranagar'],
    roles: 'GROUP_TECHNICIAN',
    pass_code: 'WT1018',
  },
  manjunath: {
    display_name: 'Manjunath Rao',
    mobile_number: '9845088990',
    garages: ['indiranagar'],
    roles: 'JOB_CONTROLLER',
    pass_code: 'MR1008',
  },
  /** Still has the roles of an older version, which sign-in splits into new ones */
  kavitha: {
    display_name: 'Kavitha Reddy',
    mobile_number: '9845099001',
    garages: ['indiranagar'],
    roles: 'ORDER_MANAGEMENT,INVENTORY_MANAGEMENT',
    pass_code: 'KR1009',
  },
  /** Has left the garage and can't sign in any more */
  vinod: {
    display_name: 'Vinod Pillai',
    mobile_number: '9845010101',
    garages: ['indiranagar'],
    roles: 'TECHNICIAN',
    pass_code: 'VP1010',
    is_active: false,
  },
  abdullah: {
    display_name: 'Abdullah Al-Harbi',
    mobile_number: '501234567',
    country_phone_code: '966',
    email: 'abdullah@alnoor.example',
    language_code: 'ar',
    garages: ['riyadh'],
    roles: OWNER,
    pass_code: 'AH2001',
  },
  /** Manages the branch whose parts desk hands out each part */
  nandini: {
    display_name: 'Nandini Shenoy',
    mobile_number: '9845067890',
    garages: ['whitefield'],
    roles: OWNER,
    pass_code: 'NS1019',
  },
} satisfies Record<string, Person>;
