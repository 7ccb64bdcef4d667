/** A record with only those members that searches use. */
type IndexEntry = Record<string, unknown>;
interface Searched {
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
  private readonly changed = new Map<number, Searched>();
  /** Record types loaded in the current transaction. Records removed earlier in it are missing from them. */
  private readonly loadedInTransaction = new Set<string>();

  /** The index of a record type. `read` returns all stored records, oldest first, and is called on the first search. */
  of(kind: Searched, read: () => Iterable<object>): RecordIndex {
    const existing = this.indexes.get(kind.name);
    if (existing?.width === kind.foundBy.size) return existing;
    const indexEntries = new RecordIndex(kind);
    for (const record of read()) indexEntries.keep(record);
    this.indexes.set(kind.name, indexEntries);
    this.loadedInTransaction.add(kind.name);
    return indexEntries;
  }

  keep(kind: Searched, id: number, record: object): void {
    this.changed.set(id, kind);
    this.indexes.get(kind.name)?.keep(record);
  }

  remove(id: number): void {
    for (const indexEntries of this.indexes.values()) if (indexEntries.remove(id)) this.changed.set(id, indexEntries.kind);
  }

  /** Starts a transaction. */
  begin(): void {
    this.changed.clear();
    this.loadedInTransaction.clear();
  }

  /** Restores the index after a transaction was rolled back. `stored` returns a record as it is in the database. */
  undo(stored: (kind: Searched, id: number) => object | undefined): void {
    for (const name of this.loadedInTransaction) this.indexes.delete(name);
    for (const [id, kind] of this.changed) {
      const record = stored(kind, id);
      if (record) this.indexes.get(kind.name)?.keep(record);
      else this.indexes.get(kind.name)?.remove(id);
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

  constructor(readonly kind: Searched) {
    this.members = [kind.id, 'garage_id', ...kind.foundBy];
  }

  get width(): number {
    return this.members.length - 2;
  }

  private idAt(position: number): number {
    return Number(this.all[position]?.[this.kind.id] ?? Infinity);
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
    const id = Number(values[this.kind.id]);
    const position = this.positionOf(id);
    this.all.splice(position, this.idAt(position) === id ? 1 : 0, indexEntry);
  }

  remove(id: number): boolean {
    const position = this.positionOf(id);
    return this.idAt(position) === id && this.all.splice(position, 1).length > 0;
  }
}
