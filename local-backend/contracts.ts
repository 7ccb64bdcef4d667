import { monthsBetween } from '#core/words/dates';
import { isCovered } from '#rules/codes/spread';
import { usedQuantity } from '#rules/contracts/discounts';
import { round } from '#rules/money/rounding';
import { taxRateOf, withoutTax } from '#rules/money/tax';
import { linesWithReturns } from '#rules/orders/returned';
import { acrossGroup, list, one, page, type Requests } from './engine/answers';
import { add, find, garageOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, isPlate } from './engine/filters';
import { search } from './engine/search';
import { defineRecord, number, texts, type RecordOf } from './engine/records';
import { utcNow } from './engine/times';
import { sum } from './money';
import { checkContractTerms } from './price-limits';
import { Part, partView, Service, serviceView } from './records/catalogue';
import { Contract, OutsourcedWork, terms } from './records/contracts';
import { billedLines, cancellationOf, Order, OrderReturn, taxCategory, type Line, type PartLine } from './records/orders';
import { checkOwner } from './records/vehicles';

/** What contracts are sold from. */
export const ContractPackage = defineRecord(
  'contract package',
  'id',
  { ...terms, ...texts('name amc_package_type applicable_to'), validity_in_months: number, tax_category: taxCategory },
  { service_id: number },
  ['name'],
);
const contractPackageView = (existing: RecordOf<typeof ContractPackage>, call: Call) => ({
  ...existing,
  service: serviceView(find(call, Service, existing.service_id)),
});

/** Orders list a sold contract as a service of the same name. The contract's price holds tax, that of a service doesn't. */
export function createContractPackage(call: Call) {
  const input = ContractPackage.read(call.body);
  checkContractTerms(call, input);
  const { name: service_name, total_price = 0, tax_category } = input;
  const price = round(withoutTax(total_price, taxRateOf(tax_category)), 4);
  const { tax_category_id } = tax_category ?? {};
  const { service_id } = add(call, Service, { service_name, price, tax_category_id, is_generic: true, active: true });
  return contractPackageView(add(call, ContractPackage, { ...input, service_id }), call);
}

const saleOf = ({ store }: Call, { customer_package_id: customer_amc_package_id }: Contract) =>
  store.all(Order, { customer_amc_package_id }).find(({ amc_invoice }) => amc_invoice);

/** A contract whose sale stopped before its order counts for nothing yet. Those that await none never do. */
export const awaitsOrder = (call: Call, existing: Contract): boolean => !!existing.awaited_order && !saleOf(call, existing);

/** A contract ends with its time, or as soon as its sale is voided. */
export function endOf(call: Call, existing: Contract): string {
  const { expiry_date = '' } = existing;
  const sale = saleOf(call, existing);
  const { created_at: cancelled = expiry_date } = (sale?.order_status === 'CANCELLED' && cancellationOf(call, sale)) || {};
  return cancelled < expiry_date ? cancelled : expiry_date;
}

const usesContract = ({ order_status, amc_invoice }: Partial<Order>) => order_status !== 'CANCELLED' && !amc_invoice;

/** The contract's items, each with how much of it these orders use up. What came back is free again. */
function itemsUsed({ store }: Call, { services = [], parts = [] }: Contract, orders: readonly Partial<Order>[]) {
  const using = orders.filter(usesContract).map((sold) => {
    const returns = sold.order_id ? store.all(OrderReturn, { parent_order_id: sold.order_id }) : [];
    return { sold, returns };
  });
  const counted = <I extends { id?: number; discount?: number }>(items: readonly I[], list: 'services_break_up' | 'parts_break_up') =>
    items.map((item) => {
      const used = using.map(({ sold, returns }) => {
        const back = sum(returns.map((one) => usedQuantity(item, one[list])));
        return Math.max(0, usedQuantity(item, sold[list]) - back);
      });
      return { ...item, availed_quantity: round(sum(used), 6) };
    });
  return { services: counted(services, 'services_break_up'), parts: counted(parts, 'parts_break_up') };
}

/** Two orders may take the last piece of an included item at the same time: the second one hears of it. */
export function checkContract(call: Call, after: Partial<Order>, before?: Order): void {
  const { customer_amc_package_id } = after;
  if (!customer_amc_package_id) return;
  const existing = find(call, Contract, customer_amc_package_id);
  if (usesContract(after) && awaitsOrder(call, existing))
    throw new Refusal('This contract is not billed yet. Please finish its sale first.');
  const others = call.store.all(Order, { customer_amc_package_id }).filter(({ order_id }) => order_id !== before?.order_id);
  const itemsOf = (...orders: Partial<Order>[]) => Object.values(itemsUsed(call, existing, orders)).flat();
  const [taken, previous, latest] = [itemsOf(...others), itemsOf(...(before ? [before] : [])), itemsOf(after)];
  for (const [index, { item_name, quantity = 0, availed_quantity }] of taken.entries()) {
    const [left, wanted] = [Math.max(0, round(quantity - availed_quantity, 6)), latest[index]!.availed_quantity];
    if (wanted > left && wanted > previous[index]!.availed_quantity)
      throw new Refusal(`The contract has ${left} of "${item_name}" left, this order takes ${wanted}. Please edit the order.`);
  }
}

/**
 * Parts of an order that somebody has counted anew. A line that holds more by now than the contract has left is charged in full, as in the
 * editor, where it can be divided: whoever only counts parts isn't held up by a contract.
 */
export function chargeExceeded(call: Call, before: Order, lines: PartLine[]): PartLine[] {
  const { customer_amc_package_id, order_id, whole_discount } = before;
  if (!customer_amc_package_id || !usesContract(before)) return lines;
  const existing = find(call, Contract, customer_amc_package_id);
  const others = call.store.all(Order, { customer_amc_package_id }).filter((order) => order.order_id !== order_id);
  const [taken, previous] = [others, [before]].map((orders) => itemsUsed(call, existing, orders).parts);
  const left = taken!.map(({ quantity = 0, availed_quantity }, index) =>
    Math.max(quantity - availed_quantity, previous![index]!.availed_quantity),
  );
  const billed = linesWithReturns<Line>(lines, billedLines(call, before));
  return lines.map((line) => {
    const at = taken!.findIndex((item) => usedQuantity(item, [line]) > 0);
    if (at < 0) return line;
    const rest = round(left[at]! - line.quantity!, 6);
    if (rest < 0 && !billed.includes(line))
      return { ...line, discount: 0, own_discount: isCovered(whole_discount ?? {}, 'PART', line.part_id!) ? 0 : undefined };
    left[at] = rest;
    return line;
  });
}

/** A contract with what its orders have used of it. */
function contractView(existing: Contract, call: Call) {
  const { store } = call;
  const { services = [], parts = [], customer_package_id: customer_amc_package_id, purchase_date, expiry_date } = existing;
  return {
    ...existing,
    expiry_date: endOf(call, existing),
    validity_in_months: purchase_date && expiry_date ? monthsBetween(purchase_date, expiry_date, garageOf(call).time_zone) : undefined,
    awaited_order: awaitsOrder(call, existing) ? existing.awaited_order : undefined,
    ...itemsUsed(call, existing, store.all(Order, { customer_amc_package_id })),
    services_list: services.flatMap(({ id }) => store.get(Service, id!) ?? []).map(serviceView),
    parts_list: parts.flatMap(({ id }) => store.get(Part, id!) ?? []).map((item) => partView(item, call)),
  };
}

function sellContract(call: Call) {
  const input = Contract.read(call.body);
  const { amc_package_id } = input;
  if (input.vehicle_id) checkOwner(call, input.vehicle_id, input.customer_id);
  checkContractTerms(call, input, amc_package_id ? find(call, ContractPackage, amc_package_id) : undefined);
  return contractView(add(call, Contract, input), call);
}

const found = search(Contract, { customer_id: among('customer_id'), vehicle_id: among('vehicle_id') });

function currentContract(call: Call) {
  const isRunning = (existing: Contract) => endOf(call, existing) > utcNow() && !awaitsOrder(call, existing);
  const newest = found(call).find((existing) => call.query['include_inactive'] === 'true' || isRunning(existing));
  return newest && contractView(newest, call);
}

const outsourced = search(OutsourcedWork, { reg_number: isPlate('reg_number') });

/** With a group in the query, also the work that its other branches know of. */
const outsourcedWorkOf = (call: Call) => outsourced(call.query['group_id'] ? { ...call, garage_ids: call.reach } : call);

export const contracts: Requests = {
  'POST oms/amc_package': createContractPackage,
  'GET oms/amc_package': page('content', search(ContractPackage, { applicable_to: among('applicable_to') }), contractPackageView),
  'GET oms/amc_package/:id': one(ContractPackage, contractPackageView),
  'GET oms/customer_amc_package': currentContract,
  'POST oms/customer_amc_package': sellContract,
  'GET oms/customer_amc_package/:id': one(Contract, contractView),
  'GET oms/customer_amc_package/all': list(found, contractView),
  'GET oms/outsource_work': acrossGroup(list(outsourcedWorkOf)),
};
