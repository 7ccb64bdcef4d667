import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { OrderProperty, OrderRequest } from '#backend/orders';
import type { OrderStatus } from '#backend/value-types';
import { lineAmounts } from '#rules/money/line';
import { sumAmounts } from '#rules/money/totals';
import { joinRequests } from '#rules/orders/requests';

type Preview = PageParams['EstimatePreviewPage'];

const REPAIR_ORDER = {
  title: text('Repair order'),
  createText: text('Create repair order'),
  heading: text('Estimate'),
  status: 'CREATED' as OrderStatus,
};
const SALE = { title: text('Order'), createText: text('Create order'), heading: text('Estimate'), status: 'CREATED' as OrderStatus };
/** Without a parts desk, the customer takes the parts along and pays at once. */
const SALE_AT_ONCE = {
  title: text('Invoice'),
  createText: text('Create invoice'),
  heading: text('Invoice'),
  status: 'PAYMENT_DUE' as OrderStatus,
};

function grandTotal({ create_order_data, discount_amount, isItemWiseDiscount, total_Estimate }: Preview) {
  const { services_break_up, parts_break_up } = create_order_data;
  const { total } = sumAmounts([...services_break_up, ...parts_break_up].map(lineAmounts));
  // a discount on the whole order isn't included in its lines
  return discount_amount && !isItemWiseDiscount ? { discount: discount_amount, total: total_Estimate } : { discount: 0, total };
}

/** The texts and amounts of the page, and the status of the new order. */
export function estimateOf(preview: Preview, garage: Garage) {
  const { order_type, odometer_reading } = preview.create_order_data;
  const isSale = order_type === 'COUNTER_SALE';
  const unit = garage.country_code === 'USA' ? t('MILES') : t('KMS');
  return {
    ...preview,
    ...grandTotal(preview),
    ...(!isSale ? REPAIR_ORDER : garage.part_issuance_enabled ? SALE : SALE_AT_ONCE),
    isSale,
    odometer: odometer_reading ? `${odometer_reading} ${unit}` : '',
  };
}

/** The order as it is stored, with the customer's signature and requests. */
export function orderToStore(preview: Preview, signature: string | undefined): OrderRequest {
  const { create_order_data: order, comments, customFields = {}, isItemWiseDiscount } = preview;
  const signatureProperties: OrderProperty[] = signature ? [{ key: 'SIGNATURE', value: signature }] : [];
  return {
    ...order,
    total_invoice_amount: grandTotal(preview).total,
    item_wise_discount: isItemWiseDiscount || order.item_wise_discount,
    order_properties: [...signatureProperties, ...Object.entries(customFields).map(([key, value]) => ({ key, value }))],
    comments: comments ? joinRequests(comments.map(({ comment }) => comment)) : order.comments,
  };
}
