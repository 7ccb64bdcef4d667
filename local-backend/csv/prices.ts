import { agreementFault, agreeOn, customerPrice } from '../customer-prices';
import type { Call } from '../engine/call';
import { vendorPrice } from '../records/vendors';
import { agreeWithVendor } from '../vendors';
import { amount, RowFault, tableOf, type StoresRow } from './columns';
import { activeParts, findsPart, keysOfPart, visibleTo } from './parts';
import type { SameMaster } from './same-master';
import { activeServices, findsService, keysOfService } from './services';

const AGREED = amount('Customer price');
const COST = amount('Vendor price');
export const customerPartColumns = { ...keysOfPart, mrp: amount('Selling price'), agreed: AGREED };
export const customerServiceColumns = { ...keysOfService, price: amount('Price'), agreed: AGREED };
export const vendorColumns = { ...keysOfPart, purchase_price: amount('Purchase price'), agreed: COST };

/** The master that stands in the row; without a price there is nothing to agree on. */
function sure<T extends object>(
  masters: SameMaster<T>,
  number: string | undefined,
  name: string | undefined,
  isPriced: boolean,
  { label }: { label: string },
): T {
  const found = masters.find(number, name);
  if (!found) throw masters.unknown(number);
  if (!isPriced) throw new RowFault(label, 'TOO_LOW');
  return found;
}

function agree(...agreement: Parameters<typeof agreeOn>): void {
  const fault = agreementFault(...agreement);
  if (fault) throw new RowFault(AGREED.label, fault);
  agreeOn(...agreement);
}

export function takeCustomerParts(call: Call, customer_id: number | undefined): StoresRow<typeof customerPartColumns> {
  const parts = findsPart(call);
  return ({ part_number, part_name }, { agreed: price }) => {
    if (price === undefined) return;
    const { part_id: item_id } = sure(parts, part_number, part_name, !!price, AGREED);
    agree(call, 'part', { customer_id, item_id, price });
  };
}

export function takeCustomerServices(call: Call, customer_id: number | undefined): StoresRow<typeof customerServiceColumns> {
  const services = findsService(call);
  return ({ service_number, service_name }, { agreed: price }) => {
    if (price === undefined) return;
    const { service_id: item_id } = sure(services, service_number, service_name, !!price, AGREED);
    agree(call, 'service', { customer_id, item_id, price });
  };
}

export function takeVendorPrices(call: Call, vendor_id: number | undefined): StoresRow<typeof vendorColumns> {
  const parts = findsPart(call);
  return ({ part_number, part_name }, { agreed: purchase_price }) => {
    if (purchase_price === undefined) return;
    const { part_id } = sure(parts, part_number, part_name, !!purchase_price, COST);
    agreeWithVendor(call, call.garage_ids[0]!, { vendor_id, part_id, purchase_price });
  };
}

/** Items with an agreed price stand first; the others wait for one. */
const agreedFirst = <T extends { agreed?: number }>(rows: T[]) => [
  ...rows.filter(({ agreed }) => agreed !== undefined),
  ...rows.filter(({ agreed }) => agreed === undefined),
];

/** The call's query names the customer. */
export const customerPartsTable = (call: Call) =>
  tableOf(
    customerPartColumns,
    agreedFirst(activeParts(call).map((one) => ({ ...one, agreed: customerPrice(call, 'part', one.part_id) }))),
    { agreed: AGREED },
  );

export const customerServicesTable = (call: Call) =>
  tableOf(
    customerServiceColumns,
    agreedFirst(activeServices(call).map((one) => ({ ...one, agreed: customerPrice(call, 'service', one.service_id) }))),
    { agreed: AGREED },
  );

export function vendorTable(call: Call, vendor_id: number, type?: string): string {
  const prices = new Map(call.store.all(vendorPrice, { vendor_id }).map((one) => [one.part_id, one.purchase_price]));
  const parts = activeParts(call).filter((one) => !type || (one.type === 'TYRE') === (type === 'TYRE'));
  const rows = agreedFirst(parts.map((one) => ({ ...one, agreed: prices.get(one.part_id) })));
  return tableOf(visibleTo(call, vendorColumns), rows, { agreed: COST });
}
