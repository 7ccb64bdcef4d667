/*
 * Answers the requests about contracts that a garage sells to customers, and decides how much of a
 * contract an order may use. Used quantities aren't stored with a contract: they are counted anew
 * from its orders and their returns, so cancelling, editing or returning needs no correction here.
 * A contract's end and whether it still waits for its sale are likewise worked out from the order
 * that sold it. The checks for orders and the answers for the app share this count, so both see
 * the same remainder.
 */
import { monthsBetween } from '#core/words/dates';
import { isCovered } from '#rules/codes/spread';
import { usedQuantity } from '#rules/contracts/discounts';
import { round } from '#rules/money/rounding';
import { taxRateOf, withoutTax } from '#rules/money/tax';
import { linesWithReturns } from '#rules/orders/returned';
import { acrossGroup, list, byId, page, type Requests } from './engine/answers';
import { add, find, garageOf, type Call } from './engine/call';
import { NamingRefusal, Refusal } from './engine/errors';
import { among, isPlate } from './engine/filters';
import { search } from './engine/search';
import { defineRecord, number, texts, type RecordOf } from './engine/records';
import { utcNow } from './engine/times';
import { sum } from './money';
import { checkContractTerms } from './price-limits';
import { Part, partView, Service, serviceView } from './records/catalogue';
import { Contract, OutsourcedWork, contractTerms } from './records/contracts';
import { billedLines, cancellationOf, Order, OrderReturn, taxCategory, type Line, type PartLine } from './records/orders';
import { checkOwner } from './records/vehicles';

/** A template for contracts that the garage sells. */
export const ContractPackage = defineRecord(
  'contract package',
  'id',
  { ...contractTerms, ...texts('name amc_package_type applicable_to'), validity_in_months: number, tax_category: taxCategory },
  { service_id: number },
  ['name'],
);
const contractPackageView = (contractPackage: RecordOf<typeof ContractPackage>, call: Call) => ({
  ...contractPackage,
  service: serviceView(find(call, Service, contractPackage.service_id)),
});

/**
 * Also creates a service of the same name, because orders list a sold contract as a service. A contract's price includes tax, a service's
 * price doesn't.
 */
export function createContractPackage(call: Call) {
  const input = ContractPackage.read(call.body);
  checkContractTerms(call, input);
  const { name: service_name, total_price = 0, tax_category } = input;
  // A total price of 1180 with 18 percent tax is stored as 1000. Four decimals keep the total
  // close to the original when the tax is added again: 1000 becomes 847.4576, not 847.46.
  const price = round(withoutTax(total_price, taxRateOf(tax_category)), 4);
  const { tax_category_id } = tax_category ?? {};
  // The service has to be stored first, because the template keeps its id. The terms are checked
  // before that, so refused ones leave no service behind.
  const { service_id } = add(call, Service, { service_name, price, tax_category_id, is_generic: true, active: true });
  return contractPackageView(add(call, ContractPackage, { ...input, service_id }), call);
}

/**
 * Also finds a cancelled sale. `endOf` needs it for the date, and `awaitsOrder` mustn't treat such
 * a contract as waiting again.
 */
const saleOf = ({ store }: Call, { customer_package_id: customer_amc_package_id }: Contract) =>
  store.all(Order, { customer_amc_package_id }).find(({ amc_invoice }) => amc_invoice);

/** Whether the contract can't be used yet, because its sale was interrupted before the order was created. */
export const awaitsOrder = (call: Call, contract: Contract): boolean => !!contract.awaited_order && !saleOf(call, contract);

/** A contract ends on its expiry date, or earlier if its sale is cancelled. */
export function endOf(call: Call, contract: Contract): string {
  const { expiry_date = '' } = contract;
  const sale = saleOf(call, contract);
  // Falls back to the expiry date if there is no sale, if it isn't cancelled, or if no
  // cancellation is found.
  const { created_at: cancelled = expiry_date } = (sale?.order_status === 'CANCELLED' && cancellationOf(call, sale)) || {};
  // Times are compared as text, which works as long as both are written in the same format with
  // the year first. A sale cancelled after the expiry date doesn't prolong the contract.
  return cancelled < expiry_date ? cancelled : expiry_date;
}

/**
 * The order of the sale carries the contract's id too, but it lists the contract itself and uses
 * none of its items.
 */
const usesContract = ({ order_status, amc_invoice }: Partial<Order>) => order_status !== 'CANCELLED' && !amc_invoice;

/** The contract's items with the quantities that these orders use. Returned quantities can be used again. */
function itemsUsed({ store }: Call, { services = [], parts = [] }: Contract, orders: readonly Partial<Order>[]) {
  const ordersWithReturns = orders.filter(usesContract).map((order) => {
    // An order that isn't stored yet has no id, and so no returns.
    const returns = order.order_id ? store.all(OrderReturn, { parent_order_id: order.order_id }) : [];
    return { order, returns };
  });
  const withUsage = <I extends { id?: number; discount?: number }>(items: readonly I[], list: 'services_break_up' | 'parts_break_up') =>
    items.map((item) => {
      const used = ordersWithReturns.map(({ order, returns }) => {
        const returned = sum(returns.map((orderReturn) => usedQuantity(item, orderReturn[list])));
        // Returns are subtracted order by order and never below 0, so that a surplus in one order
        // can't hide what another one uses.
        return Math.max(0, usedQuantity(item, order[list]) - returned);
      });
      // Removes the noise of decimal fractions: 0.1 + 0.2 counts as 0.3, not as slightly more,
      // which could look like too much.
      return { ...item, availed_quantity: round(sum(used), 6) };
    });
  return { services: withUsage(services, 'services_break_up'), parts: withUsage(parts, 'parts_break_up') };
}

/** Refuses an order that uses more of an included item than the contract has left. Another order may have used it in the meantime. */
export function checkContract(call: Call, after: Partial<Order>, before?: Order): void {
  const { customer_amc_package_id } = after;
  if (!customer_amc_package_id) return;
  const contract = find(call, Contract, customer_amc_package_id);
  // The order of the sale passes, because it doesn't use the contract, and so does a cancelled
  // order.
  if (usesContract(after) && awaitsOrder(call, contract))
    throw new Refusal("This contract isn't billed yet. Please finish its sale first.");
  // The stored version of the same order is left out, or its items would count twice. For a new
  // order there is no `before`, and all stored orders count.
  const others = call.store.all(Order, { customer_amc_package_id }).filter(({ order_id }) => order_id !== before?.order_id);
  // Puts services before parts, each in the contract's order. All three lists below are built this
  // way, so the same index means the same item.
  const itemsOf = (...orders: Partial<Order>[]) => Object.values(itemsUsed(call, contract, orders)).flat();
  const [usedByOthers, previous, latest] = [itemsOf(...others), itemsOf(...(before ? [before] : [])), itemsOf(after)];
  for (const [index, { item_name, quantity = 0, availed_quantity }] of usedByOthers.entries()) {
    const [available, requested] = [Math.max(0, round(quantity - availed_quantity, 6)), latest[index]!.availed_quantity];
    // An order that already uses more than is left may be saved unchanged or with less. If 2 are
    // included, others use 2 and this order has 1, then 1 passes and 2 is refused.
    if (requested > available && requested > previous[index]!.availed_quantity)
      throw new NamingRefusal(
        'The contract only has {{available}} of "{{item}}" left, but this order uses {{requested}}. Please edit the order.',
        { available, item: item_name ?? '', requested },
      );
  }
}

/**
 * Charges a part in full if its new quantity exceeds what the contract has left. Technicians and the parts desk, who only change quantities,
 * would otherwise be stopped by the contract. The line can be divided in the order's editor.
 */
export function chargeExceeded(call: Call, before: Order, lines: PartLine[]): PartLine[] {
  const { customer_amc_package_id, order_id, whole_discount } = before;
  if (!customer_amc_package_id || !usesContract(before)) return lines;
  const contract = find(call, Contract, customer_amc_package_id);
  const others = call.store.all(Order, { customer_amc_package_id }).filter((order) => order.order_id !== order_id);
  const [usedByOthers, previous] = [others, [before]].map((orders) => itemsUsed(call, contract, orders).parts);
  // The order may keep what it already has, even if the others have used up the rest since.
  const available = usedByOthers!.map(({ quantity = 0, availed_quantity }, index) =>
    Math.max(quantity - availed_quantity, previous![index]!.availed_quantity),
  );
  const billed = linesWithReturns<Line>(lines, billedLines(call, before));
  return lines.map((line) => {
    // Lines that take nothing from the contract, such as parts charged in full, match no item and
    // stay as they are.
    const itemIndex = usedByOthers!.findIndex((item) => usedQuantity(item, [line]) > 0);
    if (itemIndex < 0) return line;
    const remaining = round(available[itemIndex]! - line.quantity!, 6);
    // The lines in `billed` keep their discount even if they exceed the rest. `includes` compares
    // identity, so it has to find the very objects of `lines`.
    if (remaining < 0 && !billed.includes(line))
      return { ...line, discount: 0, own_discount: isCovered(whole_discount ?? {}, 'PART', line.part_id!) ? 0 : undefined };
    // The remainder carries over to later lines, so their order matters. With 3 left, a line of 2
    // stays free and leaves 1. Another line of 2 is charged and takes nothing, so a third line of
    // 1 is still free.
    available[itemIndex] = remaining;
    return line;
  });
}

/** A contract with the quantities that its orders have used. */
function contractView(contract: Contract, call: Call) {
  const { store } = call;
  // These are the stored dates, from which the months are calculated. The answer's own
  // `expiry_date` comes from `endOf` and may be earlier. Items no longer in the catalogue are
  // missing from `services_list` and `parts_list`, but stay in `services` and `parts`.
  const { services = [], parts = [], customer_package_id: customer_amc_package_id, purchase_date, expiry_date } = contract;
  return {
    ...contract,
    expiry_date: endOf(call, contract),
    validity_in_months: purchase_date && expiry_date ? monthsBetween(purchase_date, expiry_date, garageOf(call).time_zone) : undefined,
    awaited_order: awaitsOrder(call, contract) ? contract.awaited_order : undefined,
    ...itemsUsed(call, contract, store.all(Order, { customer_amc_package_id })),
    services_list: services.flatMap(({ id }) => store.get(Service, id!) ?? []).map(serviceView),
    parts_list: parts.flatMap(({ id }) => store.get(Part, id!) ?? []).map((item) => partView(item, call)),
  };
}

function sellContract(call: Call) {
  const input = Contract.read(call.body);
  const { amc_package_id } = input;
  // Without this check, a contract could be attached to a vehicle that doesn't belong to the
  // customer.
  if (input.vehicle_id) checkOwner(call, input.vehicle_id, input.customer_id);
  checkContractTerms(call, input, amc_package_id ? find(call, ContractPackage, amc_package_id) : undefined);
  return contractView(add(call, Contract, input), call);
}

const findContracts = search(Contract, { customer_id: among('customer_id'), vehicle_id: among('vehicle_id') });

function currentContract(call: Call) {
  const isRunning = (contract: Contract) => endOf(call, contract) > utcNow() && !awaitsOrder(call, contract);
  // Takes the first match, so it relies on the search returning the newest contracts first. With
  // `include_inactive`, an ended or waiting contract is accepted too.
  const newest = findContracts(call).find((contract) => call.query['include_inactive'] === 'true' || isRunning(contract));
  return newest && contractView(newest, call);
}

const findOutsourcedWork = search(OutsourcedWork, { reg_number: isPlate('reg_number') });

/** If the query contains a group, includes the work recorded by its other branches. */
const outsourcedWorkOf = (call: Call) => findOutsourcedWork(call.query['group_id'] ? { ...call, garage_ids: call.reach } : call);

export const contracts: Requests = {
  'POST oms/amc_package': createContractPackage,
  'GET oms/amc_package': page('content', search(ContractPackage, { applicable_to: among('applicable_to') }), contractPackageView),
  'GET oms/amc_package/:id': byId(ContractPackage, contractPackageView),
  'GET oms/customer_amc_package': currentContract,
  'POST oms/customer_amc_package': sellContract,
  'GET oms/customer_amc_package/:id': byId(Contract, contractView),
  'GET oms/customer_amc_package/all': list(findContracts, contractView),
  'GET oms/outsource_work': acrossGroup(list(outsourcedWorkOf)),
};
