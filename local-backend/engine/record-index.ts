/** A record with only those members that searches use. */
type IndexEntry = Record<string, unknown>;
/** The parts of a record type that the index needs. */
interface IndexedType {
  name: string;
  id: string;
  foundBy: ReadonlySet<string>;
}

/**
 * An index in memory of the members by which records are searched. Searching happens many times a minute and most records don't match, so
 * they needn't be read from the database. Each record type is loaded on its first search and kept up to date afterwards.
 */
export class RecordIndexes {
  private readonly indexes = new Map<string, RecordIndex>();
  /** Records changed in the current transaction. */
  private readonly changed = new Map<number, IndexedType>();
  /** Record types loaded in the current transaction. Records removed earlier in it are missing from them. */
  private readonly loadedInTransaction = new Set<string>();

  /** The index of a record type. `read` returns all stored records, oldest first, and is called on the first search. */
  of(recordType: IndexedType, read: () => Iterable<object>): RecordIndex {
    const existing = this.indexes.get(recordType.name);
    if (existing?.memberCount === recordType.foundBy.size) return existing;
    const index = new RecordIndex(recordType);
    for (const record of read()) index.keep(record);
    this.indexes.set(recordType.name, index);
    this.loadedInTransaction.add(recordType.name);
    return index;
  }

  keep(recordType: IndexedType, id: number, record: object): void {
    this.changed.set(id, recordType);
    this.indexes.get(recordType.name)?.keep(record);
  }

  remove(id: number): void {
    for (const index of this.indexes.values()) if (index.remove(id)) this.changed.set(id, index.recordType);
  }

  /** Starts a transaction. */
  begin(): void {
    this.changed.clear();
    this.loadedInTransaction.clear();
  }

  /** Restores the index after a transaction was rolled back. `stored` returns a record as it is in the database. */
  undo(stored: (recordType: IndexedType, id: number) => object | undefined): void {
    for (const name of this.loadedInTransaction) this.indexes.delete(name);
    for (const [id, recordType] of this.changed) {
      const record = stored(recordType, id);
      if (record) this.indexes.get(recordType.name)?.keep(record);
      else this.indexes.get(recordType.name)?.remove(id);
    }
  }

  clear(): void {
    this.indexes.clear();
  }
}

class RecordIndex {
  /** Oldest first, so sorted by id. */
  readonly all: IndexEntry[] = [];
  private readonly members: string[];

  constructor(readonly recordType: IndexedType) {
    this.members = [recordType.id, 'garage_id', ...recordType.foundBy];
  }

  /** Without the id and the garage. If the record type has more by now, its index is loaded again. */
  get memberCount(): number {
    return this.members.length - 2;
  }

  private idAt(position: number): number {
    return Number(this.all[position]?.[this.recordType.id] ?? Infinity);
  }
  /** The position of the record with this id, or where it would be inserted. */
  private positionOf(id: number): number {
    let [from, to] = [0, this.all.length];
    // new records are added at the end
    if (this.idAt(to - 1) < id) return to;
    while (from < to) {
      const middle = (from + to) >> 1;
      if (this.idAt(middle) < id) from = middle + 1;
      else to = middle;
    }
    return from;
  }

  get(id: number): IndexEntry | undefined {
    const position = this.positionOf(id);
    return this.idAt(position) === id ? this.all[position] : undefined;
  }

  keep(record: object): void {
    const values = record as IndexEntry;
    const indexEntry = Object.fromEntries(this.members.map((member) => [member, values[member] ?? undefined]));
    const id = Number(values[this.recordType.id]);
    const position = this.positionOf(id);
    this.all.splice(position, this.idAt(position) === id ? 1 : 0, indexEntry);
  }

  remove(id: number): boolean {
    const position = this.positionOf(id);
    return this.idAt(position) === id && this.all.splice(position, 1).length > 0;
  }
}
