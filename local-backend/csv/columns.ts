import type { CsvErrorReason, RepricedPart } from '#backend/catalogue-csv';
import { csv, type Cell } from '#rules/files/csv';
import { readNumber } from '#rules/money/read-number';
import { plainName, type Row, type Table } from './read-table';

/** Why a row of a file isn't stored. */
export class RowError extends Error {
  constructor(
    readonly column: string,
    readonly reason: CsvErrorReason,
    /** A second column that would do as well. It is named where the file lacks the first one. */
    readonly other?: string,
  ) {
    super(reason);
  }
}

/** A column by the member that it fills. */
interface Column<T> {
  label: string;
  read: (cell: string, hasSemicolons: boolean) => T;
}
export type Columns = Record<string, Column<string | number>>;
/** What a row says; empty cells say nothing. */
export type Values<C extends Columns> = { [K in keyof C]?: ReturnType<C[K]['read']> };

const MAX_TEXT_LENGTH = 255;

/** Kept as it stands, with the blanks and lines that somebody gave it. */
export const text = (label: string): Column<string> => ({ label, read: (cell) => cell });

export const word = (label: string): Column<string> => ({
  label,
  read: (cell) => {
    if (cell.trim().length > MAX_TEXT_LENGTH) throw new RowError(label, 'TOO_LONG');
    return cell.trim();
  },
});

/** Numbers that are names: spreadsheets write long ones as 8.90123E+12, and the rest is lost. */
export const code = (label: string): Column<string> => ({
  label,
  read: (cell) => {
    if (/^\d([.,]\d+)?E\+\d+$/i.test(cell.trim())) throw new RowError(label, 'SHORTENED');
    return word(label).read(cell, false);
  },
});

/** Whether a cell holds what a spreadsheet makes of a text that it takes for an amount: 00123 becomes 123, and 1.50 becomes 1.5 or 1,5. */
export function isShortened(cell: string, text: string): boolean {
  const amount = String(Number(text));
  return /^\d+(\.\d+)?$/.test(text) && [amount, amount.replace('.', ',')].includes(cell);
}

export const number = (label: string): Column<number> => ({
  label,
  read: (cell, hasSemicolons) => {
    // where semicolons part the cells, commas stand before decimals
    const value = readNumber(cell, { hasCommas: hasSemicolons });
    if (typeof value === 'string') throw new RowError(label, value);
    return value ?? 0;
  },
});

export const amount = (label: string): Column<number> => ({
  label,
  read: (cell, hasSemicolons) => {
    const value = number(label).read(cell, hasSemicolons);
    if (value < 0) throw new RowError(label, 'TOO_LOW');
    return value;
  },
});

/** Ends the name of a column that repeats another one as it was exported. It tells what was typed from what only comes back. */
const EXPORTED = ' when exported';

/** What the column of this name fills, if there is one. */
export function memberOf(columns: Columns, name: string): string | undefined {
  const isNamed = (existing: string) => plainName(existing) === plainName(name);
  const members = Object.keys(columns);
  const exported = members.find((member) => isNamed(columns[member]!.label + EXPORTED));
  return members.find((member) => isNamed(member) || isNamed(columns[member]!.label)) ?? (exported && exported + EXPORTED);
}

/** What became of a row. */
export interface Taken {
  /** What keeps it out. */
  faults: RowError[];
  repriced?: Omit<RepricedPart, 'row'>;
}

/** Stores a row. `typed` lacks what is as it was exported: somebody may have changed that since. */
export type StoresRow<C extends Columns> = (row: Values<C>, typed: Values<C>) => Taken['repriced'] | void;

/** Reads a row by the columns and stores it. */
export function rowTaker<C extends Columns>(columns: C, table: Table, store: StoresRow<C>) {
  const members = table.columns.map((name) => memberOf(columns, name));
  const exportedAt = members.map((member) => members.indexOf(member + EXPORTED));
  const read = (member: string, cell: string) => columns[member]!.read(cell, table.hasSemicolons);
  /** Spreadsheets may write one of the two otherwise: 575 and 575.00. */
  const isSame = (member: string, value: string | number, exported = '') => {
    try {
      return !!exported.trim() && read(member, exported) === value;
    } catch {
      return false;
    }
  };
  return ({ cells }: Row): Taken => {
    // a separator within a text that has no quotation marks moves all that follows into the next columns
    if (cells.length > table.columns.length) return { faults: [new RowError('', 'TOO_MANY_CELLS')] };
    const values: Record<string, string | number> = {};
    const typed: typeof values = {};
    const errors: RowError[] = [];
    const attempt = (work: () => void) => {
      try {
        work();
      } catch (error) {
        if (!(error instanceof RowError)) throw error;
        const { other = error.column, reason } = error;
        errors.push(members.includes(memberOf(columns, error.column)) ? error : new RowError(other, reason));
      }
    };
    for (const [index, cell] of cells.entries()) {
      const member = members[index];
      if (!member || !columns[member] || !cell.trim()) continue;
      attempt(() => {
        const value = (values[member] = read(member, cell));
        if (!isSame(member, value, cells[exportedAt[index]!])) typed[member] = value;
      });
    }
    let repriced: Taken['repriced'];
    if (!errors.length) attempt(() => (repriced = store(values as Values<C>, typed as Values<C>) ?? undefined));
    return { faults: errors, repriced };
  };
}

/** The table that such a file is read from. At its end, the columns that people fill in are repeated as they are exported. */
export function tableOf<C extends Columns>(columns: C, rows: readonly { [K in keyof C]?: Cell }[], filledIn: Partial<C> = columns): string {
  const members = Object.keys(columns);
  const repeated = Object.keys(filledIn);
  const labels = [...members.map((member) => columns[member]!.label), ...repeated.map((member) => columns[member]!.label + EXPORTED)];
  return csv([labels, ...rows.map((row) => [...members, ...repeated].map((member) => row[member]))]);
}
