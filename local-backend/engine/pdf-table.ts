import { bytesOf, newPaper, type Type, widthOf, write } from './paper';

export interface Column {
  name: string;
  /** Figures stand below each other at the right, and never break. */
  isFigure: boolean;
}
export interface Section {
  name?: string;
  columns: Column[];
  rows: string[][];
  /** Stands out at the end. */
  total?: string[];
}

const MARGIN = 36;
const GAP = 10;
const LEADING = 10;
const TEXT: Type = { font: 'Helvetica', size: 8 };
const STRONG: Type = { font: 'Helvetica-Bold', size: 8 };
const LINE = '#cfd4da';

const sum = (widths: number[]) => widths.reduce((whole, width) => whole + width, 0);

/** Each column as wide as it needs. Where they don't fit side by side, the widest texts give way. */
export function fit(needed: readonly number[], least: readonly number[], room: number): number[] {
  let limit = Math.max(...needed);
  const widths = () => needed.map((width, column) => Math.max(least[column]!, Math.min(width, limit)));
  while (limit > 0 && sum(widths()) > room) limit--;
  return widths();
}

/** Breaks a text between its words, and a word that is too long for a line anywhere. */
export function broken(text: string, room: number, measure: (text: string) => number): string[] {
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

/** Tables under a title. Wide ones lie across, their texts break, and their headings come again on each page. */
export function tablePdf(title: string, about: string, sections: Section[]): Buffer {
  const paper = newPaper('landscape');
  const room = paper.page.width - 2 * MARGIN;
  const end = paper.page.height - MARGIN;
  write(paper, title, MARGIN, MARGIN + 12, { font: 'Helvetica-Bold', size: 14 });
  write(paper, about, MARGIN, MARGIN + 28, { font: 'Helvetica', size: 10 });
  let y = MARGIN + 40;

  for (const { name, columns, rows, total } of sections) {
    const measure = (type: Type) => (text: string) => widthOf(paper, text, type);
    const [plain, strong] = [measure(TEXT), measure(STRONG)];
    const heads = columns.map((column) => column.name);
    const figures = (index: number, widths: number[]) => (columns[index]!.isFigure ? Math.max(...widths) : 0);
    const all = columns.map((_, index) => [...rows.map((row) => plain(row[index]!)), strong(total?.[index] ?? '')]);
    const needed = all.map((widths, index) => Math.max(strong(heads[index]!), ...widths));
    const least = all.map((widths, index) => Math.max(...heads[index]!.split(' ').map(strong), figures(index, widths)));
    const widths = fit(needed, least, room - GAP * (columns.length - 1));

    const height = (cells: string[][]) => Math.max(...cells.map(({ length }) => length)) * LEADING + 4;
    const breakUp = (row: string[], of: typeof plain) => row.map((cell, index) => broken(cell, widths[index]! + 0.01, of));
    const draw = (cells: string[][], type: Type) => {
      let x = MARGIN;
      for (const [index, lines] of cells.entries()) {
        for (const [place, line] of lines.entries()) {
          const indent = columns[index]!.isFigure ? widths[index]! - widthOf(paper, line, type) : 0;
          if (line) write(paper, line, x + indent, y + LEADING * (place + 1) - 1, type);
        }
        x += widths[index]! + GAP;
      }
      y += height(cells);
      paper
        .moveTo(MARGIN, y)
        .lineTo(x - GAP, y)
        .lineWidth(0.5)
        .stroke(LINE);
    };
    const head = breakUp(heads, strong);
    const put = (cells: string[][], type: Type) => {
      if (y + height(cells) > end) {
        paper.addPage();
        y = MARGIN;
        draw(head, STRONG);
      }
      draw(cells, type);
    };

    if (name) {
      write(paper, name, MARGIN, y + 18, { font: 'Helvetica-Bold', size: 11 });
      y += 24;
    }
    draw(head, STRONG);
    for (const row of rows) put(breakUp(row, plain), TEXT);
    if (total) put(breakUp(total, strong), STRONG);
  }
  return bytesOf(paper);
}
