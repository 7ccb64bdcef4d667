import type * as app from '#backend/vendors';
import { defineRecord, number, numbers, texts, type StoresAll } from '../engine/records';

/** Other records refer to its id as `vendor_id`. */
export const Vendor = defineRecord(
  'vendor',
  'garage_vendor_id',
  {
    ...texts('vendor_name email phone address street additional_street building_number additional_number neighbourhood city state'),
    ...texts('pin country_code pan tax_number group_tax_number'),
  },
  { credit_amount: number },
  ['vendor_name'],
) satisfies StoresAll<app.CreateVendorRequest>;

/** A purchase price that was agreed with a vendor. */
export const VendorPrice = defineRecord('vendor price', 'vendor_price_id', numbers('part_id vendor_id purchase_price'));
