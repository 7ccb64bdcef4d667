import { randomUUID } from 'node:crypto';
import Database from 'libsql';
import { RecordIndexes } from './record-index';
import type { Audited, RecordType } from './records';

interface Row {
  id: number;
  kind: string;
  garage_id: number | null;
  doc: string;
}
export interface StoredFile {
  key: string;
  type: string;
  bytes: Buffer;
}

/** The response to a request with an idempotency key. `creates` says whether the request created records. */
interface KeptAnswer {
  key: string;
  content: string;
  answer: string;
  creates: number;
  at: number;
}

/** Members with a database index, because records are often searched by them. */
const INDEXED_MEMBERS = ['order_id', 'user_id', 'part_id', 'item_id'];
/** The same for members that few records have. Their indexes only include these records. */
const RARE_INDEXED_MEMBERS = [
  'customer_amc_package_id',
  'customer_id',
  'expense_id',
  'obfuscated_order_id',
  'parent_order_id',
  'phone',
  'purchase_order_id',
  'reminder_id',
  'token',
  'user_car_id',
  'uuid',
  'vehicle_id',
  'waits',
];
const indexed = (member: string) => `record_${member} on record (kind, doc ->> '$.${member}')`;
const INDEXES = [
  'record_kind on record (kind, garage_id)',
  // used to delete old responses
  'answer_at on answer (at)',
  ...INDEXED_MEMBERS.map(indexed),
  ...RARE_INDEXED_MEMBERS.map((member) => `${indexed(member)} where doc ->> '$.${member}' is not null`),
];

/**
 * Stores records as JSON documents in an SQLite database. Ids are unique across all record types, so an order's id never refers to an
 * invoice.
 */
export class Store {
  private readonly db: Database.Database;
  private readonly statements = new Map<string, Database.Statement>();
  private readonly indexes = new RecordIndexes();

  private readonly location: string;
  /** The path of the database, so that other threads can open it. Undefined if the data is in memory. */
  readonly dataFile?: string;

  /** `readsOnly`: for a database that another connection writes to. `print` reports slow operations. */
  constructor(file: string, { readsOnly = false, print = (_line: string): void => undefined } = {}) {
    this.dataFile = file === ':memory:' ? undefined : file;
    // a named in-memory database can be attached by other connections
    this.location = this.dataFile ?? `file:${randomUUID()}?mode=memory&cache=shared`;
    this.db = new Database(this.location);
    if (readsOnly) {
      this.db.exec('pragma query_only = on');
      return;
    }
    this.db.exec(`
      pragma journal_mode = wal;
      create table if not exists record (id integer primary key autoincrement, kind text not null, garage_id integer, doc text not null);
      create table if not exists file (key text primary key, type text not null, bytes blob not null);
      create table if not exists answer (key text primary key, content text, answer text, creates integer, at integer);`);
    const existing = this.sql("select name from sqlite_schema where type = 'index'").all() as { name: string }[];
    const missing = INDEXES.filter((index) => !existing.some(({ name }) => index.startsWith(`${name} `)));
    // this can be slow for a large garage
    if (missing.length && !this.isEmpty()) print('Preparing the data of an earlier version …');
    for (const index of missing) this.db.exec(`create index ${index}`);
  }

  private sql(text: string): Database.Statement {
    const statement = this.statements.get(text) ?? this.db.prepare(text);
    this.statements.set(text, statement);
    return statement;
  }

  /**
   * The records with all these values, newest first. An undefined value matches nothing; otherwise it would match the records of all
   * garages.
   */
  all<T extends Audited>({ name, id }: RecordType<T>, match: Partial<T> = {}): T[] {
    if (Object.values(match).includes(undefined)) return [];
    const { garage_id, ...others } = match;
    const conditionsByMember = Object.entries(others);
    const conditions = conditionsByMember.map(([member]) => ` and doc ->> '$.${member}' = ?`).join('');
    const inGarage = garage_id ? ' and garage_id = ?' : '';
    const values = [name, ...(garage_id ? [garage_id] : []), ...conditionsByMember.map(([, value]) => toSqlValue(value))];
    const rows = this.sql(`select * from record where kind = ?${inGarage}${conditions} order by id desc`).all(...values) as Row[];
    return rows.map((row) => open<T>(id, row));
  }

  /** The index entries of a record type, oldest first. */
  indexEntries<T extends Audited>(recordType: RecordType<T>): readonly T[] {
    return this.indexes.of(recordType, () => this.readIndex(recordType)).all as unknown as readonly T[];
  }
  indexEntry<T extends Audited>(recordType: RecordType<T>, key: number): T | undefined {
    return this.indexes.of(recordType, () => this.readIndex(recordType)).get(key) as T | undefined;
  }
  private *readIndex<T extends Audited>({ name, id, foundBy }: RecordType<T>): Iterable<T> {
    const members = [...foundBy];
    // safe to insert: member names come from the code, never from a request
    const values = members.map((member) => `doc -> '$.${member}'`).join();
    const rows = this.sql(`select id, garage_id, json_array(${values}) as doc from record where kind = ? order by id`);
    for (const { doc, ...row } of rows.iterate(name) as Iterable<Row>) {
      const found = JSON.parse(doc) as unknown[];
      const entry = Object.fromEntries(members.map((member, index) => [member, found[index]]));
      yield { ...entry, [id]: row.id, garage_id: row.garage_id ?? undefined } as unknown as T;
    }
  }

  /** The oldest record with these values that has no member `missing`. Stops at it, however many records have the values. */
  oldestWithout<T extends Audited>({ name, id }: RecordType<T>, missing: keyof T & string, match: Partial<T>): T | undefined {
    const conditions = Object.keys(match).map((member) => ` and doc ->> '$.${member}' = ?`);
    // the plus keeps SQLite from searching by the missing member
    const query = `select * from record where kind = ? and +(doc ->> '$.${missing}') is null${conditions.join('')} order by id limit 1`;
    const row = this.sql(query).get(name, ...Object.values(match).map(toSqlValue)) as Row | undefined;
    return row && open<T>(id, row);
  }

  latest<T extends Audited>({ name, id }: RecordType<T>, garage_id: number): T | undefined {
    const newest = this.sql('select * from record where kind = ? and garage_id = ? order by id desc limit 1');
    const row = newest.get(name, garage_id) as Row | undefined;
    return row && open<T>(id, row);
  }

  get<T>({ name, id }: RecordType<T>, key: number): T | undefined {
    const row = this.sql('select * from record where id = ? and kind = ?').get(key, name) as Row | undefined;
    return row && open<T>(id, row);
  }

  /** The records with these ids, in the same order. */
  read<T>({ name, id }: RecordType<T>, ids: readonly number[]): T[] {
    const query = 'select * from record where kind = ? and id in (select value from json_each(?))';
    const rows = this.sql(query).all(name, JSON.stringify(ids)) as Row[];
    const records = new Map(rows.map((row) => [row.id, row]));
    return ids.flatMap((key) => {
      const row = records.get(key);
      return row ? [open<T>(id, row)] : [];
    });
  }

  /** The type and garage of a record. */
  origin(key: number): Pick<Row, 'kind' | 'garage_id'> | undefined {
    return this.sql('select kind, garage_id from record where id = ?').get(key) as Row | undefined;
  }

  /** The highest id assigned so far. Ids are never reused. */
  lastId(): number {
    return (this.sql("select seq from sqlite_sequence where name = 'record'").get() as { seq: number } | undefined)?.seq ?? 0;
  }

  add<T extends Audited>(recordType: RecordType<T>, values: Partial<T>): T {
    const { garage_id, ...doc } = values;
    const insert = this.sql('insert into record (kind, garage_id, doc) values (?, ?, ?)');
    const { lastInsertRowid } = insert.run(recordType.name, garage_id ?? null, JSON.stringify(doc));
    const added = { updated_at: values.created_at, ...values, [recordType.id]: Number(lastInsertRowid) } as unknown as T;
    this.indexes.keep(recordType, Number(lastInsertRowid), added);
    return added;
  }

  save<T extends Audited>(recordType: RecordType<T>, record: T): void {
    const { [recordType.id]: key, garage_id, ...doc } = record as Audited & Record<string, unknown>;
    this.sql('update record set garage_id = ?, doc = ? where id = ?').run(garage_id ?? null, JSON.stringify(doc), key);
    this.indexes.keep(recordType, Number(key), record);
  }

  remove(key: number): void {
    this.sql('delete from record where id = ?').run(key);
    this.indexes.remove(key);
  }

  file(key: string): StoredFile | undefined {
    const found = this.sql('select * from file where key = ?').get(key) as StoredFile | undefined;
    return found && { ...found, bytes: Buffer.from(found.bytes) };
  }

  fileKeys(prefix: string): string[] {
    const rows = this.sql('select key from file where substr(key, 1, ?) = ? order by key').all(prefix.length, prefix);
    return (rows as StoredFile[]).map(({ key }) => key);
  }

  saveFile({ key, type, bytes }: StoredFile): void {
    this.sql('insert or replace into file (key, type, bytes) values (?, ?, ?)').run(key, type, bytes);
  }

  answer(key: string): KeptAnswer | undefined {
    return this.sql('select * from answer where key = ?').get(key) as KeptAnswer | undefined;
  }

  /** Stores a response and deletes those from before `oldest`. */
  keepAnswer({ key, content, answer, creates, at }: KeptAnswer, oldest: number): void {
    this.sql('delete from answer where at < ?').run(oldest);
    this.sql('insert or replace into answer (key, content, answer, creates, at) values (?, ?, ?, ?, ?)').run(
      key,
      content,
      answer,
      creates,
      at,
    );
  }

  /** The number of changes so far, and the id of the newest record. Comparing two results shows whether a request has written anything. */
  progress(): { writes: number; newest: number } {
    const newest = "ifnull((select seq from sqlite_sequence where name = 'record'), 0)";
    return this.sql(`select total_changes() as writes, ${newest} as newest`).get() as { writes: number; newest: number };
  }

  /** Runs `work` in a transaction. If it throws, nothing is stored. */
  inTransaction<R>(work: () => R): R {
    this.indexes.begin();
    this.db.exec('begin');
    try {
      const result = work();
      this.db.exec('commit');
      return result;
    } catch (error) {
      // SQLite rolls back by itself if the disk is full
      if (this.db.inTransaction) this.db.exec('rollback');
      this.indexes.undo((recordType, id) => this.get(recordType as RecordType<object>, id));
      throw error;
    }
  }

  /** Whether the database passes SQLite's integrity check. */
  isSound(): boolean {
    return (this.sql('pragma quick_check(1)').get() as { quick_check: string }).quick_check === 'ok';
  }

  isEmpty(): boolean {
    return !this.sql('select 1 from record limit 1').get();
  }

  /** Replaces all data by that of another store, including ids. Can't run within a transaction. */
  takeOver(other: Store): void {
    const copy = ['record', 'file', 'answer'].map((table) => `delete from ${table}; insert into ${table} select * from other.${table};`);
    this.db.exec(`attach '${other.location}' as other; begin; ${copy.join(' ')} commit; detach other;`);
    this.indexes.clear();
  }

  get isOpen(): boolean {
    return this.db.open;
  }

  close(): void {
    this.db.close();
  }
}

const toSqlValue = (value: unknown) => (typeof value === 'boolean' ? Number(value) : value);

function open<T>(id: string, { id: key, garage_id, doc }: Row): T {
  const values = JSON.parse(doc) as Audited;
  // records that were never changed have no `updated_at`
  return { [id]: key, ...(garage_id !== null && { garage_id }), updated_at: values.created_at, ...values } as T;
}
