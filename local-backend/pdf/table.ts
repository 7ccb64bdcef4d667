import { bytesOf, newPaper, type TextStyle, widthOf } from './paper';
import { bottomOf, FAINT, linesIn, writeSpan, roomOf, drawLine, type Sheet, turnPageIfFull } from './sheet';

export interface Column {
  name: string;
  /** Figures are aligned to the end of their column, and never break. */
  isFigure: boolean;
}
export interface Section {
  name?: string;
  columns: Column[];
  rows: string[][];
  /** A last row in bold. */
  total?: string[];
}

/** Not `Math.max(...widths)`, because a call can't have as many arguments as a long table has rows. */
const largest = (widths: number[]) => widths.reduce((max, width) => Math.max(max, width), 0);
const sum = (widths: number[]) => widths.reduce((total, width) => total + width, 0);

/** The widths of the columns. If the `needed` ones don't fit next to each other, the widest are reduced, but none below its minimum. */
export function fitColumns(needed: readonly number[], minimums: readonly number[], room: number): number[] {
  let limit = Math.max(...needed);
  const widths = () => needed.map((width, column) => Math.max(minimums[column]!, Math.min(width, limit)));
  while (limit > 0 && sum(widths()) > room) limit--;
  return widths();
}

/** How rows are printed: close together in a report, with more space in a letter. */
interface RowStyle {
  head: TextStyle;
  name: TextStyle;
  leading: number;
  padding: number;
  /** The space between columns. */
  gap: number;
}
const rowStyleOf = (size: number, isLetter: boolean): RowStyle =>
  isLetter
    ? {
        head: { font: 'Helvetica', size: size - 0.75, colour: FAINT },
        name: { font: 'Helvetica-Bold', size: size + 1 },
        leading: size + 3,
        padding: 8,
        gap: 18,
      }
    : {
        head: { font: 'Helvetica-Bold', size },
        name: { font: 'Helvetica-Bold', size: size + 3 },
        leading: size + 2,
        padding: 4,
        gap: 10,
      };

/**
 * Texts that are too wide break, and the headings are repeated on each page. In a letter, a table reaches from margin to margin. `after` is
 * the height that must be free below the last row, on the same page.
 */
export function drawTable(sheet: Sheet, { name, columns, rows, total }: Section, isLetter = false, after = 0): void {
  const { paper, size } = sheet;
  const { head: HEAD, name: NAME, leading, padding, gap } = rowStyleOf(size, isLetter);
  const TEXT: TextStyle = { font: 'Helvetica', size };
  const STRONG: TextStyle = { font: 'Helvetica-Bold', size };
  const measure = (style: TextStyle) => (text: string) => widthOf(paper, text, style);
  const [plain, strong, small] = [measure(TEXT), measure(STRONG), measure(HEAD)];
  const heads = columns.map((column) => column.name);
  const figures = (index: number, widths: number[]) => (columns[index]!.isFigure ? largest(widths) : 0);
  const widest = (text: string) => Math.max(...text.split(/[\r\n]+/).map(plain));
  const all = columns.map((_, index) => [...rows.map((row) => widest(row[index]!)), strong(total?.[index] ?? '')]);
  const needed = all.map((widths, index) => Math.max(small(heads[index]!), largest(widths)));
  const minimums = all.map((widths, index) => Math.max(...heads[index]!.split(' ').map(small), figures(index, widths)));
  const room = roomOf(sheet) - gap * (columns.length - 1);
  const widths = fitColumns(needed, minimums, room);
  if (isLetter) widths[0]! += Math.max(0, room - sum(widths));
  const tableWidth = sum(widths) + gap * (columns.length - 1);

  const height = (cells: string[][]) => Math.max(...cells.map(({ length }) => length)) * leading + padding;
  const breakUp = (row: string[], style: TextStyle) => row.map((cell, index) => linesIn(sheet, cell, widths[index]! + 0.01, style));
  const draw = (cells: string[][], style: TextStyle) => {
    let start = 0;
    for (const [index, lines] of cells.entries()) {
      for (const [lineIndex, line] of lines.entries())
        writeSpan(
          sheet,
          line,
          [start, widths[index]!, columns[index]!.isFigure ? 'end' : 'start'],
          sheet.y + padding / 2 + leading * (lineIndex + 1) - 3,
          style,
        );
      start += widths[index]! + gap;
    }
    sheet.y += height(cells);
    drawLine(sheet, sheet.y, [0, tableWidth]);
  };
  const head = breakUp(heads, HEAD);
  const drawHead = () => heads.some(Boolean) && draw(head, HEAD);
  const add = (cells: string[][], style: TextStyle, below = 0) => {
    if (turnPageIfFull(sheet, height(cells) + below)) drawHead();
    // a row that is higher than a page continues on the next one
    const count = Math.max(1, Math.floor((bottomOf(sheet) - sheet.y - padding) / leading + 0.01));
    draw(
      cells.map((lines) => lines.slice(0, count)),
      style,
    );
    const rest = cells.map((lines) => lines.slice(count));
    if (rest.some((lines) => lines.length)) add(rest, style, below);
  };

  // headings must not be at the end of a page, with their rows on the next
  turnPageIfFull(sheet, 2 * height(head) + (name ? 28 : 0) + (rows.length < 2 ? after : 0));
  if (name) {
    sheet.y += isLetter ? 22 : 18;
    writeSpan(sheet, name, [0, tableWidth], sheet.y, NAME);
    sheet.y += 6;
  }
  drawHead();
  for (const [index, row] of rows.entries()) add(breakUp(row, TEXT), TEXT, !total && index === rows.length - 1 ? after : 0);
  if (total) add(breakUp(total, STRONG), STRONG, after);
}

const FONT_SIZE = 8;
const MIN_FONT_SIZE = 6;
/** In the usual font size, a date fits into a column with this width. */
const DATE_WIDTH = 45;

/** The largest font size in which large amounts in many columns leave enough space for dates. */
function fontSizeOf(sheet: Sheet, { columns, total = [] }: Section): number {
  const { head, gap } = rowStyleOf(FONT_SIZE, false);
  const widest = (texts: string[]) => Math.max(...texts.map((text) => widthOf(sheet.paper, text, head)));
  const widths = columns.map(({ name, isFigure }, index) => (isFigure ? widest([...name.split(' '), total[index] ?? '']) : DATE_WIDTH));
  const room = roomOf(sheet) - gap * (columns.length - 1);
  return Math.max(MIN_FONT_SIZE, (FONT_SIZE * room) / sum(widths));
}

/** A document in landscape format, with tables under a title. */
export function tablePdf(title: string, details: string, sections: Section[], isFromRight = false): Buffer {
  const margin = 36;
  const sheet: Sheet = { paper: newPaper('landscape'), margin, size: FONT_SIZE, y: margin + 40, isFromRight };
  sheet.size = Math.min(FONT_SIZE, ...sections.map((section) => fontSizeOf(sheet, section)));
  writeSpan(sheet, title, [0, roomOf(sheet)], margin + 12, { font: 'Helvetica-Bold', size: 14 });
  writeSpan(sheet, details, [0, roomOf(sheet)], margin + 28, { font: 'Helvetica', size: 10 });
  for (const section of sections) drawTable(sheet, section);
  return bytesOf(sheet.paper);
}
