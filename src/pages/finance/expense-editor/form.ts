import { toLocalTimeInStandardFormat } from '#core/words/dates';
import type { FieldLabels } from '#core/typed/describe-conflicts';
import { text } from '#core/words/text';
import type { ExpenseEntry, OutgoingPayment } from '#backend/ledgers';
import type { TaxCategory } from '#backend/lists';
import type { Order } from '#backend/orders';
import type { GarageVendor } from '#backend/vendors';
import { PART_PURCHASE, referenceOf } from '#rules/expenses/expenses';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf, taxWithin } from '#rules/money/tax';

export interface ExpenseFields {
  /** The name of the label. Empty until the user chooses one. */
  head: string;
  vendor?: { garage_vendor_id: number; vendor_name?: string };
  order?: { external_order_id: Order['external_order_id']; vehicle?: string };
  /** Including tax. */
  amount: Amount;
  isTaxed: boolean;
  tax_category_id?: number;
  /** The garage's local time. Empty until the user chooses a day. */
  time: string;
  comment: string;
  reference_id: string;
  /** URLs, or the data of pictures that aren't uploaded yet. */
  pictures: readonly string[];
}

export const EXPENSE_NAMES: FieldLabels<ExpenseFields> = {
  withValue: {
    head: text('Amount label'),
    amount: text('Amount'),
    comment: text('Comment'),
    reference_id: text('Reference number'),
    time: text('Expense date'),
  },
  withoutValue: {
    vendor: text('Vendor'),
    order: text('Repair order'),
    isTaxed: text('Tax'),
    tax_category_id: text('Tax'),
  },
};

/** The data that the form is filled with. */
export interface ExpenseSource {
  /** The stored expense. Undefined for a new one. */
  expense?: ExpenseEntry;
  taxes: readonly TaxCategory[];
  vendor?: GarageVendor;
  /** Undefined until the payments are loaded. */
  payments?: readonly OutgoingPayment[];
  /** The order for which the user creates the expense. */
  order?: Order;
  /** The garage's local time when the form was opened or first sent. */
  now: string;
}

export const linkTo = ({ external_order_id, user_vehicle_info_response: car }: Order): ExpenseFields['order'] => ({
  external_order_id,
  vehicle: car?.display_name ?? undefined,
});

/** The expense of a stock-in has the total tax of its parts, but no tax category. */
const isTaxed = ({ expense, taxes }: ExpenseSource) => !!expense?.tax_category_id || (!!expense?.tax_amount && taxes.length === 1);

export const expenseTime = ({ expense, now }: ExpenseSource, zone: string | undefined) =>
  toLocalTimeInStandardFormat(expense?.expense_date, zone) ?? now;

export function fieldsOf(source: ExpenseSource, zone: string | undefined): ExpenseFields {
  const { expense, vendor, order } = source;
  const { garage_vendor_id, vendor_name, ro_external_order_id, tax_category_id } = expense ?? {};
  const isLinkedOrder = order && (!expense || order.external_order_id === ro_external_order_id);
  return {
    head: expense?.expense_head ?? '',
    vendor: garage_vendor_id ? { garage_vendor_id, vendor_name: vendor?.vendor_name ?? vendor_name } : undefined,
    order: isLinkedOrder ? linkTo(order) : ro_external_order_id ? { external_order_id: ro_external_order_id } : undefined,
    amount: expense?.amount ?? '',
    isTaxed: isTaxed(source),
    tax_category_id: tax_category_id ?? undefined,
    time: expenseTime(source, zone),
    comment: expense?.comment ?? '',
    reference_id: referenceOf(expense),
    pictures: (expense?.ref_image_link ?? '').split(',').filter(Boolean),
  };
}

/**
 * The chosen tax. If the garage has only one, it is chosen automatically. A stored expense keeps its tax even if the garage no longer has
 * it.
 */
export function taxOf({ tax_category_id }: ExpenseFields, { taxes, expense }: ExpenseSource): TaxCategory | undefined {
  if (!tax_category_id) return taxes.length === 1 ? taxes[0] : undefined;
  const offered = taxes.find((tax) => tax.tax_category_id === tax_category_id);
  if (offered || tax_category_id !== expense?.tax_category_id) return offered;
  const { amount, tax_amount = 0 } = expense;
  const total_value = round((tax_amount * 100) / (amount - tax_amount || 1));
  return { tax_category_id, tax_name: '', total_value, tax_component_list: [] };
}

/** The stored tax amount, unless the user has changed something that affects it. */
export function taxAmount(fields: ExpenseFields, source: ExpenseSource): number {
  const { expense } = source;
  const isAsStored = expense && toNumber(fields.amount) === expense.amount && fields.isTaxed === isTaxed(source);
  if (isAsStored && fields.tax_category_id === (expense.tax_category_id ?? undefined)) return expense.tax_amount ?? 0;
  return fields.isTaxed ? taxWithin(toNumber(fields.amount), taxRateOf(taxOf(fields, source))) : 0;
}

/** The first error that prevents the expense from being stored. */
export function expenseError(
  fields: ExpenseFields,
  { isPurchase, lacksTax }: { isPurchase: boolean; lacksTax: boolean },
): string | undefined {
  const amount = round(toNumber(fields.amount));
  if (isPurchase && !fields.vendor) return text('Please select vendor');
  if (amount < 0) return text('Amount should not be less than 0');
  if (!amount) return text('Please enter amount');
  if (!isPurchase && !fields.head) return text('Please select expense label');
  if (!fields.time) return text('Please select date');
  return lacksTax ? text('Please select tax') : undefined;
}

/** The expense in the format of the request. The paid amount stays as it is, because only payments change it. */
export function toExpense(fields: ExpenseFields, source: ExpenseSource, garage_id: number): ExpenseEntry {
  const { status = 'CREDIT', payment_mode, paid_amount = 0, purchase_order_id, reference_id: reference } = source.expense ?? {};
  const reference_id = fields.reference_id.trim();
  return {
    updated_at: source.expense?.updated_at,
    garage_id,
    status,
    paid_amount,
    purchase_order_id,
    payment_mode: payment_mode || 'CASH',
    expense_head: fields.head || PART_PURCHASE,
    amount: round(toNumber(fields.amount)),
    garage_vendor_id: fields.vendor?.garage_vendor_id,
    ro_external_order_id: fields.order?.external_order_id ?? null,
    expense_date: fields.time,
    tax_category_id: (fields.isTaxed && taxOf(fields, source)?.tax_category_id) || null,
    tax_amount: taxAmount(fields, source),
    comment: fields.comment.trim(),
    reference_id: reference_id === referenceOf(source.expense) ? reference : reference_id,
    ref_image_link: fields.pictures.join(','),
  };
}
