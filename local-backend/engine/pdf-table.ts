import { bytesOf, newPaper, type Paper, type Type, widthOf, write } from './paper';

export interface Column {
  name: string;
  /** Figures stand below each other at the right, and never break. */
  isFigure: boolean;
}
export interface Section {
  name?: string;
  columns: Column[];
  rows: string[][];
  /** A last row that stands out. */
  total?: string[];
}

const GAP = 10;
const LINE = '#cfd4da';

/** What a document has been written on so far. */
export interface Sheet {
  paper: Paper;
  /** Around the texts. */
  margin: number;
  /** The size of the letters. */
  size: number;
  /** Where the next line begins. */
  y: number;
}
const roomOf = ({ paper, margin }: Sheet) => paper.page.width - 2 * margin;

/** Goes on to the next page where so much doesn't fit any more, and tells whether it did. */
export function turned(sheet: Sheet, height: number): boolean {
  const isFull = sheet.y + height > sheet.paper.page.height - sheet.margin;
  if (isFull) {
    sheet.paper.addPage();
    sheet.y = sheet.margin;
  }
  return isFull;
}

/** Also of more numbers than a call can have arguments. */
const largest = (widths: number[]) => widths.reduce((most, width) => Math.max(most, width), 0);
const sum = (widths: number[]) => widths.reduce((whole, width) => whole + width, 0);

/** Each column as wide as it needs. Where they don't fit side by side, the widest texts give way. */
export function fit(needed: readonly number[], least: readonly number[], room: number): number[] {
  let limit = Math.max(...needed);
  const widths = () => needed.map((width, column) => Math.max(least[column]!, Math.min(width, limit)));
  while (limit > 0 && sum(widths()) > room) limit--;
  return widths();
}

/** The lines of a text. Long ones break between their words, and a word that is too long for a line anywhere. */
export const broken = (text: string, room: number, measure: (text: string) => number): string[] =>
  text
    .replaceAll('\t', ' ')
    .split(/\r\n?|\n/)
    .flatMap((line) => brokenLine(line, room, measure));

function brokenLine(text: string, room: number, measure: (text: string) => number): string[] {
  const lines: string[] = [];
  let line = '';
  for (const word of text.split(' ')) {
    const longer = line ? `${line} ${word}` : word;
    if (measure(longer) <= room) {
      line = longer;
      continue;
    }
    if (line) lines.push(line);
    line = '';
    for (const sign of word) {
      if (line && measure(line + sign) > room) {
        lines.push(line);
        line = '';
      }
      line += sign;
    }
  }
  return [...lines, line];
}

export function writeText(sheet: Sheet, text: string, font: Type['font'] = 'Helvetica'): void {
  const { paper, margin, size } = sheet;
  const type = { font, size };
  const height = size + 4;
  for (const line of broken(text, roomOf(sheet), (part) => widthOf(paper, part, type))) {
    turned(sheet, height);
    if (line) write(paper, line, margin, sheet.y + size, type);
    sheet.y += height;
  }
}

/** Texts that are too wide break, and the headings come again on each page. A full one reaches from margin to margin. */
export function drawTable(sheet: Sheet, { name, columns, rows, total }: Section, isFull = false): void {
  const { paper, margin, size } = sheet;
  const leading = size + 2;
  const TEXT: Type = { font: 'Helvetica', size };
  const STRONG: Type = { font: 'Helvetica-Bold', size };
  const measure = (type: Type) => (text: string) => widthOf(paper, text, type);
  const [plain, strong] = [measure(TEXT), measure(STRONG)];
  const heads = columns.map((column) => column.name);
  const figures = (index: number, widths: number[]) => (columns[index]!.isFigure ? largest(widths) : 0);
  const widest = (text: string, of: typeof plain) => Math.max(...text.split(/[\r\n]+/).map(of));
  const all = columns.map((_, index) => [...rows.map((row) => widest(row[index]!, plain)), strong(total?.[index] ?? '')]);
  const needed = all.map((widths, index) => Math.max(strong(heads[index]!), largest(widths)));
  const least = all.map((widths, index) => Math.max(...heads[index]!.split(' ').map(strong), figures(index, widths)));
  const room = roomOf(sheet) - GAP * (columns.length - 1);
  const widths = fit(needed, least, room);
  if (isFull) widths[0]! += Math.max(0, room - sum(widths));

  const height = (cells: string[][]) => Math.max(...cells.map(({ length }) => length)) * leading + 4;
  const breakUp = (row: string[], of: typeof plain) => row.map((cell, index) => broken(cell, widths[index]! + 0.01, of));
  const draw = (cells: string[][], type: Type) => {
    let x = margin;
    for (const [index, lines] of cells.entries()) {
      for (const [place, line] of lines.entries()) {
        const indent = columns[index]!.isFigure ? widths[index]! - widthOf(paper, line, type) : 0;
        if (line) write(paper, line, x + indent, sheet.y + leading * (place + 1) - 1, type);
      }
      x += widths[index]! + GAP;
    }
    sheet.y += height(cells);
    paper
      .moveTo(margin, sheet.y)
      .lineTo(x - GAP, sheet.y)
      .lineWidth(0.5)
      .stroke(LINE);
  };
  const head = breakUp(heads, strong);
  const drawHead = () => heads.some(Boolean) && draw(head, STRONG);
  const put = (cells: string[][], type: Type) => {
    if (turned(sheet, height(cells))) drawHead();
    draw(cells, type);
  };

  // no headings at the foot of a page, with their rows on the next
  turned(sheet, 2 * height(head) + (name ? 24 : 0));
  if (name) {
    write(paper, name, margin, sheet.y + 18, { font: 'Helvetica-Bold', size: size + 3 });
    sheet.y += 24;
  }
  drawHead();
  for (const row of rows) put(breakUp(row, plain), TEXT);
  if (total) put(breakUp(total, strong), STRONG);
}

/** Tables under a title, which lie across. */
export function tablePdf(title: string, about: string, sections: Section[]): Buffer {
  const margin = 36;
  const sheet: Sheet = { paper: newPaper('landscape'), margin, size: 8, y: margin + 40 };
  write(sheet.paper, title, margin, margin + 12, { font: 'Helvetica-Bold', size: 14 });
  write(sheet.paper, about, margin, margin + 28, { font: 'Helvetica', size: 10 });
  for (const section of sections) drawTable(sheet, section);
  return bytesOf(sheet.paper);
}
