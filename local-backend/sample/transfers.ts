/*
 * Plays transfers of parts between two branches by calling the route handlers directly. The small
 * branch requests parts, the head branch reserves and sends them, and the small branch confirms
 * what arrived. Each transfer goes through these steps in turn and stops at its planned status, as
 * a later step needs the id and the lines from earlier ones. At the end the head branch sends one
 * delivery without a request.
 */
import type { Call } from '../engine/call';
import { at } from '../engine/times';
import { Part } from '../records/catalogue';
import { stockOf } from '../stock-entries';
import { DELIVERIES, REQUESTS, transfers } from '../transfers';
import type { Branch } from './garages';
import { workingHours } from './hours';

interface TransferResponse {
  stock_in_request_id?: number;
  stock_out_request_id?: number;
  parts_list: object[];
}

/** Adds transfers of parts between the branches, one in each status. */
export function addTransfers(inBranch: (branch: Branch) => Call): void {
  const head = inBranch('indiranagar');
  const small = inBranch('koramangala');
  const stocked = head.store
    .all(Part, { garage_id: head.garage_ids[0] })
    .filter(({ part_id, part_number, is_generic }) => {
      // The two branches have their own part records, so a part is matched by its number.
      const there = small.store.all(Part, { garage_id: small.garage_ids[0], part_number }).length;
      return is_generic !== false && there && (stockOf(head, part_id)?.running_stock ?? 0) > 6;
    })
    .map(({ part_id }) => part_id);
  const hours = workingHours(head);
  const bothGarages = [head, small].flatMap(({ garage_ids }) => garage_ids);
  // Both garages are put in reach because a transfer concerns the two of them, whichever branch
  // makes the call.
  const send = (call: Call, key: string, body: object, id?: number) =>
    transfers[key]!({ ...call, reach: bothGarages, params: { id: String(id) }, body }) as TransferResponse;
  // Two neighbouring parts with the quantities 2 and 3. The starts run from 0 to 9, so eleven
  // stocked parts are needed for every transfer to have both lines.
  const lines = (from: number) => stocked.slice(from, from + 2).map((part_id, index) => ({ part_id, requested_quantity: index + 2 }));
  const to_garage_id = head.garage_ids[0];

  const states = [
    'DRAFT',
    'REQUESTED',
    'CANCELLED',
    'RESERVED',
    'PARTIAL_RESERVED',
    'TRANSIT',
    'PARTIAL_TRANSIT',
    'PARTIAL_RECEIVED',
    'RECEIVED',
  ];
  // The nine transfers begin 0.9 days apart, from 8.1 days ago for the draft to 0.9 days ago for
  // the last.
  states.forEach((finalStatus, index) =>
    at(hours.ago(0.9 * (states.length - index)), () => {
      const status = finalStatus === 'DRAFT' ? finalStatus : 'REQUESTED';
      const requested = send(small, `POST ${REQUESTS}`, { to_garage_id, status, parts_list: lines(index) });
      const id = requested.stock_in_request_id!;
      if (finalStatus === status) return;
      // Reads the lines as the head branch sees them at each step. For a partial transfer only the
      // first line is CHECKED.
      const delivery = (isAll: boolean) =>
        (
          transfers[`GET ${DELIVERIES}`]!({ ...head, reach: bothGarages, query: {} }) as { stock_out_request_list: TransferResponse[] }
        ).stock_out_request_list
          .find(({ stock_out_request_id }) => stock_out_request_id === id)!
          .parts_list.map((line, index) => ({
            ...line,
            dispatched_quantity: index + 2,
            status: isAll || !index ? 'CHECKED' : 'UNCHECKED',
          }));
      const step = (next: string) =>
        send(head, `PUT ${DELIVERIES}/:id`, { status: next, parts_list: delivery(!finalStatus.startsWith('PARTIAL')) }, id);
      if (finalStatus === 'CANCELLED') return void step('CANCELLED');
      step('RESERVED');
      // Matches RESERVED and PARTIAL_RESERVED alike, and the test for RECEIVED below works the
      // same way.
      if (finalStatus.endsWith('RESERVED')) return;
      step('TRANSIT');
      const arrived = requested.parts_list.map((line, index) => ({ ...line, received_quantity: index + 2 }));
      if (finalStatus.endsWith('RECEIVED')) send(small, `PUT ${REQUESTS}/:id`, { status: finalStatus, parts_list: arrived }, id);
    }),
  );

  // a delivery that the other branch hasn't requested
  const unrequested = { garage_id: small.garage_ids[0], status: 'RESERVED' };
  const parts_list = lines(9).map((line) => ({ ...line, dispatched_quantity: line.requested_quantity }));
  const delivery = send(head, `POST ${DELIVERIES}`, { ...unrequested, parts_list });
  send(head, `PUT ${DELIVERIES}/:id`, { status: 'TRANSIT', parts_list: delivery.parts_list }, delivery.stock_out_request_id);
}
