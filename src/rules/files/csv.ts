export type Cell = string | number | null | undefined;

/** What a spreadsheet would run instead of showing it. */
const RUNS = /^'*[=+\-@\t\r]/;
const NUMBER = /^-?\d+([.,]\d+)?$/;

/** An apostrophe in front says that a text is no formula. */
const harmless = (text: string) => (RUNS.test(text) && !NUMBER.test(text) ? `'${text}` : text);

/** The text that a cell of such a table was made from. */
export const textOfCell = (cell: string) => (cell.startsWith("'") && RUNS.test(cell) ? cell.slice(1) : cell);

/**
 * A table for a spreadsheet, marked as UTF-8. `point`: what stands before decimals. Where that is a comma, spreadsheets look for semicolons
 * between the cells.
 */
export function csv(rows: readonly (readonly Cell[])[], point: '.' | ',' = '.'): string {
  const written = (cell: Cell) =>
    typeof cell === 'string' ? `"${harmless(cell).replaceAll('"', '""')}"` : String(cell ?? '').replace('.', point);
  return '\uFEFF' + rows.map((row) => row.map(written).join(point === ',' ? ';' : ',') + '\r\n').join('');
}
