import type { FieldLabels } from '#core/typed/describe-conflicts';
import { text } from '#core/words/text';
import type { TaxCategory } from '#backend/lists';
import type { Order } from '#backend/orders';
import type { CreatePurchaseOrderRequest, PurchaseOrder, PurchaseOrderForm, PurchaseOrderItemRequest } from '#backend/purchase-orders';
import type { UserCar } from '#backend/vehicles';
import type { GarageVendor } from '#backend/vendors';
import { isTaxed, itemOf, itemWithTaxes, lineOf, linesOfOrder, type BoughtPart, type PurchaseLine } from '#rules/purchasing/purchase-line';

/** The repair order that needs the parts. A stored purchase order contains only its number. */
export interface LinkedOrder {
  order_id?: number;
  external_order_id: Order['external_order_id'];
  vehicle?: Pick<UserCar, 'display_name' | 'reg_number' | 'vin_number'>;
}
export interface PurchaseFields {
  vendor?: GarageVendor;
  order?: LinkedOrder;
  lines: PurchaseLine[];
  hasTaxes: boolean;
  comment: string;
}

export const PURCHASE_NAMES: FieldLabels<PurchaseFields> = {
  withValue: { comment: text('Comment') },
  withoutValue: { vendor: text('Vendor'), hasTaxes: text('Tax') },
};

/** The data with which the form is filled. */
export interface PurchaseSource {
  taxes: readonly TaxCategory[];
  /** The purchase order that is edited. */
  purchaseOrder?: PurchaseOrder;
  masters?: ReadonlyMap<number, BoughtPart>;
  parts?: readonly (BoughtPart & { quantity?: number })[];
  order?: Order;
}

export const linkTo = ({ order_id, external_order_id, user_vehicle_info_response: car }: Order): LinkedOrder => ({
  order_id,
  external_order_id,
  vehicle: car && { display_name: car.display_name, reg_number: car.reg_number, vin_number: car.vin_number },
});

/** Returns only what identifies the vendor, since other members change with each purchase. */
export const identityOf = ({ garage_vendor_id, garage_id, vendor_name }: GarageVendor): GarageVendor => ({
  garage_vendor_id,
  garage_id,
  vendor_name,
});

/** `supportsTaxes` is false on the older pages, which neither set nor change taxes. */
export function fieldsOf({ taxes, purchaseOrder, masters, parts = [], order }: PurchaseSource, supportsTaxes: boolean): PurchaseFields {
  const lines = purchaseOrder
    ? linesOfOrder(purchaseOrder, supportsTaxes || isTaxed(purchaseOrder) ? taxes : [], masters)
    : parts.map(({ quantity, ...part }) => lineOf(part, quantity, taxes));
  const number = purchaseOrder?.external_order_id;
  return {
    vendor: purchaseOrder?.garage_vendor && identityOf(purchaseOrder.garage_vendor),
    order: order ? linkTo(order) : number ? { external_order_id: number } : undefined,
    lines: supportsTaxes ? lines : lines.map((line) => ({ ...line, isWhole: true })),
    hasTaxes: supportsTaxes && !!purchaseOrder && isTaxed(purchaseOrder),
    comment: purchaseOrder?.comment ?? '',
  };
}

export const itemsOf = ({ lines, hasTaxes }: PurchaseFields, supportsTaxes: boolean): PurchaseOrderItemRequest[] =>
  lines.map((line) => (supportsTaxes ? itemWithTaxes(line, hasTaxes) : itemOf(line)));

function requestOf(fields: PurchaseFields, garage_id: number, supportsTaxes: boolean): PurchaseOrderForm {
  const { vendor, comment } = fields;
  return { garage_id, vendor_id: vendor!.garage_vendor_id, comment, total_amount: 0, items: itemsOf(fields, supportsTaxes) };
}

export const updateRequest = requestOf;

/** The backend looks up the tax rates itself. */
const withoutRate = (item: PurchaseOrderItemRequest) => ({ ...item, purchase_price_tax_value: null });

export function createRequest(fields: PurchaseFields, garage_id: number, supportsTaxes: boolean): CreatePurchaseOrderRequest {
  const { items, ...rest } = requestOf(fields, garage_id, supportsTaxes);
  const { order_id, external_order_id, vehicle } = fields.order ?? {};
  return {
    ...rest,
    items: supportsTaxes ? items.map(withoutRate) : items,
    ...(order_id && { order_id, external_order_id }),
    ...(vehicle && {
      vehicle_name: vehicle.display_name ?? undefined,
      registration_number: vehicle.reg_number ?? undefined,
      vin_number: vehicle.vin_number ?? undefined,
    }),
  };
}
