import { INK, drawImage, type Type, widthOf } from './paper';
import { isDrawable, type Picture } from './pictures';
import { FAINT, leftOf, linesIn, put, roomOf, rule, type Sheet, turnPage } from './sheet';

export type Sum = [name: string, amount: string];
/** The sums below a table. They are always on one page, and the total is emphasised. */
export interface Sums {
  sums: Sum[];
  total: Sum;
  /** Below the total: the paid and the due amount. */
  after?: Sum[];
}
/** Texts with or without a heading, and the signature next to them. */
export interface Notes {
  notes: [heading: string, text: string][];
  /** Without a picture there is a line to sign on. */
  signature?: Picture;
}

const WIDTH = 225;
const ROW = 18;
const TEXT: Type = { font: 'Helvetica', size: 9 };
const TOTAL: Type = { font: 'Helvetica-Bold', size: 12 };

/** The name of a sum may take several lines, its amount takes one. */
const rowsOf = (sheet: Sheet, { sums, total, after = [] }: Sums) =>
  [...sums, total, ...after].map(([name, amount], index) => {
    const type = index === sums.length ? TOTAL : TEXT;
    const lines = linesIn(sheet, name, WIDTH - 12 - widthOf(sheet.paper, amount, type), type);
    return { lines, amount, type, height: ROW + (lines.length - 1) * (type.size + 3) };
  });
const FRAME = 26;
export const heightOfSums = (sheet: Sheet, sums: Sums) => rowsOf(sheet, sums).reduce((sum, { height }) => sum + height, FRAME);

export function drawSums(sheet: Sheet, sums: Sums): void {
  turnPage(sheet, heightOfSums(sheet, sums));
  const start = roomOf(sheet) - WIDTH;
  sheet.y += 8;
  for (const { lines, amount, type, height } of rowsOf(sheet, sums)) {
    const isTotal = type === TOTAL;
    if (isTotal) {
      rule(sheet, sheet.y + 2, [start, WIDTH], INK);
      sheet.y += 6;
    }
    for (const [index, line] of lines.entries()) put(sheet, line, [start, WIDTH], sheet.y + 12 + index * (type.size + 3), type);
    put(sheet, amount, [start, WIDTH, true], sheet.y + 12, type);
    sheet.y += height;
    if (!isTotal) continue;
    rule(sheet, sheet.y + 2, [start, WIDTH], INK);
    sheet.y += 4;
  }
  sheet.y += 8;
}

const SIGNED: [number, number] = [75, 60];
const HEADING: Type = { font: 'Helvetica-Bold', size: 9.5 };
const CAPTION: Type = { font: 'Helvetica', size: 8.25, colour: FAINT };
const LEADING = 13.5;

export function drawNotes(sheet: Sheet, { notes, signature }: Notes): void {
  const width = roomOf(sheet) - (signature ? 120 : 0);
  const signedHeight = signature ? SIGNED[1] + 16 : 0;
  turnPage(sheet, signedHeight + 10);
  let top = (sheet.y += 10);
  const line = (text: string, type: Type) => {
    if (turnPage(sheet, LEADING)) top = sheet.y;
    put(sheet, text, [0, width], sheet.y + 9, type);
    sheet.y += LEADING;
  };
  for (const [heading, text] of notes) {
    if (heading && turnPage(sheet, 2 * LEADING)) top = sheet.y;
    if (heading) line(heading, HEADING);
    for (const noteLine of linesIn(sheet, text, width, TEXT)) line(noteLine, TEXT);
    sheet.y += 6;
  }
  if (!signature) return;
  const y = Math.max(top, sheet.y - signedHeight);
  const start = roomOf(sheet) - SIGNED[0];
  if (isDrawable(signature)) drawImage(sheet.paper, signature.bytes, leftOf(sheet, start, SIGNED[0]), y, SIGNED, !sheet.isFromRight);
  else rule(sheet, y + SIGNED[1], [start, SIGNED[0]]);
  put(sheet, signature.caption, [start, SIGNED[0], true], y + SIGNED[1] + 11, CAPTION);
  sheet.y = Math.max(sheet.y, y + signedHeight);
}
