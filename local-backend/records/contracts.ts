import { defineRecord, listOf, number, numbers, record, text, texts, times, type RecordOf } from '../engine/records';
import { taxCategory } from './orders';

const contractItem = record({ ...numbers('id quantity discount'), item_name: text });

export const contractTerms = {
  ...numbers('discount_on_services discount_on_parts total_price'),
  description: text,
  services: listOf(contractItem),
  parts: listOf(contractItem),
};

export const Contract = defineRecord(
  'contract',
  'customer_package_id',
  {
    ...contractTerms,
    ...numbers('amc_package_id customer_id vehicle_id service_id'),
    amc_package_name: text,
    ...times('purchase_date expiry_date'),
    awaited_order: record({ uuid: text, price: number, tax_category: taxCategory }),
  },
  {},
  ['customer_id'],
);
export type Contract = RecordOf<typeof Contract>;

/**
 * Work that other workshops did on vehicles of the garage's customers. `item_list` has one item in each line. The date is stored as it was
 * typed.
 */
export const OutsourcedWork = defineRecord('outsourced work', 'outsourced_work_id', {
  ...texts('external_workshop_name external_workshop_vat_no invoice_number item_list service_date reg_number'),
  total: number,
});
