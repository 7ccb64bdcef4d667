import type * as app from '#backend/catalogue';
import { withoutTax } from '#rules/money/tax';
import { once, type Call } from '../engine/call';
import {
  amounts,
  flag,
  flags,
  ignored,
  defineRecord,
  listOf,
  number,
  numbers,
  plain,
  record,
  text,
  texts,
  type RecordOf,
  type StoresAll,
} from '../engine/records';
import { TaxCategory, taxView } from '../lists';

const fitment = listOf(record({ brand_id: number, model_id: number }));
export const Part = defineRecord(
  'part',
  'part_id',
  {
    ...texts('type part_name non_spare_name part_number part_barcode sku hsn unit description component_category image size'),
    ...texts('pattern manufacturing_year expire_year'),
    ...numbers('manufacturer_id margin tax_category_id purchase_tax_category_id'),
    ...amounts('mrp purchase_price average_purchase_price'),
    ...flags('is_generic active'),
    vehicles: fitment,
    // calculated from the price with tax and the tax categories
    ...ignored('purchase_price_tax purchase_tax selling_tax'),
  },
  { edit_restricted_from_app: flag },
  ['part_name'],
) satisfies StoresAll<app.PartMasterRequest>;
export type Part = RecordOf<typeof Part>;

export const Service = defineRecord(
  'service',
  'service_id',
  {
    ...texts('service_name service_number description sac component_category image'),
    ...numbers('tax_category_id'),
    ...amounts('hours price'),
    ...flags('is_generic active'),
    vehicles: fitment,
  },
  { edit_restricted_from_app: flag },
  ['service_name'],
) satisfies StoresAll<app.ServiceMasterRequest>;
export type Service = RecordOf<typeof Service>;

export const Manufacturer = defineRecord(
  'manufacturer',
  'manufacturer_id',
  { manufacturer_name: text, ...flags('active is_generic') },
  {},
  ['manufacturer_name'],
) satisfies StoresAll<app.PartManufacturer>;
/** Adds the number to the name, so that users can tell items with the same name apart. */
export const withNumber = (code: string | undefined, name = '') => [code, name].filter(Boolean).join(' ');

/** The rate of a tax category in percent. */
export const percentOf = (call: Call, tax_category_id = 0) =>
  once(call, `tax ${tax_category_id}`, () => {
    const tax = call.store.get(TaxCategory, tax_category_id);
    return tax ? taxView(tax, call).total_value : 0;
  });

export function partView({ vehicles: _vehicles, ...part }: Part, call: Call) {
  const { manufacturer_id, purchase_price, purchase_tax_category_id, tax_category_id } = part;
  const percent = percentOf(call, purchase_tax_category_id);
  return {
    ...part,
    part_display_name: withNumber(part.part_number, part.part_name),
    part_manufacturer: once(call, `manufacturer ${manufacturer_id}`, () => call.store.get(Manufacturer, manufacturer_id ?? 0)),
    // the price without tax, although the name says "tax"
    purchase_price_tax: purchase_price && withoutTax(purchase_price, percent),
    purchase_price_tax_value: percent,
    selling_tax: tax_category_id && percentOf(call, tax_category_id),
  };
}

export const serviceView = ({ vehicles: _vehicles, ...service }: Service) => ({
  ...service,
  service_display_name: withNumber(service.service_number, service.service_name),
});

const partsIn = (call: Call, garage_id = 0) =>
  once(call, `parts of ${garage_id}`, () => call.store.all(Part, { garage_id }).filter(({ active }) => active !== false));

/**
 * Finds the same part in another garage: by its number, otherwise by its name. If several parts there have that name, a part without a
 * number matches the one without a number. If only one of the two parts has a number, the name must be unique in both garages.
 */
export function partAt(call: Call, garage_id: number, part: Part): Part | undefined {
  if (part.garage_id === garage_id) return part;
  const { part_number, part_name, part_id } = part;
  const sameNumber = part_number && partsIn(call, garage_id).find((item) => plain(item.part_number) === plain(part_number));
  if (sameNumber) return sameNumber;
  const namesakes = (garage?: number) => partsIn(call, garage).filter((item) => plain(item.part_name) === plain(part_name));
  const sameName = namesakes(garage_id);
  const unnumbered = sameName.filter((item) => !item.part_number);
  if (!part_number && unnumbered.length === 1) return unnumbered[0];
  const isOnly = sameName.length === 1 && namesakes(part.garage_id).every((namesake) => namesake.part_id === part_id);
  return isOnly && (!part_number || unnumbered.length) ? sameName[0] : undefined;
}
