export type Cell = string | number | null | undefined;

/** Texts that a spreadsheet would run as a formula. */
const FORMULA = /^'*[=+\-@\t\r]/;
const NUMBER = /^-?\d+([.,]\d+)?$/;

/** A leading apostrophe prevents a spreadsheet from running the text as a formula. */
const harmless = (text: string) => (FORMULA.test(text) && !NUMBER.test(text) ? `'${text}` : text);

/** The original text of a cell in such a file. */
export const textOfCell = (cell: string) => (cell.startsWith("'") && FORMULA.test(cell) ? cell.slice(1) : cell);

/**
 * Creates a CSV file for spreadsheets, marked as UTF-8. `point` is the decimal separator. If that is a comma, cells are separated by
 * semicolons, because spreadsheets expect it.
 */
export function csv(rows: readonly (readonly Cell[])[], point: '.' | ',' = '.'): string {
  const formatCell = (cell: Cell) =>
    typeof cell === 'string' ? `"${harmless(cell).replaceAll('"', '""')}"` : String(cell ?? '').replace('.', point);
  return '\uFEFF' + rows.map((row) => row.map(formatCell).join(point === ',' ? ';' : ',') + '\r\n').join('');
}
