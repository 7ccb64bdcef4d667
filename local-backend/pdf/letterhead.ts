import { type Colour, fill, type Footer, INK, drawImage, sizeWithin, type TextStyle, WHITE } from './paper';
import { isDrawable, type Picture, plateOf } from './pictures';
import { FAINT, leftOf, linesIn, writeSpan, roomOf, drawLine, type Sheet, type Span } from './sheet';

/** The colours of the texts at the top, and of the band behind them. */
export interface Look {
  ink: Colour;
  band: Colour;
}
export const PLAIN: Look = { ink: INK, band: WHITE };

/** The top of a letter: the garage, and below it columns with the customer, the subject and the date. */
export interface Letterhead {
  garage: [name: string, ...lines: string[]];
  logo?: Picture;
  /** Columns, each with a heading and the lines below it. The first of these lines is bold. */
  parties: [heading: string, ...lines: string[]][];
  isFromRight?: boolean;
}

/** The maximum width and height in points. 42 points are 15 mm, which also suits square logos. */
const LOGO: [number, number] = [126, 42];
/** By how much the plate behind a logo is larger than the logo, on each side. */
const PLATE = 4;
const TOP = 30;
const LEADING = 13.5;
const SMALL: TextStyle = { font: 'Helvetica', size: 8.25, colour: FAINT };
const TEXT: TextStyle = { font: 'Helvetica', size: 9 };
const STRONG: TextStyle = { font: 'Helvetica-Bold', size: 9.5 };

/** A text that is broken into lines. */
interface Lines {
  lines: string[];
  style: TextStyle;
}
const writeLines = (sheet: Sheet, texts: Lines[], span: Span, y: number): number => {
  for (const { lines, style } of texts)
    for (const line of lines) {
      writeSpan(sheet, line, span, y, style);
      y += LEADING;
    }
  return y - LEADING;
};

/** The title is below the logo, next to the garage. */
export function drawHead(sheet: Sheet, title: string, { garage, logo, parties }: Letterhead, { ink, band }: Look): void {
  const { paper, isFromRight } = sheet;
  const room = roomOf(sheet);
  const half = room / 2 - 8;
  const layOut = (text: string, style: TextStyle, width = half): Lines => ({ lines: linesIn(sheet, text, width, style), style });
  const hasBand = band.join() !== WHITE.join();

  const TITLE: TextStyle = { font: 'Helvetica-Bold', size: 19.5, colour: ink };
  const hasLogo = isDrawable(logo);
  const titles = linesIn(sheet, title, half, TITLE);
  const firstTitle = TOP + (hasLogo ? LOGO[1] + 28 : 20);
  const [name, ...lines] = garage;
  const details = [
    layOut(name, { font: 'Helvetica-Bold', size: 11, colour: ink }),
    ...lines.map((line) => layOut(line, { ...TEXT, colour: ink })),
  ];
  const count = details.reduce((sum, item) => sum + item.lines.length, 0);
  const bottom = Math.max(firstTitle + 24 * (titles.length - 1), TOP + 12 + LEADING * (count - 1)) + 21;

  if (hasBand) fill(paper, 0, 0, paper.page.width, bottom, band);
  if (hasLogo) {
    const left = leftOf(sheet, 0, LOGO[0]);
    const plate = plateOf(logo.bytes, ink);
    if (plate) {
      const [width, height] = sizeWithin(paper, logo.bytes, LOGO);
      fill(paper, (isFromRight ? left + LOGO[0] - width : left) - PLATE, TOP - PLATE, width + 2 * PLATE, height + 2 * PLATE, plate);
    }
    drawImage(paper, logo.bytes, left, TOP, LOGO, isFromRight);
  }
  for (const [index, line] of titles.entries()) writeSpan(sheet, line, [0, half], firstTitle + 24 * index, TITLE);
  writeLines(sheet, details, [room - half, half, 'end'], TOP + 12);

  const partiesTop = bottom + (hasBand ? 15 : 0);
  drawLine(sheet, partiesTop);
  // the last column is half as wide, because it contains only a date and a number
  const column = room / Math.max(1, parties.length - 0.5);
  const ends = parties.map(([heading, strong = '', ...more], index) => {
    const isLast = index > 0 && index === parties.length - 1;
    const width = isLast ? column / 2 : column;
    const texts = [
      layOut(heading, SMALL, width - 8),
      layOut(strong, STRONG, width - 8),
      ...more.map((line) => layOut(line, TEXT, width - 8)),
    ];
    return writeLines(sheet, texts, [index * column, width, isLast ? 'end' : 'start'], partiesTop + 22);
  });
  sheet.y = Math.max(...ends) + 15;
  drawLine(sheet, sheet.y);
  sheet.y += 8;
}

/** Returns a function that draws the footer: the garage's name, the page and the number of pages. */
export const footerOf =
  (sheet: Sheet, { garage: [name] }: Letterhead): Footer =>
  (paper, page, count) => {
    const y = paper.page.height - 40;
    const room = roomOf(sheet);
    drawLine(sheet, y);
    writeSpan(sheet, linesIn(sheet, name, room - 60, SMALL)[0]!, [0, room - 60], y + 14, SMALL);
    writeSpan(sheet, `${page} / ${count}`, [room - 60, 60, 'end'], y + 14, SMALL);
  };
