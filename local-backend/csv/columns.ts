import type { CsvFaultReason, RepricedPart } from '#backend/catalogue-csv';
import { csv, type Cell } from '#rules/files/csv';
import { readNumber } from '#rules/money/read-number';
import { plainName, type Row, type Table } from './read-table';

/** Why a row of a file isn't stored. */
export class RowFault extends Error {
  constructor(
    readonly column: string,
    readonly reason: CsvFaultReason,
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

const LONGEST = 255;

/** Kept as it stands, with the blanks and lines that somebody gave it. */
export const text = (label: string): Column<string> => ({ label, read: (cell) => cell });

export const word = (label: string): Column<string> => ({
  label,
  read: (cell) => {
    if (cell.trim().length > LONGEST) throw new RowFault(label, 'TOO_LONG');
    return cell.trim();
  },
});

/** Numbers that are names: spreadsheets write long ones as 8.90123E+12, and the rest is lost. */
export const code = (label: string): Column<string> => ({
  label,
  read: (cell) => {
    if (/^\d([.,]\d+)?E\+\d+$/i.test(cell.trim())) throw new RowFault(label, 'SHORTENED');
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
    if (typeof value === 'string') throw new RowFault(label, value);
    return value ?? 0;
  },
});

export const amount = (label: string): Column<number> => ({
  label,
  read: (cell, hasSemicolons) => {
    const value = number(label).read(cell, hasSemicolons);
    if (value < 0) throw new RowFault(label, 'TOO_LOW');
    return value;
  },
});

/** What the column of this name fills, if there is one. */
export const memberOf = (columns: Columns, name: string): string | undefined =>
  Object.keys(columns).find((member) => [member, columns[member]!.label].some((known) => plainName(known) === plainName(name)));

/** What became of a row. */
export interface Taken {
  /** What keeps it out. */
  faults: RowFault[];
  repriced?: Omit<RepricedPart, 'row'>;
}

/** Reads a row by the columns and stores it. */
export function rowTaker<C extends Columns>(columns: C, table: Table, store: (values: Values<C>) => Taken['repriced'] | void) {
  const members = table.columns.map((name) => memberOf(columns, name));
  return ({ cells }: Row): Taken => {
    // a separator within a text that has no quotation marks moves all that follows into the next columns
    if (cells.length > table.columns.length) return { faults: [new RowFault('', 'TOO_MANY_CELLS')] };
    const values: Record<string, string | number> = {};
    const faults: RowFault[] = [];
    const attempt = (work: () => void) => {
      try {
        work();
      } catch (fault) {
        if (!(fault instanceof RowFault)) throw fault;
        const { other = fault.column, reason } = fault;
        faults.push(members.includes(memberOf(columns, fault.column)) ? fault : new RowFault(other, reason));
      }
    };
    for (const [index, cell] of cells.entries()) {
      const member = members[index];
      if (member && cell.trim()) attempt(() => (values[member] = columns[member]!.read(cell, table.hasSemicolons)));
    }
    let repriced: Taken['repriced'];
    if (!faults.length) attempt(() => (repriced = store(values as Values<C>) ?? undefined));
    return { faults, repriced };
  };
}

/** The table that such a file is read from. */
export function tableOf<C extends Columns>(columns: C, rows: readonly { [K in keyof C]?: Cell }[]): string {
  const members = Object.keys(columns);
  return csv([members.map((member) => columns[member]!.label), ...rows.map((row) => members.map((member) => row[member]))]);
}
