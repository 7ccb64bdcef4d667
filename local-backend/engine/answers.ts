import { hasRole, OWNER } from './accounts';
import { add, change, checkSeen, find, idList, type Call } from './call';
import { ACCESS_DENIED, Refusal, UntranslatedRefusal } from './errors';
import { readSome, type Rows } from './search';
import type { Audited, RecordType } from './records';

/** Handles one request. If it returns nothing, the response is `{}`. */
export interface Handler {
  (call: Call): unknown;
  /** Needs no sign-in. */
  open?: boolean;
  /**
   * Which garages the request may refer to: the user's own (if missing), all of their groups, those of groups whose head office the user
   * manages, or any, if the handler checks it itself.
   */
  reach?: 'group' | 'headed' | 'any';
  /** Responds with plain text. */
  text?: boolean;
}
/** Request handlers by method and path: "GET oms/tags/all". */
export type Requests = Record<string, Handler>;

type View<T> = (record: T, call: Call) => unknown;

const none = () => [];
const asStored = (record: unknown) => record;

export const open = (handler: Handler): Handler => Object.assign((call: Call) => handler(call), handler, { open: true });
export const plainText = (handler: Handler): Handler => Object.assign((call: Call) => handler(call), handler, { text: true });
export const acrossGroup = (handler: Handler): Handler =>
  Object.assign((call: Call) => handler(call), handler, { reach: 'group' as const });
export const fromHeadOffice = (handler: Handler): Handler =>
  Object.assign((call: Call) => handler(call), handler, { reach: 'headed' as const });
export const anyGarage = (handler: Handler): Handler => Object.assign((call: Call) => handler(call), handler, { reach: 'any' as const });

export const list =
  <T>(rows: Rows<T> = none, view: View<T> = asStored): Handler =>
  (call) =>
    rows(call).map((record) => view(record, call));

// these queries return all records, not a page of them
const UNPAGED_QUERIES = ['part_ids', 'vendor_ids', 'order_id', 'ro_external_order_id', 'purchase_order_id'];

/** Responds with a page of records, in a member called `name`. */
export const page =
  <T>(name: string, rows: Rows<T> = none, view: View<T> = asStored, usualSize = 10): Handler =>
  (call) => {
    const { query } = call;
    const number = Number(query['page'] ?? query['page_number'] ?? query['pageNumber']) || 0;
    let [total, size] = [0, 0];
    const records = readSome(rows, call, (all) => {
      total = all.length;
      size = UNPAGED_QUERIES.some((key) => query[key]) ? Math.max(total, 1) : Number(query['page_size']) || usualSize;
      return all.slice(number * size, (number + 1) * size);
    });
    const total_pages = Math.ceil(total / size);
    return {
      [name]: records.map((record) => view(record, call)),
      number,
      size,
      first: number === 0,
      last: number + 1 >= total_pages,
      total_pages,
      total_elements: total,
    };
  };

export const byId =
  <T extends Audited>(recordType: RecordType<T>, view: View<T> = asStored): Handler =>
  (call) =>
    view(find(call, recordType, call.params['id']), call);

export const creates =
  <T extends Audited>(recordType: RecordType<T>, view: View<T> = asStored): Handler =>
  (call) =>
    view(add(call, recordType, recordType.read(call.body)), call);

export const createsAll =
  <T extends Audited>(recordType: RecordType<T>): Handler =>
  (call) =>
    bodyList(call).map((item) => add(call, recordType, recordType.read(item)));

/** Changes several records, each identified by its id. */
export const changesAll =
  <T extends Audited>(recordType: RecordType<T>): Handler =>
  (call) =>
    bodyList(call).map((item) => {
      const stored = find(call, recordType, item[recordType.id] as number);
      checkSeen(stored, item, call);
      return change(call, recordType, stored, recordType.read(item));
    });

export function bodyList({ body }: Call): Record<string, unknown>[] {
  if (!Array.isArray(body) || !body.every((item) => typeof item === 'object' && item))
    throw new UntranslatedRefusal('The request must contain a list of records');
  return body as Record<string, unknown>[];
}

export const changes =
  <T extends Audited>(recordType: RecordType<T>, view: View<T> = asStored): Handler =>
  (call) =>
    view(change(call, recordType, find(call, recordType, call.params['id']), recordType.read(call.body)), call);

export const deletes =
  <T extends Audited>(recordType: RecordType<T>): Handler =>
  (call) =>
    call.store.remove(Number(find(call, recordType, call.params['id'])[recordType.id]));

/** Returns the records whose ids are in this query parameter, separated by commas. */
export const byIds =
  <T extends Audited>(recordType: RecordType<T>, key: string): Rows<T> =>
  (call) =>
    idList(call.query[key]).flatMap((id) => {
      const record = call.store.get(recordType, id);
      return record && (!record.garage_id || call.reach.includes(record.garage_id)) ? [record] : [];
    });

/** An empty response, for a single record that doesn't exist yet. */
export const nothing: Handler = () => ({});

/** For features that this service doesn't support yet. */
export const unavailable: Handler = () => {
  throw new UntranslatedRefusal("This isn't available in the local service yet");
};

/** Restricts a handler to users with one of the roles. Owners always have access; without roles, everybody has. */
export const only = (roles: readonly string[], handler: Handler): Handler => {
  if (handler.open || !roles.length) return handler;
  const guarded = (call: Call) => {
    if (!hasRole(call.user, OWNER, ...roles)) throw new Refusal(ACCESS_DENIED);
    return handler(call);
  };
  return Object.assign(guarded, handler);
};
