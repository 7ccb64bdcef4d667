import type { TransferStatus } from '#backend/value-types';
import { round } from '#rules/money/rounding';
import { mayBecome, statusForRequester, statusAfterReceiving, type TransferSide } from '#rules/transfers/steps';
import { acrossGroup, page, type Requests, type Handler } from './engine/answers';
import { Garage, reachOf } from './engine/accounts';
import { add, change, find, type Call } from './engine/call';
import { ACCESS_DENIED, NamingRefusal, Refusal, UntranslatedRefusal } from './engine/errors';
import { flag, defineRecord, listOf, numbers, read, text, texts, type RecordOf } from './engine/records';
import { sum } from './money';
import { beginStock } from './order-stock';
import { Part, partAt, partView } from './records/catalogue';
import { move, StockEntry, stockOf } from './stock-entries';

/**
 * A transfer of parts between two branches. The branch that asks for parts (`garage_id`) sees it as a stock-in request, the one that gives
 * them (`giver`) as a stock-out request. They share one record, so that both always see the same state.
 */
export const Transfer = defineRecord('transfer', 'transfer_id', {}, { ...numbers('giver number'), status: text, is_direct: flag });
type Transfer = RecordOf<typeof Transfer>;
/** A part of a transfer, with its id in each of the two branches. */
export const TransferLine = defineRecord(
  'transfer line',
  'transfer_line_id',
  {},
  {
    ...numbers('transfer_id asked_part given_part requested_quantity dispatched_quantity'),
    ...texts('status rack_id'),
    /** Whether the part has left the giver's shelf. */
    is_sent: flag,
  },
);
type Line = RecordOf<typeof TransferLine>;

/** Allows transfers only for branches in which the user works. The handler can still read records of the other branches. */
const inOwnBranch = (handler: Handler) =>
  acrossGroup((call) => {
    const [garage_id = 0] = call.garage_ids;
    if (!reachOf(call.store, call.user).includes(garage_id)) throw new Refusal(ACCESS_DENIED);
    return handler(call);
  });
const inGarage = (call: Call, garage_id = 0): Call => ({ ...call, garage_ids: [garage_id] });

const linesOf = ({ store }: Call, { transfer_id }: Transfer) => store.all(TransferLine, { transfer_id }).reverse();
const statusFor = (side: TransferSide, { status = '', is_direct }: Transfer) =>
  side === 'asks' && is_direct && status === 'TRANSIT' ? 'DIRECT_DELIVERY_TRANSIT' : status;
const nameOf = (call: Call, garage_id = 0) => call.store.get(Garage, garage_id)?.garage_name;

/** The same part in the list of the other branch. Refuses the transfer if it is missing there. */
function partInBranch(call: Call, garage_id: number, part: Part): Part {
  const counterpart = partAt(call, garage_id, part);
  if (!counterpart)
    throw new NamingRefusal("{{branch}} doesn't have the part {{part}} in its list", {
      branch: nameOf(call, garage_id) ?? '',
      part: part.part_name ?? '',
    });
  return counterpart;
}

const isReceived = ({ is_sent, status }: Line) => !!is_sent && status === 'DONE';

function requestView(transfer: Transfer, call: Call) {
  const parts_list = linesOf(call, transfer).map((line) => {
    const { transfer_line_id, asked_part, given_part, requested_quantity, dispatched_quantity, is_sent, rack_id } = line;
    return {
      parts_stock_in_request_map_id: transfer_line_id,
      part_id: given_part,
      part: {
        ...partView(call.store.get(Part, asked_part!)!, call),
        rack_id: stockOf(inGarage(call, transfer.garage_id), asked_part)?.rack_id,
      },
      requested_quantity,
      received_quantity: is_sent ? dispatched_quantity : null,
      is_received: isReceived(line),
      rack_id,
    };
  });
  const { transfer_id: stock_in_request_id, number: id, giver: to_garage_id, created_at, updated_at } = transfer;
  return {
    stock_in_request_id,
    id,
    to_garage_id,
    to_garage: call.store.get(Garage, to_garage_id!),
    status: statusFor('asks', transfer),
    created_at,
    updated_at,
    parts_list,
  };
}

function deliveryView(transfer: Transfer, call: Call) {
  const parts_list = linesOf(call, transfer).map(({ transfer_line_id, given_part, requested_quantity, dispatched_quantity, status }) => ({
    parts_stock_out_request_map_id: transfer_line_id,
    part_id: given_part,
    part: partView(call.store.get(Part, given_part!)!, call),
    requested_quantity,
    dispatched_quantity: dispatched_quantity ?? null,
    status,
  }));
  const { transfer_id: stock_out_request_id, number: id, garage_id, created_at, updated_at } = transfer;
  return {
    stock_out_request_id,
    id,
    to_garage: call.store.get(Garage, garage_id!),
    status: statusFor('gives', transfer),
    created_at,
    updated_at,
    parts_list,
  };
}

function statusSeenBy(call: Call, side: TransferSide, transfer: Transfer): string {
  const status = statusFor(side, transfer) as TransferStatus;
  const lines = linesOf(call, transfer).map((line) => ({ is_received: isReceived(line) }));
  return side === 'asks' ? statusForRequester(status, lines) : status;
}

const transfersOf =
  (side: TransferSide) =>
  (call: Call): Transfer[] => {
    const [garage_id] = call.garage_ids;
    const { statuses, to_garage_id } = call.query;
    return call.store
      .all(Transfer, side === 'asks' ? { garage_id } : { giver: garage_id })
      .filter((transfer) =>
        side === 'asks' ? !transfer.is_direct || linesOf(call, transfer).some(({ is_sent }) => is_sent) : transfer.status !== 'DRAFT',
      )
      .filter((transfer) => !statuses || statuses.split(',').includes(statusSeenBy(call, side, transfer)))
      .filter((transfer) => !to_garage_id || transfer.giver === Number(to_garage_id));
  };

function findTransfer(call: Call, side: TransferSide): Transfer {
  const transfer = find(call, Transfer, call.params['id']);
  if ((side === 'asks' ? transfer.garage_id : transfer.giver) !== call.garage_ids[0])
    throw new UntranslatedRefusal('There is no such transfer', 404);
  return transfer;
}

/** Refuses a step that isn't possible in the current status, for example because a colleague was faster. */
function checkStep(side: TransferSide, transfer: Transfer, next = ''): void {
  const status = statusFor(side, transfer);
  if (!mayBecome(side, status as TransferStatus, next as TransferStatus))
    throw new Refusal('This transfer has changed. Please open it again.');
}

const requestBody = {
  ...numbers('to_garage_id'),
  ...texts('status comment'),
  parts_list: listOf((item) =>
    read({ ...numbers('part_id requested_quantity received_quantity parts_stock_in_request_map_id'), rack_id: text }, item),
  ),
};
const deliveryBody = {
  ...numbers('garage_id'),
  ...texts('status comment'),
  parts_list: listOf((item) =>
    read({ ...numbers('part_id requested_quantity dispatched_quantity parts_stock_out_request_map_id'), status: text }, item),
  ),
};

function checkBranch(call: Call, garage_id = 0): number {
  if (garage_id === call.garage_ids[0] || !call.reach.includes(garage_id)) throw new Refusal('Please choose another branch');
  return garage_id;
}
const nextNumber = ({ store }: Call, garage_id: number) => (store.all(Transfer, { garage_id })[0]?.number ?? 1000) + 1;

/** Stores the requested parts. Lines that are missing in the request are removed. */
function storeRequestedParts(call: Call, transfer: Transfer, parts: ReturnType<typeof readRequest>['parts_list'] = []): void {
  const stored = linesOf(call, transfer);
  const lines = parts.map((input) => {
    const { requested_quantity = 0, parts_stock_in_request_map_id, part_id } = input;
    if (requested_quantity <= 0) throw new Refusal('Please enter quantity');
    const existing = stored.find(({ transfer_line_id }) => transfer_line_id === parts_stock_in_request_map_id);
    if (existing) return change(call, TransferLine, existing, { requested_quantity });
    const part = find(call, Part, part_id);
    const asked_part = part.garage_id === transfer.garage_id ? part : partInBranch(call, transfer.garage_id!, part);
    const given_part = part.garage_id === transfer.giver ? part : partInBranch(call, transfer.giver!, part);
    const ids = { transfer_id: transfer.transfer_id, asked_part: asked_part.part_id, given_part: given_part.part_id };
    return add(call, TransferLine, { ...ids, requested_quantity, status: 'UNCHECKED' });
  });
  const ids = new Set(lines.map(({ transfer_line_id }) => transfer_line_id));
  for (const { transfer_line_id } of stored) if (!ids.has(transfer_line_id)) call.store.remove(transfer_line_id);
}
const readRequest = (call: Call) => read(requestBody, call.body);

function createRequest(call: Call) {
  const { to_garage_id, status, parts_list } = readRequest(call);
  checkStep('asks', { status: 'DRAFT' } as Transfer, status);
  const giver = checkBranch(call, to_garage_id);
  const transfer = add(call, Transfer, { giver, status, number: nextNumber(call, call.garage_ids[0]!) });
  storeRequestedParts(call, transfer, parts_list);
  return requestView(transfer, call);
}

const isOnItsWay = ({ is_sent, status }: Line) => !!is_sent && status !== 'DONE';

/**
 * Adds the parts that the receiver has confirmed to its stock. Parts that were sent after the receiver opened the page remain in transit.
 */
function receive(call: Call, transfer: Transfer, parts: ReturnType<typeof readRequest>['parts_list'] = []): void {
  const arrived = parts.filter(({ received_quantity = 0 }) => received_quantity > 0);
  const racks = new Map(arrived.map((line) => [line.parts_stock_in_request_map_id, line.rack_id]));
  const lines = linesOf(call, transfer).filter((line) => isOnItsWay(line) && racks.has(line.transfer_line_id));
  if (!lines.length) throw new Refusal('These parts were already received. Please open the transfer again.');
  const part_ids = lines.map(({ asked_part }) => asked_part);
  beginStock(call, part_ids, transfer.created_at!);
  for (const line of lines) {
    const { asked_part: part_id = 0, dispatched_quantity = 0, transfer_line_id } = line;
    const rack_id = racks.get(transfer_line_id);
    if (rack_id) change(call, StockEntry, stockOf(call, part_id)!, { rack_id });
    move(call, part_id, dispatched_quantity, movedBy(call, transfer.giver));
    change(call, TransferLine, line, { status: 'DONE', rack_id });
  }
}
const movedBy = (call: Call, other: number | undefined) => ({
  modified_by_type: 'INTERBRANCH_STOCK_TRANSFER',
  branch_name: nameOf(call, other),
});

function updateRequest(call: Call) {
  const transfer = findTransfer(call, 'asks');
  const { to_garage_id = transfer.giver, status = '', parts_list = [] } = readRequest(call);
  checkStep('asks', transfer, status);
  if (transfer.status === 'DRAFT') {
    const changed = change(call, Transfer, transfer, { giver: checkBranch(call, to_garage_id), status });
    // the stored lines refer to parts of the previous branch
    if (changed.giver !== transfer.giver) storeRequestedParts(call, transfer, []);
    storeRequestedParts(call, changed, parts_list);
    return requestView(changed, call);
  }
  receive(call, transfer, parts_list);
  const lines = linesOf(call, transfer);
  if (lines.some(isOnItsWay)) return requestView(transfer, call);
  const isComplete = lines.every((line) => line.status === 'DONE');
  return requestView(
    change(call, Transfer, transfer, { status: statusAfterReceiving(statusFor('asks', transfer) as TransferStatus, isComplete) }),
    call,
  );
}

function deleteRequest(call: Call): void {
  const transfer = findTransfer(call, 'asks');
  if (transfer.status !== 'DRAFT') throw new Refusal('Only a draft can be deleted');
  for (const { transfer_line_id } of linesOf(call, transfer)) call.store.remove(transfer_line_id);
  call.store.remove(transfer.transfer_id);
}

/** Creates a delivery that the other branch didn't request. */
function createDelivery(call: Call) {
  const { garage_id, status, parts_list = [] } = read(deliveryBody, call.body);
  if (status !== 'RESERVED') throw new UntranslatedRefusal('A delivery begins with its parts reserved');
  const receiver = checkBranch(call, garage_id);
  const [giver] = call.garage_ids;
  const transfer = add(call, Transfer, { garage_id: receiver, giver, status, is_direct: true, number: nextNumber(call, receiver) });
  for (const { part_id, requested_quantity, dispatched_quantity = 0 } of parts_list) {
    if (dispatched_quantity <= 0) throw new Refusal('Please enter quantity');
    const input = find(call, Part, part_id);
    const asked_part = partInBranch(call, receiver, input).part_id;
    const ids = { transfer_id: transfer.transfer_id, given_part: input.part_id, asked_part };
    add(call, TransferLine, { ...ids, requested_quantity, dispatched_quantity, status: 'CHECKED' });
  }
  return deliveryView(transfer, call);
}

const alreadySent = () => new Refusal('These parts are already on their way');

/** Removes the checked parts from the giver's stock, except those that were sent earlier. */
function send(call: Call, transfer: Transfer): void {
  const lines = linesOf(call, transfer);
  const leaving = lines.filter(({ status, is_sent }) => status === 'CHECKED' && !is_sent);
  if (!leaving.length) throw lines.some(isOnItsWay) ? alreadySent() : new Refusal('Please tick at least one part');
  for (const { given_part: part_id = 0, dispatched_quantity = 0 } of leaving) {
    const needed = sum(leaving.filter((line) => line.given_part === part_id).map((line) => line.dispatched_quantity));
    if (round(needed - (stockOf(call, part_id)?.running_stock ?? 0), 3) > 0)
      throw new NamingRefusal('There are fewer than {{needed}} of {{part}} in stock', {
        part: find(call, Part, part_id).part_name ?? '',
        needed,
      });
    if (dispatched_quantity <= 0) throw new Refusal('Please enter quantity');
  }
  for (const line of leaving) {
    move(call, line.given_part!, -line.dispatched_quantity!, movedBy(call, transfer.garage_id));
    change(call, TransferLine, line, { is_sent: true });
  }
}

function updateDelivery(call: Call) {
  const transfer = findTransfer(call, 'gives');
  const { status = '', parts_list = [] } = read(deliveryBody, call.body);
  if (transfer.status === 'TRANSIT' && status.endsWith('TRANSIT')) throw alreadySent();
  checkStep('gives', transfer, status);
  if (status === 'CANCELLED') return deliveryView(change(call, Transfer, transfer, { status }), call);
  const lines = new Map<number | undefined, Line>(linesOf(call, transfer).map((line) => [line.transfer_line_id, line]));
  for (const { parts_stock_out_request_map_id, dispatched_quantity, status: next } of parts_list) {
    const line = lines.get(parts_stock_out_request_map_id);
    if (!line) throw new Refusal('This part is no longer requested');
    if (!line.is_sent) change(call, TransferLine, line, { dispatched_quantity, status: next === 'CHECKED' ? 'CHECKED' : 'UNCHECKED' });
  }
  if (status.endsWith('TRANSIT')) send(call, transfer);
  const isComplete = linesOf(call, transfer).every((line) => line.status !== 'UNCHECKED');
  const completeStatus = status.replace('PARTIAL_', '');
  return deliveryView(change(call, Transfer, transfer, { status: isComplete ? completeStatus : `PARTIAL_${completeStatus}` }), call);
}

export const REQUESTS = 'oms/garage/:g/inter_branch_transfer/stock_in_request';
export const DELIVERIES = 'oms/garage/:g/inter_branch_transfer/stock_out_request';

export const transfers: Requests = {
  [`GET ${REQUESTS}`]: inOwnBranch(page('stock_in_request_list', transfersOf('asks'), requestView)),
  [`POST ${REQUESTS}`]: inOwnBranch(createRequest),
  [`PUT ${REQUESTS}/:id`]: inOwnBranch(updateRequest),
  [`DELETE ${REQUESTS}/:id`]: inOwnBranch(deleteRequest),
  [`GET ${DELIVERIES}`]: inOwnBranch(page('stock_out_request_list', transfersOf('gives'), deliveryView)),
  [`POST ${DELIVERIES}`]: inOwnBranch(createDelivery),
  [`PUT ${DELIVERIES}/:id`]: inOwnBranch(updateDelivery),
};
