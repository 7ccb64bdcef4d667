import { plain } from '../engine/records';
import { isShortened, RowError } from './columns';

/**
 * Finds the master that a row means: the one with its number, or with its name and a number that a spreadsheet shortened to this one. By
 * name alone only where one side has no number and nothing else has the name.
 */
export class SameMaster<T extends object> {
  private readonly named = new Map<string, Set<T>>();
  private readonly numbered = new Map<string, Set<T>>();

  constructor(
    masters: readonly T[],
    private readonly number: keyof T & string,
    private readonly name: keyof T & string,
    private readonly columns: Record<string, { label: string }>,
  ) {
    masters.forEach((master) => this.put(master));
  }

  /** Files a new master, or a changed one in the place of the former: rows further down may mean it. */
  put(one: T, previous?: T): void {
    if (previous) {
      this.named.get(plain(previous[this.name]))?.delete(previous);
      this.numbered.get(plain(previous[this.number]))?.delete(previous);
    }
    add(this.named, plain(one[this.name]), one);
    add(this.numbered, plain(one[this.number]), one);
  }

  find(number: string | undefined, name: string | undefined): T | undefined {
    const named = [...(this.named.get(plain(name)) ?? [])];
    if (number) {
      const numbered = [...(this.numbered.get(plain(number)) ?? [])];
      const { label } = this.columns[this.number]!;
      const both = numbered.filter((item) => named.includes(item));
      const longer = named.filter((item) => isShortened(plain(number), plain(item[this.number])));
      // the row would be written over the master that really has the number
      if (numbered.length && !both.length && longer.length) throw new RowError(label, 'SHORTENED');
      if (numbered.length) return only(numbered.length > 1 ? both : numbered, label);
      if (longer.length) return only(longer, label);
      return named.length === 1 && !named[0]![this.number] ? named[0] : undefined;
    }
    if (!name) throw new RowError(this.columns[this.name]!.label, 'MISSING', this.columns[this.number]!.label);
    return named.length ? only(named, this.columns[this.name]!.label) : undefined;
  }

  /**
   * Refuses a row whose master isn't known, unless it makes a new one: that needs a name. With the number and the name that it was exported
   * with, it means a master that somebody has renamed or set out of use since.
   */
  checkNew(row: Partial<Record<string, string | number>>, typed: typeof row): void {
    const isNew = row[this.name] && (typed[this.name] ?? typed[this.number]);
    if (!isNew) throw this.unknown(row[this.number]);
  }

  /** The fault of a row whose master isn't known. It stands at the number where the row has one, else at the name. */
  unknown(number: string | number | undefined): RowError {
    return new RowError(this.columns[number ? this.number : this.name]!.label, 'UNKNOWN');
  }
}

function add<T>(index: Map<string, Set<T>>, key: string, one: T): void {
  if (key) index.set(key, (index.get(key) ?? new Set()).add(one));
}

function only<T>(found: T[], label: string): T {
  if (found.length !== 1) throw new RowError(label, 'SEVERAL');
  return found[0]!;
}
