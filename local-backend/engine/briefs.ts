/** A record with no more members than those by which its kind is searched. */
type Brief = Record<string, unknown>;
interface Searched {
  name: string;
  id: string;
  foundBy: ReadonlySet<string>;
}

/**
 * What records are found by, in memory. A garage looks through all that it ever stored many times a minute, and of most records it only
 * needs to know that they don't fit. Each kind is read when it is first searched, and follows each change from then on.
 */
export class Briefs {
  private readonly kinds = new Map<string, BriefsOfKind>();
  /** Written or removed since the present transaction began. */
  private readonly changed = new Map<number, Searched>();
  /** Kinds that were read since then: without what had been removed before. */
  private readonly readMeanwhile = new Set<string>();

  /** `read` gives all records of the kind as they are stored, the oldest first. */
  of(kind: Searched, read: () => Iterable<object>): BriefsOfKind {
    const known = this.kinds.get(kind.name);
    if (known?.width === kind.foundBy.size) return known;
    const briefs = new BriefsOfKind(kind);
    for (const record of read()) briefs.keep(record);
    this.kinds.set(kind.name, briefs);
    this.readMeanwhile.add(kind.name);
    return briefs;
  }

  keep(kind: Searched, id: number, record: object): void {
    this.changed.set(id, kind);
    this.kinds.get(kind.name)?.keep(record);
  }

  remove(id: number): void {
    for (const briefs of this.kinds.values()) if (briefs.remove(id)) this.changed.set(id, briefs.kind);
  }

  /** From here on it may turn out that no change holds. */
  begin(): void {
    this.changed.clear();
    this.readMeanwhile.clear();
  }

  /** No change since `begin` holds. `stored` gives what does. */
  undo(stored: (kind: Searched, id: number) => object | undefined): void {
    for (const name of this.readMeanwhile) this.kinds.delete(name);
    for (const [id, kind] of this.changed) {
      const record = stored(kind, id);
      if (record) this.kinds.get(kind.name)?.keep(record);
      else this.kinds.get(kind.name)?.remove(id);
    }
  }

  clear(): void {
    this.kinds.clear();
  }
}

class BriefsOfKind {
  /** The oldest first, so their ids rise. */
  readonly all: Brief[] = [];
  private readonly members: string[];

  constructor(readonly kind: Searched) {
    this.members = [kind.id, 'garage_id', ...kind.foundBy];
  }

  get width(): number {
    return this.members.length - 2;
  }

  private idAt(place: number): number {
    return Number(this.all[place]?.[this.kind.id] ?? Infinity);
  }
  /** Where the record with this id stands, or would stand. */
  private placeOf(id: number): number {
    let [from, to] = [0, this.all.length];
    // new ones come last
    if (this.idAt(to - 1) < id) return to;
    while (from < to) {
      const middle = (from + to) >> 1;
      if (this.idAt(middle) < id) from = middle + 1;
      else to = middle;
    }
    return from;
  }

  get(id: number): Brief | undefined {
    const place = this.placeOf(id);
    return this.idAt(place) === id ? this.all[place] : undefined;
  }

  keep(record: object): void {
    const values = record as Brief;
    const brief = Object.fromEntries(this.members.map((member) => [member, values[member] ?? undefined]));
    const id = Number(values[this.kind.id]);
    const place = this.placeOf(id);
    this.all.splice(place, this.idAt(place) === id ? 1 : 0, brief);
  }

  remove(id: number): boolean {
    const place = this.placeOf(id);
    return this.idAt(place) === id && this.all.splice(place, 1).length > 0;
  }
}
