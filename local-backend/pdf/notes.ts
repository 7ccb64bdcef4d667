import { INK, drawImage, type TextStyle, widthOf } from './paper';
import { isDrawable, type Picture } from './pictures';
import { FAINT, leftOf, linesIn, writeSpan, roomOf, drawLine, type Sheet, turnPageIfFull } from './sheet';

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
const TEXT: TextStyle = { font: 'Helvetica', size: 9 };
const TOTAL: TextStyle = { font: 'Helvetica-Bold', size: 12 };

/** The name of a sum may take several lines, its amount takes one. */
const rowsOf = (sheet: Sheet, { sums, total, after = [] }: Sums) =>
  [...sums, total, ...after].map(([name, amount], index) => {
    const style = index === sums.length ? TOTAL : TEXT;
    const lines = linesIn(sheet, name, WIDTH - 12 - widthOf(sheet.paper, amount, style), style);
    return { lines, amount, style, height: ROW + (lines.length - 1) * (style.size + 3) };
  });
/** The space above and below the sums, and next to the lines around the total. */
const FRAME = 26;
export const heightOfSums = (sheet: Sheet, sums: Sums) => rowsOf(sheet, sums).reduce((sum, { height }) => sum + height, FRAME);

export function drawSums(sheet: Sheet, sums: Sums): void {
  turnPageIfFull(sheet, heightOfSums(sheet, sums));
  const start = roomOf(sheet) - WIDTH;
  sheet.y += 8;
  for (const { lines, amount, style, height } of rowsOf(sheet, sums)) {
    const isTotal = style === TOTAL;
    if (isTotal) {
      drawLine(sheet, sheet.y + 2, [start, WIDTH], INK);
      sheet.y += 6;
    }
    for (const [index, line] of lines.entries()) writeSpan(sheet, line, [start, WIDTH], sheet.y + 12 + index * (style.size + 3), style);
    writeSpan(sheet, amount, [start, WIDTH, 'end'], sheet.y + 12, style);
    sheet.y += height;
    if (!isTotal) continue;
    drawLine(sheet, sheet.y + 2, [start, WIDTH], INK);
    sheet.y += 4;
  }
  sheet.y += 8;
}

/** The maximum width and height of the picture. */
const SIGNATURE: [number, number] = [75, 60];
const HEADING: TextStyle = { font: 'Helvetica-Bold', size: 9.5 };
const CAPTION: TextStyle = { font: 'Helvetica', size: 8.25, colour: FAINT };
const LEADING = 13.5;

export function drawNotes(sheet: Sheet, { notes, signature }: Notes): void {
  const width = roomOf(sheet) - (signature ? 120 : 0);
  const signatureHeight = signature ? SIGNATURE[1] + 16 : 0;
  turnPageIfFull(sheet, signatureHeight + 10);
  let top = (sheet.y += 10);
  const line = (text: string, style: TextStyle) => {
    if (turnPageIfFull(sheet, LEADING)) top = sheet.y;
    writeSpan(sheet, text, [0, width], sheet.y + 9, style);
    sheet.y += LEADING;
  };
  for (const [heading, text] of notes) {
    if (heading && turnPageIfFull(sheet, 2 * LEADING)) top = sheet.y;
    if (heading) line(heading, HEADING);
    for (const noteLine of linesIn(sheet, text, width, TEXT)) line(noteLine, TEXT);
    sheet.y += 6;
  }
  if (!signature) return;
  const y = Math.max(top, sheet.y - signatureHeight);
  const start = roomOf(sheet) - SIGNATURE[0];
  if (isDrawable(signature)) drawImage(sheet.paper, signature.bytes, leftOf(sheet, start, SIGNATURE[0]), y, SIGNATURE, !sheet.isFromRight);
  else drawLine(sheet, y + SIGNATURE[1], [start, SIGNATURE[0]]);
  writeSpan(sheet, signature.caption, [start, SIGNATURE[0], 'end'], y + SIGNATURE[1] + 11, CAPTION);
  sheet.y = Math.max(sheet.y, y + signatureHeight);
}
