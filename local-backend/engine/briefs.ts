import type { Audited, Kind } from './records';

/** A record with no more members than those by which its kind is searched. */
type Brief = Audited & Record<string, unknown>;

/**
 * What records are found by, in memory. A garage looks through all that it ever stored many times a minute, and of most records it only
 * needs to know that they don't fit. Each kind is read when it is first searched, and follows each change from then on.
 */
export class Briefs {
  private readonly kinds = new Map<string, { width: number; records: Map<number, Brief> }>();
  // what was written, and the kinds of what was removed, since the present transaction began
  private readonly written = new Map<number, Kind<Audited>>();
  private readonly thinned = new Set<string>();

  /** The briefs of a kind by their ids, the oldest first. `read` gives them as they are stored. */
  of<T extends Audited>(kind: Kind<T>, read: () => Iterable<T>): ReadonlyMap<number, T> {
    const width = kind.foundBy.size;
    let known = this.kinds.get(kind.name);
    if (known?.width !== width) {
      known = { width, records: new Map() };
      for (const record of read()) known.records.set(Number(record[kind.id]), briefOf(kind, record));
      this.kinds.set(kind.name, known);
    }
    return known.records as ReadonlyMap<number, unknown> as ReadonlyMap<number, T>;
  }

  follow<T extends Audited>(kind: Kind<T>, id: number, record: T): void {
    this.written.set(id, kind as unknown as Kind<Audited>);
    this.kinds.get(kind.name)?.records.set(id, briefOf(kind, record));
  }

  remove(id: number): void {
    for (const [name, { records }] of this.kinds) if (records.delete(id)) this.thinned.add(name);
  }

  /** From here on it may turn out that nothing of what is written holds. */
  begin(): void {
    this.written.clear();
    this.thinned.clear();
  }

  /** Nothing that was written since `begin` holds. */
  undo(stored: (kind: Kind<Audited>, id: number) => Audited | undefined): void {
    for (const [id, kind] of this.written) {
      const record = stored(kind, id);
      if (record) this.follow(kind, id, record);
      else this.kinds.get(kind.name)?.records.delete(id);
    }
    // a removed record would come back at the wrong place
    for (const name of this.thinned) this.kinds.delete(name);
  }

  clear(): void {
    this.kinds.clear();
  }
}

function briefOf<T extends Audited>({ id, foundBy }: Kind<T>, record: T): Brief {
  const brief: Record<string, unknown> = { [id]: record[id], garage_id: record.garage_id };
  for (const member of foundBy) brief[member] = record[member] ?? undefined;
  return brief;
}
