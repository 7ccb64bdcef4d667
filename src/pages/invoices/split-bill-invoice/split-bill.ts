import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { SplitBillInvoiceRequest } from '#backend/invoices';
import type { BreakupItem, Order, OrderRequest } from '#backend/orders';
import type { InvoiceType } from '#backend/value-types';
import { dueOfSide } from '#rules/money/due';
import { formatAmount, toNumber } from '#rules/money/rounding';
import { customerPercentage, type InsuranceCharges, splitBill, type SplitBill } from '#rules/money/split';
import { customerParty, insurerParty, type Party } from '../order-document/parties';
import { printedSums } from '../order-document/printed-sums';
import type { Sum } from '../order-document/sums.component';

type Params = PageParams['SplitBillInvoicePage']['additionalMetadata'];

export const billOf = ({ create_order_data: { services_break_up, parts_break_up }, insuranceSplitBillMetadata: charges }: Params) =>
  splitBill(services_break_up, parts_break_up, charges);

export const payerOf = ({ user_data, vehicle_data, order }: Params, side: InvoiceType, { country_code }: Garage): Party =>
  side === 'CUSTOMER' ? customerParty(user_data, country_code) : insurerParty(order?.insured_by ?? vehicle_data ?? {}, country_code);

/** One side's share, and what it has to pay after salvage and deductibles. */
export function sumsOf(
  { create_order_data, insuranceSplitBillMetadata }: Params,
  bill: SplitBill,
  side: InvoiceType,
  isTaxed: boolean,
): Sum[] {
  const { salvage, deductibles } = insuranceSplitBillMetadata;
  const { order, payable } = bill[side];
  const sign = side === 'CUSTOMER' ? 1 : -1;
  return [
    { name: t('Sub total'), amount: order.cost },
    ...(isTaxed ? printedSums(create_order_data, side).order.taxes : []),
    { name: t('Grand total'), amount: order.total },
    { name: t('Salvage'), amount: sign * toNumber(salvage) },
    { name: t('Deductibles (as per policy)'), amount: sign * toNumber(deductibles) },
    { name: t('Net amount'), amount: payable },
  ];
}

export function chargesError({ chargesFit }: SplitBill, { salvage, deductibles }: InsuranceCharges): string | undefined {
  if (chargesFit) return undefined;
  return Math.min(toNumber(salvage), toNumber(deductibles)) < 0
    ? text('Salvage and deductibles cannot be negative')
    : text('Salvage and deductibles cannot be greater than the total insurance amount');
}

/** The order as it is stored, with the shares of both sides in each line. */
export function orderToStore({ create_order_data: order }: Params): OrderRequest {
  const withBothShares = <L extends BreakupItem>(lines: L[]) =>
    lines.map((line) => ({ ...line, customer_percentage: customerPercentage(line) }));
  return { ...order, services_break_up: withBothShares(order.services_break_up), parts_break_up: withBothShares(order.parts_break_up) };
}

/** The backend creates both invoices from the lines, their shares and the two charges. */
export const invoicesToStore = (input: Params, stored: Order, { garage_id }: Garage): SplitBillInvoiceRequest => ({
  is_invoice_notification: !!input.is_invoice_notification,
  invoice_data: {
    uuid: input.uuid,
    garage_id,
    order_id: stored.order_id,
    updated_at: stored.updated_at,
    labour_list: stored.services_break_up,
    parts_list: stored.parts_break_up,
    salvage_charge: toNumber(input.insuranceSplitBillMetadata.salvage),
    claim_charge: toNumber(input.insuranceSplitBillMetadata.deductibles),
    invoice_date: input.invoice_date,
    comments: input.invoice_comment || undefined,
    warranty_id: input.warranty?.warranty_id,
  },
});

/** The message if a side has paid more than its share, or an empty string. This can happen when shares change after a payment. */
export function overpaidText(order: Order): string {
  const texts = {
    CUSTOMER: text('The customer has paid {{amount}} more than their new share. Please return it.'),
    INSURANCE: text('The insurer has paid {{amount}} more than its new share. Please return it.'),
  };
  return (['CUSTOMER', 'INSURANCE'] as const)
    .map((side) => ({ side, due: dueOfSide(order, order.payments, side).due }))
    .flatMap(({ side, due }) => (due < 0 ? t(texts[side], { amount: formatAmount(-due) }) : []))
    .join(' ');
}
