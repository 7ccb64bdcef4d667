import { setImmediate as letOthersRun, setTimeout as wait } from 'node:timers/promises';
import type { CsvError, RepricedPart } from '#backend/catalogue-csv';
import { add, callBy, type Call } from '../engine/call';
import { DataError, errorOf } from '../engine/data-file';
import { ACCESS_DENIED, Refusal, UntranslatedRefusal } from '../engine/errors';
import { defineRecord, number, numbers, text, texts, type RecordOf } from '../engine/records';
import type { Store } from '../engine/store';
import { kinds, readUpload, type UploadDetails, type RowHandler } from './kinds';
import type { Row, Table } from './read-table';
import { may } from './rights';

/** An uploaded file, and how many of its rows are processed. */
export const Upload = defineRecord(
  'csv upload',
  'id',
  {},
  {
    ...texts('file_name csv_type status screen'),
    ...numbers('customer_id vendor_id rows_done rows_refused fault_count repriced_count'),
    faults: (value: unknown) => value as CsvError[],
    repriced: (value: unknown) => value as RepricedPart[],
  },
);
type Upload = RecordOf<typeof Upload>;
/** The file in Base64, until it is processed. It is stored apart from its upload, because every list reads the uploads. */
const Content = defineRecord('csv content', 'content_id', {}, { upload_id: number, file: text });

/** Stores a file and processes its rows in the background. Refuses a file that can't be read with the reason. */
export function acceptUpload(call: Call, file: string, details: UploadDetails & { file_name?: string }): Upload {
  const kind = kinds[details.csv_type ?? ''];
  if (!kind) throw new UntranslatedRefusal("Files of this type can't be uploaded");
  if (!may(call, kind.request)) throw new Refusal(ACCESS_DENIED);
  // throws if the customer or vendor of the prices doesn't exist
  const table = readUpload(file, kind);
  kind.createHandler(call, details, table);
  const { screen } = call;
  const stored = add(call, Upload, { ...details, screen, status: 'PENDING', rows_done: 0, rows_refused: 0, fault_count: 0, faults: [] });
  add(call, Content, { upload_id: stored.id, file });
  void processRows(call.store, stored.id, table);
  return stored;
}

/** Continues with the files that were uploaded before the service stopped. */
export function resumeUploads(store: Store): void {
  for (const { id } of store.all(Upload, { status: 'PENDING' })) void processRows(store, id);
}

/** The processing starts later than the request that uploads the file, because that request must be stored first. */
const START_DELAY_MS = 2000;
const DISK_FULL_PAUSE_MS = 60_000;
/** The number of rows that are stored at once. The service handles other requests in between. */
const ROWS_AT_ONCE = 100;
/** The maximum number of errors, and of changed prices, that are listed. */
const MAX_LISTED = 100;

async function processRows(store: Store, id: number, table?: Table): Promise<void> {
  await wait(START_DELAY_MS, undefined, { ref: false });
  let handleRow: RowHandler = () => ({ errors: [] });
  let writes = -1;
  for (; store.isOpen; await letOthersRun()) {
    const details = store.get(Upload, id);
    if (details?.status !== 'PENDING') return;
    try {
      const kind = kinds[details.csv_type!]!;
      table ??= readUpload(store.all(Content, { upload_id: id })[0]!.file!, kind);
      // what was looked up for the last rows stays valid until something else is stored
      if (store.progress().writes !== writes)
        handleRow = kind.createHandler({ ...callBy(store, details), screen: details.screen }, details, table);
      const { rows } = table;
      store.inTransaction(() => processNextRows(store, details, rows, handleRow));
      ({ writes } = store.progress());
    } catch (error) {
      const cause = errorOf(error);
      console.error(cause);
      // there may be space on the disk later
      if (cause instanceof DataError) await wait(DISK_FULL_PAUSE_MS, undefined, { ref: false });
      // for example, the customer with these prices was deleted in the meantime
      else finish(store, { ...details, status: 'FAILED' });
    }
  }
}

function processNextRows(store: Store, details: Upload, all: Row[], handleRow: RowHandler): void {
  const { rows_done = 0, rows_refused = 0, fault_count = 0, faults = [], repriced_count = 0, repriced = [] } = details;
  const rows = all.slice(rows_done, rows_done + ROWS_AT_ONCE).map((row) => ({ row: row.number, ...handleRow(row) }));
  const found = rows.flatMap(({ row, errors }) => errors.map(({ column, reason }) => ({ row, column, reason })));
  const repricedParts = rows.flatMap(({ row, repriced: part }) => (part ? { row, ...part } : []));
  const progress = {
    ...details,
    rows_done: rows_done + rows.length,
    rows_refused: rows_refused + rows.filter(({ errors }) => errors.length).length,
    fault_count: fault_count + found.length,
    faults: [...faults, ...found].slice(0, MAX_LISTED),
    repriced_count: repriced_count + repricedParts.length,
    repriced: [...repriced, ...repricedParts].slice(0, MAX_LISTED),
  };
  if (progress.rows_done < all.length) store.save(Upload, progress);
  else finish(store, { ...progress, status: progress.rows_refused < all.length ? 'COMPLETED' : 'FAILED' });
}

function finish(store: Store, details: Upload): void {
  store.save(Upload, details);
  for (const { content_id } of store.all(Content, { upload_id: details.id })) store.remove(content_id);
}
