import { fill, type Colour, type Paper, type TextStyle, widthOf, write } from './paper';

export const FAINT: Colour = [91, 102, 117];
const LINE_COLOUR: Colour = [207, 212, 218];

/** A document, and how far it is filled. */
export interface Sheet {
  paper: Paper;
  /** The space around the texts. */
  margin: number;
  /** The font size. */
  size: number;
  /** The top of the next line. */
  y: number;
  /** Whether the document is read from right to left. Everything is mirrored then. */
  isFromRight?: boolean;
  /** The height that stays free at the end of each page. Without it, the margin. */
  footerHeight?: number;
}
/** The width between the margins. */
export const roomOf = ({ paper, margin }: Sheet) => paper.page.width - 2 * margin;

export const bottomOf = ({ paper, margin, footerHeight = margin }: Sheet) => paper.page.height - footerHeight;

/** Begins a new page if this height doesn't fit on the current one. Returns whether it did. */
export function turnPageIfFull(sheet: Sheet, height: number): boolean {
  const isFull = sheet.y + height > bottomOf(sheet);
  if (isFull) {
    sheet.paper.addPage();
    sheet.y = sheet.margin;
  }
  return isFull;
}

/** The left edge of something with this width. `start` is its distance from the side where reading begins. */
export const leftOf = ({ paper, margin, isFromRight }: Sheet, start: number, width: number) =>
  isFromRight ? paper.page.width - margin - start - width : margin + start;

/** A part of a line, and how the text is aligned in it. `start` is its distance from the side where reading begins. */
export type Span = [start: number, width: number, align?: 'start' | 'end'];
export function writeSpan(sheet: Sheet, text: string, [start, width, align = 'start']: Span, y: number, style: TextStyle): void {
  if (!text) return;
  const isAtRight = (align === 'end') !== !!sheet.isFromRight;
  write(sheet.paper, text, leftOf(sheet, start, width) + (isAtRight ? width - widthOf(sheet.paper, text, style) : 0), y, style);
}
export const drawLine = (sheet: Sheet, y: number, [start, width]: Span = [0, roomOf(sheet)], colour = LINE_COLOUR) =>
  fill(sheet.paper, leftOf(sheet, start, width), y, width, 0.6, colour);

/** Breaks a text into lines, between words if possible. Only words that are too long for a line are divided. */
export const breakText = (text: string, room: number, measure: (text: string) => number, isFromRight = false): string[] =>
  text
    .replaceAll('\t', ' ')
    .split(/\r\n?|\n/)
    // in an Arabic document, a line that begins with a Latin code is read from right to left, too, if it contains Arabic
    .flatMap((line) => breakLine(isFromRight && ARABIC.test(line) ? `\u200f${line}` : line, room, measure));
export const linesIn = ({ paper, isFromRight }: Sheet, text: string, room: number, style: TextStyle) =>
  breakText(text, room, (part) => widthOf(paper, part, style), isFromRight);

const ARABIC = /[\u0590-\u08ff]/;
/** The letters that decide about the direction of a text. */
const LETTER = /[A-Za-z\u0590-\u08ff\u200f]/g;

function breakLine(text: string, room: number, measure: (text: string) => number): string[] {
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
    for (const character of word) {
      if (line && measure(line + character) > room) {
        lines.push(line);
        line = '';
      }
      line += character;
    }
  }
  lines.push(line);
  if (!ARABIC.test(text)) return lines;
  // the direction is found line by line. The first mark repeats the direction of the whole text, and the second one that of the word before
  // the break, which a figure after the break follows
  const isArabic = (letter = '') => letter >= '\u0590';
  const direction = isArabic(text.match(LETTER)?.[0]) ? '\u200f' : '\u200e';
  return lines.map((value, index) => {
    const before = lines.slice(0, index).join('').match(LETTER)?.at(-1);
    return index ? `${direction}${isArabic(before) ? '\u061c' : '\u200e'}${value}` : value;
  });
}

export function writeText(sheet: Sheet, text: string, font: TextStyle['font'] = 'Helvetica', width = roomOf(sheet)): void {
  const style = { font, size: sheet.size };
  const height = sheet.size + 4;
  for (const line of linesIn(sheet, text, width, style)) {
    turnPageIfFull(sheet, height);
    writeSpan(sheet, line, [0, width], sheet.y + sheet.size, style);
    sheet.y += height;
  }
}
