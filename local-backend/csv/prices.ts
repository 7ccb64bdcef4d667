/*
 * Imports and exports the prices agreed with customers and vendors. Each importer loads a finder
 * once, then looks up the part or service of a row, checks the price and stores it. The tables
 * have the same columns, so an exported file can be edited and uploaded again.
 */
import { agreementError, storeCustomerPrice, customerPrice } from '../customer-prices';
import type { Call } from '../engine/call';
import { VendorPrice } from '../records/vendors';
import { storeVendorPrice } from '../vendors';
import { amount, RowError, tableOf, type RowImporter } from './columns';
import { activeParts, partFinder, keysOfPart, visibleTo } from './parts';
import type { MasterFinder } from './master-finder';
import { activeServices, serviceFinder, keysOfService } from './services';

const AGREED = amount('Customer price');
const COST = amount('Vendor price');
/**
 * Importers read only the number, the name and `agreed`. The general price is there for
 * comparison, and editing it in such a file changes nothing. `kinds.ts` requires the member
 * `agreed` by this name.
 */
export const customerPartColumns = { ...keysOfPart, mrp: amount('Selling price'), agreed: AGREED };
export const customerServiceColumns = { ...keysOfService, price: amount('Price'), agreed: AGREED };
export const vendorColumns = { ...keysOfPart, purchase_price: amount('Purchase price'), agreed: COST };

/** Finds the part or service of a row. Throws if there is none, or if its new price is 0. */
function findMaster<T extends object>(
  masters: MasterFinder<T>,
  number: string | undefined,
  name: string | undefined,
  isPriced: boolean,
  { label }: { label: string },
): T {
  const found = masters.find(number, name);
  if (!found) throw masters.unknown(number);
  // `isPriced` is false for a price of 0, because callers pass `!!price` and have already skipped
  // undefined. An unknown part is reported before a price that is too low.
  if (!isPriced) throw new RowError(label, 'TOO_LOW');
  return found;
}

/**
 * Turns the reason against an agreement into an error at the price column. The check has to come
 * before storing, so that a refused row leaves no price behind.
 */
function agree(...agreement: Parameters<typeof storeCustomerPrice>): void {
  const error = agreementError(...agreement);
  if (error) throw new RowError(AGREED.label, error);
  storeCustomerPrice(...agreement);
}

/**
 * `kinds.ts` passes the `user_id` of the customer's record here, not the id in the upload details.
 */
export function customerPartPriceImporter(call: Call, customer_id: number | undefined): RowImporter<typeof customerPartColumns> {
  const parts = partFinder(call);
  return ({ part_number, part_name }, { agreed: price }) => {
    // Skips the row before the lookup, so a part that is unknown causes no error as long as its
    // row has no new price.
    if (price === undefined) return;
    const { part_id: item_id } = findMaster(parts, part_number, part_name, !!price, AGREED);
    agree(call, 'part', { customer_id, item_id, price });
  };
}

export function customerServicePriceImporter(call: Call, customer_id: number | undefined): RowImporter<typeof customerServiceColumns> {
  const services = serviceFinder(call);
  return ({ service_number, service_name }, { agreed: price }) => {
    if (price === undefined) return;
    const { service_id: item_id } = findMaster(services, service_number, service_name, !!price, AGREED);
    agree(call, 'service', { customer_id, item_id, price });
  };
}

/**
 * The id is the `garage_vendor_id` of the vendor's record.
 */
export function vendorPriceImporter(call: Call, vendor_id: number | undefined): RowImporter<typeof vendorColumns> {
  const parts = partFinder(call);
  return ({ part_number, part_name }, { agreed: purchase_price }) => {
    if (purchase_price === undefined) return;
    const { part_id } = findMaster(parts, part_number, part_name, !!purchase_price, COST);
    // The price belongs to the first garage of the call, so the call needs at least one.
    storeVendorPrice(call, call.garage_ids[0]!, { vendor_id, part_id, purchase_price });
  };
}

/** Items with an agreed price come first. */
const agreedFirst = <T extends { agreed?: number }>(rows: T[]) => [
  ...rows.filter(({ agreed }) => agreed !== undefined),
  ...rows.filter(({ agreed }) => agreed === undefined),
];

/** The call's query contains the customer's id. */
export const customerPartsTable = (call: Call) =>
  tableOf(
    customerPartColumns,
    agreedFirst(activeParts(call).map((activePart) => ({ ...activePart, agreed: customerPrice(call, 'part', activePart.part_id) }))),
    { agreed: AGREED },
  );

export const customerServicesTable = (call: Call) =>
  tableOf(
    customerServiceColumns,
    agreedFirst(
      activeServices(call).map((activeService) => ({ ...activeService, agreed: customerPrice(call, 'service', activeService.service_id) })),
    ),
    { agreed: AGREED },
  );

export function vendorTable(call: Call, vendor_id: number, type?: string): string {
  const prices = new Map(
    call.store.all(VendorPrice, { vendor_id }).map((vendorPrice) => [vendorPrice.part_id, vendorPrice.purchase_price]),
  );
  // Only tyres are told apart: `TYRE` selects them, another type such as `BATTERY` selects all
  // parts except tyres, and no type selects everything.
  const parts = activeParts(call).filter((activePart) => !type || (activePart.type === 'TYRE') === (type === 'TYRE'));
  const rows = agreedFirst(parts.map((part) => ({ ...part, agreed: prices.get(part.part_id) })));
  return tableOf(visibleTo(call, vendorColumns), rows, { agreed: COST });
}
