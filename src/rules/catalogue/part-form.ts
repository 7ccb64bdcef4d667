import type { FieldLabels } from '#core/typed/describe-conflicts';
import { changedMembers } from '#core/typed/changed-members';
import type { EditedLists } from '#core/typed/edited-lists';
import { text } from '#core/words/text';
import type { Fitment, PartManufacturer, PartMasterRequest, PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import type { StockItemRequest } from '#backend/stock';
import type { PartType } from '#backend/value-types';
import { toNumber } from '#rules/money/rounding';
import { chosenFitment, type FitmentChoice, mergeFitments, selectApplicableModels } from '#rules/vehicles/fitment';
import { cents, type PartPrices } from './part-prices';

/** The form of a part. Empty fields are empty texts. */
export interface PartForm extends PartPrices {
  type: PartType;
  part_name: string;
  part_number: string;
  sku: string;
  component_category: string;
  manufacturer?: PartManufacturer;
  unit: string;
  hsn: string;
  /** The category of the sales tax. */
  tax_category_id?: number;
  /** In percent. */
  selling_tax?: number;
  purchase_tax_category_id?: number;
  /** In percent. */
  purchase_tax?: number;
  image: string;
  is_generic: boolean;
  fitment: FitmentChoice;

  // only for tyres; other types ignore these members
  size: string;
  pattern: string;
  expire_year: string;
  manufacturing_year: string;

  /** Whether the garage starts to keep stock of the part. */
  hasOpeningStock: boolean;
  rack_id: string;
  running_stock: string;
  alert_threshold: string;
  capacity: string;

  /** The name and number were checked, and other parts with the same ones are allowed. Reset by each change of the form. */
  isCleared?: boolean;
}

const LABELS: FieldLabels<PartForm> = {
  withValue: {
    part_name: text('Part name'),
    part_number: text('Part no.'),
    sku: text('SKU'),
    component_category: text('Part category'),
    unit: text('Unit'),
    purchase_price: text('Purchase price'),
    margin: text('Margin/markup'),
    mrp: text('Selling price'),
    size: text('Tyre size'),
    pattern: text('Pattern'),
    expire_year: text('Expiry date'),
    manufacturing_year: text('Manufacturing date'),
  },
  withoutValue: {
    type: text('Type'),
    manufacturer: text('Manufacturer'),
    tax_category_id: text('Sales tax'),
    purchase_tax_category_id: text('Purchase tax'),
    image: text('Image'),
    is_generic: text('Vehicles'),
    fitment: text('Vehicles'),
  },
};

/** The margin is as confidential as the purchase price, which can be calculated from it and the selling price. */
export function partLabels(showsPurchasePrices: boolean): FieldLabels<PartForm> {
  const { margin, ...withValue } = LABELS.withValue;
  return { ...LABELS, withValue: showsPurchasePrices ? { margin, ...withValue } : withValue };
}

export const PART_LISTS: EditedLists<PartForm> = { fitment: { merge: mergeFitments, enabledBy: 'is_generic' } };

/** The members that the user has changed. A changed selling price includes the margin, because the two depend on each other. */
export function changedPart(form: PartForm, stored: PartForm): Partial<PartForm> {
  const changed = changedMembers(form, stored);
  return 'mrp' in changed ? { ...changed, margin: form.margin } : changed;
}

/** The members about the purchase price, which are changed together. */
export const costOf = ({ purchase_price, purchase_price_tax, purchase_tax_category_id, purchase_tax }: PartForm) => ({
  purchase_price,
  purchase_price_tax,
  purchase_tax_category_id,
  purchase_tax,
});

/** What is stored of the part that the user is editing. */
export interface StoredPart {
  part: PartRecord;
  /** Undefined until they are loaded. */
  vehicles?: readonly Fitment[];
  hasStock?: boolean;
}

const asText = (value: string | number | null | undefined) => String(value ?? '');

/** Tyres and batteries have their name in a member of its own. */
export const nameOf = ({ type, part_name, non_spare_name }: PartMasterRequest) => (type !== 'PART' && non_spare_name) || part_name;

export function partForm({ part, vehicles = [] }: Partial<StoredPart> = {}): PartForm {
  return {
    type: part?.type ?? 'PART',
    part_name: part ? nameOf(part) : '',
    part_number: asText(part?.part_number),
    sku: asText(part?.sku),
    component_category: asText(part?.component_category),
    manufacturer: part?.part_manufacturer,
    unit: asText(part?.unit),
    hsn: asText(part?.hsn),
    purchase_price: asText(part?.purchase_price),
    purchase_price_tax: part?.purchase_price_tax == null ? '' : cents(part.purchase_price_tax),
    margin: asText(part?.margin),
    mrp: asText(part?.mrp),
    tax_category_id: part?.tax_category_id,
    selling_tax: part?.selling_tax,
    purchase_tax_category_id: part?.purchase_tax_category_id,
    purchase_tax: part?.purchase_price_tax_value,
    image: asText(part?.image),
    is_generic: part?.is_generic !== false,
    fitment: chosenFitment(vehicles),
    size: asText(part?.size),
    pattern: asText(part?.pattern),
    expire_year: asText(part?.expire_year),
    manufacturing_year: asText(part?.manufacturing_year),
    hasOpeningStock: false,
    rack_id: '',
    running_stock: '',
    alert_threshold: '',
    capacity: '',
  };
}

/** The members that a part gets from its sales tax category. If the category has no tax code, the part keeps its own. */
export const taxOfPart = ({ tax_category_id, total_value, hsn_or_sac }: TaxCategory, own: string): Partial<PartForm> => ({
  tax_category_id,
  selling_tax: total_value,
  hsn: hsn_or_sac || own,
});

/** The differences between the old and new versions of the form. */
export interface PartFormRules {
  /** A missing name is reported before all other errors. */
  isNameFirst?: true;
  /** The opening stock may be empty. Then none is stored. */
  mayLackStock?: boolean;
}

/** The first error, with the field that it is in. */
export function errorIn(form: PartForm, { isNameFirst, mayLackStock }: PartFormRules): { message: string; field: string } | undefined {
  const name = !form.part_name?.trim() && { message: text('Please enter part name'), field: 'part_name' };
  const brands = !form.is_generic && !form.fitment.brandIds.length && { message: text('Please select brand first'), field: 'brands' };
  const lacksStock = form.running_stock ? toNumber(form.running_stock) < 0 : !mayLackStock;
  const stock = form.hasOpeningStock && lacksStock && { message: text('Please enter current stock'), field: 'running_stock' };
  const negative = (['purchase_price', 'mrp'] as const).find((price) => toNumber(form[price]) < 0);
  const price = negative && { message: text('A price cannot be negative'), field: negative };
  return [isNameFirst && name, brands, stock, name, price].find((error) => !!error) || undefined;
}

/** Whether the user has to confirm that another part may have the same name or number. */
export const needsDuplicateCheck = (form: PartForm, stored: PartForm | undefined) =>
  !form.isCleared && (form.part_name !== stored?.part_name || form.part_number !== stored.part_number);

export function partRequest(form: PartForm, garage_id: number, part?: PartRecord): PartMasterRequest {
  const { type, part_name, part_number, sku, component_category, manufacturer, unit, hsn, is_generic } = form;
  const { tax_category_id, selling_tax, purchase_tax_category_id, purchase_tax } = form;
  const isTyre = type === 'TYRE';
  const before = part && partForm({ part });
  /** Unchanged prices are sent as they are stored, because the field may show fewer decimals. */
  const amount = (name: keyof PartPrices) => (before?.[name] === form[name] ? part![name] : form[name] ? toNumber(form[name]) : null);
  return {
    updated_at: part?.updated_at,
    garage_id,
    type,
    part_name,
    part_number,
    sku,
    component_category,
    unit,
    hsn,
    is_generic,
    tax_category_id,
    selling_tax,
    purchase_tax_category_id,
    purchase_tax,
    non_spare_name: type === 'PART' ? null : part_name,
    manufacturer_id: manufacturer?.manufacturer_id,
    purchase_price: amount('purchase_price'),
    purchase_price_tax: amount('purchase_price_tax'),
    margin: amount('margin'),
    mrp: amount('mrp'),
    size: isTyre ? form.size : null,
    pattern: isTyre ? form.pattern : null,
    expire_year: isTyre ? form.expire_year : null,
    manufacturing_year: isTyre ? form.manufacturing_year : null,
    vehicles: is_generic ? [] : selectApplicableModels(form.fitment.brandIds, form.fitment.models),
    // an empty address removes the stored picture
    image: part ? form.image : form.image || undefined,
    description: part?.description,
    average_purchase_price: part?.average_purchase_price,
    active: part?.active ?? true,
  };
}

const amountOf = (typed: string) => (typed ? toNumber(typed) : null);

/** The opening stock of a part, if there is any to store. An existing part doesn't start with a stock of 0. */
export function openingStock(
  form: PartForm,
  { part_id, type }: PartRecord,
  garage_id: number,
  isNew: boolean,
): StockItemRequest | undefined {
  const running_stock = form.hasOpeningStock ? amountOf(form.running_stock) : null;
  if (running_stock === null || (!running_stock && !isNew)) return undefined;
  const { rack_id, alert_threshold, capacity } = form;
  return {
    type,
    part_id,
    garage_id,
    running_stock,
    rack_id,
    active: true,
    alert_threshold: alert_threshold ? Math.trunc(toNumber(alert_threshold)) : null,
    capacity: amountOf(capacity),
  };
}
