import type { CsvErrorReason, RepricedPart } from '#backend/catalogue-csv';
import { csv, type Cell } from '#rules/files/csv';
import { readNumber } from '#rules/money/read-number';
import { plainName, type Row, type Table } from './read-table';

/** Why a row of a file can't be stored. */
export class RowError extends Error {
  constructor(
    readonly column: string,
    readonly reason: CsvErrorReason,
    /** A column that can be filled in instead. The error names it if the file doesn't have `column`. */
    readonly other?: string,
  ) {
    super(reason);
  }
}

/** A column of a file. `Columns` lists them by the member that they fill. */
interface Column<T> {
  label: string;
  read: (cell: string, hasSemicolons: boolean) => T;
}
export type Columns = Record<string, Column<string | number>>;
/** The values of a row. Empty cells are left out. */
export type Values<C extends Columns> = { [K in keyof C]?: ReturnType<C[K]['read']> };

const MAX_TEXT_LENGTH = 255;

/** A text that is stored as it is, with its spaces and line breaks. */
export const text = (label: string): Column<string> => ({ label, read: (cell) => cell });

/** A short text, without the spaces around it. */
export const word = (label: string): Column<string> => ({
  label,
  read: (cell) => {
    if (cell.trim().length > MAX_TEXT_LENGTH) throw new RowError(label, 'TOO_LONG');
    return cell.trim();
  },
});

/** A number that serves as a name, such as a part number. Spreadsheets shorten long ones to 8.90123E+12, and the last digits are lost. */
export const code = (label: string): Column<string> => ({
  label,
  read: (cell) => {
    if (/^\d([.,]\d+)?E\+\d+$/i.test(cell.trim())) throw new RowError(label, 'SHORTENED');
    return word(label).read(cell, false);
  },
});

/** Whether a spreadsheet turned `text` into this cell, because it took it for an amount: 00123 becomes 123, and 1.50 becomes 1.5 or 1,5. */
export function isShortened(cell: string, text: string): boolean {
  const amount = String(Number(text));
  return /^\d+(\.\d+)?$/.test(text) && [amount, amount.replace('.', ',')].includes(cell);
}

export const number = (label: string): Column<number> => ({
  label,
  read: (cell, hasSemicolons) => {
    // files with semicolons come from countries with decimal commas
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

/** Ends the name of a column that repeats another one with the exported values. They show which cells the user has changed since. */
const EXPORTED = ' when exported';

/** The member that the column with this name fills. It ends with `EXPORTED` if the column repeats the exported values. */
export function memberOf(columns: Columns, name: string): string | undefined {
  const isNamed = (candidate: string) => plainName(candidate) === plainName(name);
  const members = Object.keys(columns);
  const exported = members.find((member) => isNamed(columns[member]!.label + EXPORTED));
  return members.find((member) => isNamed(member) || isNamed(columns[member]!.label)) ?? (exported && exported + EXPORTED);
}

export interface RowResult {
  /** The errors because of which the row isn't stored. */
  errors: RowError[];
  /** A part whose selling price has changed with its purchase price. */
  repriced?: Omit<RepricedPart, 'row'>;
}

/** Stores a row. `typed` contains only what the user changed since the export, because a colleague may have changed the rest in the app. */
export type RowImporter<C extends Columns> = (row: Values<C>, typed: Values<C>) => RowResult['repriced'] | void;

/** Returns a function that reads a row by the columns and stores it. */
export function createRowHandler<C extends Columns>(columns: C, table: Table, importRow: RowImporter<C>) {
  const members = table.columns.map((name) => memberOf(columns, name));
  const exportedAt = members.map((member) => members.indexOf(member + EXPORTED));
  const read = (member: string, cell: string) => columns[member]!.read(cell, table.hasSemicolons);
  /** Compares the values, because spreadsheets may write one of the two differently: 575 and 575.00. */
  const isSame = (member: string, value: string | number, exported = '') => {
    try {
      return !!exported.trim() && read(member, exported) === value;
    } catch {
      return false;
    }
  };
  return ({ cells }: Row): RowResult => {
    // a separator within a text without quotation marks moves all later cells into the next columns
    if (cells.length > table.columns.length) return { errors: [new RowError('', 'TOO_MANY_CELLS')] };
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
    let repriced: RowResult['repriced'];
    if (!errors.length) attempt(() => (repriced = importRow(values as Values<C>, typed as Values<C>) ?? undefined));
    return { errors, repriced };
  };
}

/** A file that users can edit and upload again. The columns that they fill in are repeated at its end with the exported values. */
export function tableOf<C extends Columns>(columns: C, rows: readonly { [K in keyof C]?: Cell }[], filledIn: Partial<C> = columns): string {
  const members = Object.keys(columns);
  const repeated = Object.keys(filledIn);
  const labels = [...members.map((member) => columns[member]!.label), ...repeated.map((member) => columns[member]!.label + EXPORTED)];
  return csv([labels, ...rows.map((row) => [...members, ...repeated].map((member) => row[member]))]);
}
