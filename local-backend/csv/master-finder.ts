import { plain } from '../engine/records';
import { isShortened, RowError } from './columns';

/**
 * Finds the master, which is the part or service in the catalogue, that a row refers to: the one with its number, or the one with its name
 * whose number a spreadsheet has shortened. The name alone is enough only if one of the two has no number and the name is unique.
 */
export class MasterFinder<T extends object> {
  private readonly byName = new Map<string, Set<T>>();
  private readonly byNumber = new Map<string, Set<T>>();

  constructor(
    masters: readonly T[],
    private readonly number: keyof T & string,
    private readonly name: keyof T & string,
    private readonly columns: Record<string, { label: string }>,
  ) {
    masters.forEach((master) => this.put(master));
  }

  /** Adds a stored master, or replaces its `previous` version, because later rows may refer to it. */
  put(master: T, previous?: T): void {
    if (previous) {
      this.byName.get(plain(previous[this.name]))?.delete(previous);
      this.byNumber.get(plain(previous[this.number]))?.delete(previous);
    }
    add(this.byName, plain(master[this.name]), master);
    add(this.byNumber, plain(master[this.number]), master);
  }

  find(number: string | undefined, name: string | undefined): T | undefined {
    const sameName = [...(this.byName.get(plain(name)) ?? [])];
    if (number) {
      const sameNumber = [...(this.byNumber.get(plain(number)) ?? [])];
      const { label } = this.columns[this.number]!;
      const sameBoth = sameNumber.filter((item) => sameName.includes(item));
      const shortened = sameName.filter((item) => isShortened(plain(number), plain(item[this.number])));
      // the row would overwrite the master that really has this number
      if (sameNumber.length && !sameBoth.length && shortened.length) throw new RowError(label, 'SHORTENED');
      if (sameNumber.length) return expectOne(sameNumber.length > 1 ? sameBoth : sameNumber, label);
      if (shortened.length) return expectOne(shortened, label);
      return sameName.length === 1 && !sameName[0]![this.number] ? sameName[0] : undefined;
    }
    if (!name) throw new RowError(this.columns[this.name]!.label, 'MISSING', this.columns[this.number]!.label);
    return sameName.length ? expectOne(sameName, this.columns[this.name]!.label) : undefined;
  }

  /**
   * Refuses a row whose master doesn't exist, unless it describes a new one, which needs a name. If name and number are unchanged since the
   * export, the row refers to a master that was renamed or deactivated since.
   */
  checkNew(row: Partial<Record<string, string | number>>, typed: typeof row): void {
    const isNew = row[this.name] && (typed[this.name] ?? typed[this.number]);
    if (!isNew) throw this.unknown(row[this.number]);
  }

  /** The error of a row whose master doesn't exist. It is shown at the number if the row has one, otherwise at the name. */
  unknown(number: string | number | undefined): RowError {
    return new RowError(this.columns[number ? this.number : this.name]!.label, 'UNKNOWN');
  }
}

function add<T>(index: Map<string, Set<T>>, key: string, master: T): void {
  if (key) index.set(key, (index.get(key) ?? new Set()).add(master));
}

function expectOne<T>(found: T[], label: string): T {
  if (found.length !== 1) throw new RowError(label, 'SEVERAL');
  return found[0]!;
}
