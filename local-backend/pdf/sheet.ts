import { fill, type Colour, type Paper, type Type, widthOf, write } from './paper';

export const FAINT: Colour = [91, 102, 117];
const LINE: Colour = [207, 212, 218];

/** What a document has been written on so far. */
export interface Sheet {
  paper: Paper;
  /** Around the texts. */
  margin: number;
  /** The size of the letters. */
  size: number;
  /** Where the next line begins. */
  y: number;
  /** Read from the right: all that stands at one side stands at the other. */
  isFromRight?: boolean;
  /** What stays free at the end of each page, where that is more than the margin. */
  foot?: number;
}
export const roomOf = ({ paper, margin }: Sheet) => paper.page.width - 2 * margin;

/** Goes on to the next page where so much doesn't fit any more, and tells whether it did. */
export function turned(sheet: Sheet, height: number): boolean {
  const isFull = sheet.y + height > sheet.paper.page.height - (sheet.foot ?? sheet.margin);
  if (isFull) {
    sheet.paper.addPage();
    sheet.y = sheet.margin;
  }
  return isFull;
}

/** Where a thing stands that is so wide and so far from where reading begins. */
export const leftOf = ({ paper, margin, isFromRight }: Sheet, start: number, width: number) =>
  isFromRight ? paper.page.width - margin - start - width : margin + start;

/** Part of a line: so far from where reading begins, and so wide. A text stands at its start, or at its end. */
export type Place = [start: number, width: number, isAtEnd?: boolean];
export function put(sheet: Sheet, text: string, [start, width, isAtEnd = false]: Place, y: number, type: Type): void {
  if (!text) return;
  const isAtRight = isAtEnd !== !!sheet.isFromRight;
  write(sheet.paper, text, leftOf(sheet, start, width) + (isAtRight ? width - widthOf(sheet.paper, text, type) : 0), y, type);
}
export const rule = (sheet: Sheet, y: number, [start, width]: Place = [0, roomOf(sheet)], colour = LINE) =>
  fill(sheet.paper, leftOf(sheet, start, width), y, width, 0.6, colour);

/** The lines of a text. Long ones break between their words, and a word that is too long for a line anywhere. */
export const broken = (text: string, room: number, measure: (text: string) => number, isFromRight = false): string[] =>
  text
    .replaceAll('\t', ' ')
    .split(/\r\n?|\n/)
    // among Arabic texts one that begins with a western code is read from the right, too
    .flatMap((line) => brokenLine(isFromRight && ARABIC.test(line) ? `\u200f${line}` : line, room, measure));
export const linesIn = ({ paper, isFromRight }: Sheet, text: string, room: number, type: Type) =>
  broken(text, room, (part) => widthOf(paper, part, type), isFromRight);

const ARABIC = /[\u0590-\u08ff]/;
/** Of which the direction of a text depends. */
const LETTER = /[A-Za-z\u0590-\u08ff\u200f]/g;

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
  lines.push(line);
  if (!ARABIC.test(text)) return lines;
  // what follows a break goes on in the direction of the whole, and a figure there belongs to the word before it
  const isArabic = (letter = '') => letter >= '\u0590';
  const way = isArabic(text.match(LETTER)?.[0]) ? '\u200f' : '\u200e';
  return lines.map((value, index) => {
    const before = lines.slice(0, index).join('').match(LETTER)?.at(-1);
    return index ? `${way}${isArabic(before) ? '\u061c' : '\u200e'}${value}` : value;
  });
}

export function writeText(sheet: Sheet, text: string, font: Type['font'] = 'Helvetica', width = roomOf(sheet)): void {
  const type = { font, size: sheet.size };
  const height = sheet.size + 4;
  for (const line of linesIn(sheet, text, width, type)) {
    turned(sheet, height);
    put(sheet, line, [0, width], sheet.y + sheet.size, type);
    sheet.y += height;
  }
}
