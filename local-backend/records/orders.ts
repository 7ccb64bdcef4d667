import type * as app from '#backend/orders';
import { round } from '#rules/money/rounding';
import type { TaxRates } from '#rules/money/tax';
import { linesWithReturns } from '#rules/orders/returned';
import * as statuses from '#rules/orders/status';
import type { Call } from '../engine/call';
import { findBy } from '../engine/search';
import {
  anything,
  flags,
  ignored,
  defineRecord,
  listOf,
  number,
  numbers,
  record,
  text,
  texts,
  times,
  type Reader,
  type RecordOf,
  type StoresAll,
} from '../engine/records';
import { codeTerms } from './code-terms';

/** Requests contain the whole tax category, not only its id. */
export const taxCategory = record({
  ...numbers('tax_category_id total_value'),
  tax_name: text,
  ...ignored('active hsn_or_sac'),
  tax_component_list: listOf(
    record({ tax_component_id: number, tax_component_name: text, value: number, ...ignored('tax_category_id description') }),
  ),
}) as Reader<TaxRates & { tax_category_id?: number }>;
const line = {
  ...texts('unit description'),
  ...numbers('hours quantity unit_price price discount own_discount by_package insurance_percentage customer_percentage'),
  ...flags('tax_inclusive done'),
  tax_category: taxCategory,
};

/** A line of an order or invoice. */
export const partLine = record({ part_id: number, part_name: text, part_number: text, hsn: text, part_stock_status: text, ...line });
export const serviceLine = record({ service_id: number, service_name: text, service_number: text, sac: text, ...line });
type Read<R> = R extends Reader<infer T> ? T : never;
export type PartLine = Read<typeof partLine>;
export type ServiceLine = Read<typeof serviceLine>;
export type Line = PartLine | ServiceLine;

interface Priced {
  services_break_up?: ServiceLine[];
  parts_break_up?: PartLine[];
}
export const linesOf = ({ services_break_up = [], parts_break_up = [] }: Priced): Line[] => [...services_break_up, ...parts_break_up];

export const Order = defineRecord(
  'order',
  'order_id',
  {
    ...texts('uuid order_type discount_code garage_recommendation comments'),
    ...numbers('customer_id user_car_id appointment_id inspection_id labour_estimate parts_estimate total_invoice_amount'),
    ...numbers('odometer_reading fuel_tank_value discount_code_id customer_amc_package_id insurance_company_id'),
    ...flags('amc_invoice item_wise_discount split_bill_enabled'),
    ...times('order_fulfilment_date estimated_delivery_time purchase_date'),
    parts_break_up: listOf(partLine),
    services_break_up: listOf(serviceLine),
    packages: listOf(anything),
    inspected_items: listOf(record({ ...numbers('inspection_id item_id quantity estimated_cost'), item_type: text })),
    whole_discount: record(codeTerms),
    ...ignored('parts_ids service_ids'),
    tag_ids: listOf(number),
    pre_service_images: listOf(text),
    post_service_images: listOf(text),
    order_properties: listOf(record({ key: text, value: text })),
  },
  {
    ...texts('order_status order_sub_status obfuscated_order_id cancel_reason estimate_invoice_link gate_pass_link'),
    /** A hash of the lines that the customer has signed. If the lines change, the signature isn't valid any more. */
    signed_mark: text,
    /**
     * A hash of the last request with the order's `uuid`. Shows whether a new request only repeats it, and whether the order was changed
     * since.
     */
    request_mark: text,
    ...numbers('external_order_id credit_order invoice_id insurance_invoice_id'),
    ...times('completed_at'),
  },
  ['order_type', 'customer_id'],
) satisfies StoresAll<Omit<app.OrderRequest, 'status'>>;
export type Order = RecordOf<typeof Order>;

/** Typed as strings, because requests may contain any text as a status. */
export const { IN_WORK, OPEN, BILLED }: Record<'IN_WORK' | 'OPEN' | 'BILLED', readonly string[]> = statuses;

const byStatus = findBy(Order, 'order_status');
export const ordersIn = (call: Call, ...statuses: string[]) => byStatus(call, ({ order_status = '' }) => statuses.includes(order_status));

/** The status of an order after a change. Added with each change. */
export const OrderStep = defineRecord('order step', 'id', {}, { order_id: number, order_status: text });

/** The step that cancelled a cancelled order. Later changes, such as a new tag, add more steps with this status. */
export function cancellationOf({ store }: Call, { order_id }: Order) {
  const steps = store.all(OrderStep, { order_id });
  // the newest steps come first
  const previousStep = steps.findIndex(({ order_status }) => order_status !== 'CANCELLED');
  return steps[(previousStep < 0 ? steps.length : previousStep) - 1];
}

export const OrderReturn = defineRecord(
  'return',
  'order_return_id',
  {
    ...numbers('parent_order_id external_order_id customer_id user_car_id'),
    ...numbers('parts_amount parts_tax_amount labour_amount labour_tax_amount total_amount'),
    ...texts('order_type comments payment_method insurer_payment_method payment_reference_number'),
    parts_break_up: listOf(partLine),
    services_break_up: listOf(serviceLine),
  },
  {
    pdf_link: text,
    /** The number of its credit note. Older returns lack it. */
    credit_note_number: number,
    /** The lines of the order with returned items at that time, as they were billed. Older returns lack them. */
    billed_lines: listOf(anything as Reader<Line>),
  },
);
export type OrderReturn = RecordOf<typeof OrderReturn>;

/** The tax on the returned items. */
export const returnedTax = ({ labour_tax_amount = 0, parts_tax_amount = 0 }: OrderReturn) => round(labour_tax_amount + parts_tax_amount);

/** The lines of an order that must stay as they were billed, because some of their items were returned. */
export function billedLines({ store }: Call, order: Order): Line[] {
  const returns = store.all(OrderReturn, { parent_order_id: order.order_id });
  return returns[0]?.billed_lines ?? linesWithReturns(linesOf(order), returns.flatMap(linesOf));
}
