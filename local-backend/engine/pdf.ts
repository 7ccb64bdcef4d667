import { bytesOf, newPaper, write } from './paper';
import { drawPictures, type Pictures } from './pdf-pictures';
import { drawTable, type Section, type Sheet, writeText } from './pdf-table';

const MARGIN = 50;

type Colour = [red: number, green: number, blue: number];
/** The colours of a title and of the band behind it. */
export interface Look {
  ink: Colour;
  band: Colour;
}
export const PLAIN: Look = { ink: [0, 0, 0], band: [255, 255, 255] };

/** A text, of which "" leaves a gap, a table or pictures. */
export type Block = string | Section | Pictures;

/** Some kept documents hold their tables as lines, with blanks between the columns: these need signs of equal width. */
const isRow = (text: string) => text.length <= 91 && / {3}\S/.test(text);
const writeLine = (sheet: Sheet, text: string) =>
  isRow(text) ? writeText(sheet, text.replaceAll(' ', '\xa0'), 'Courier') : writeText(sheet, text);

/** A document to hand over: texts and tables under a title. */
export function pdf(title: string, blocks: Block[], { ink, band }: Look = PLAIN): Buffer {
  const sheet: Sheet = { paper: newPaper(), margin: MARGIN, size: 9, y: 74 };
  const { paper } = sheet;
  paper.rect(0, 0, 595, 64).fill(band).fillColor(ink);
  write(paper, title, MARGIN, 46, { font: 'Helvetica-Bold', size: 16 });
  paper.fillColor('black');
  for (const block of blocks) {
    if (typeof block === 'string') writeLine(sheet, block);
    else if ('pictures' in block) drawPictures(sheet, block);
    else drawTable(sheet, block, true);
  }
  return bytesOf(paper);
}

/** The upper half of such a document as a picture. Its texts hold no markup. */
export function drawing(title: string, lines: string[], sums: [name: string, amount: string][], { ink, band }: Look): Buffer {
  const texts = lines.map((line, index) => `<text x="50" y="${83 + index * 13}">${line}</text>`);
  const rows = sums.map(([name, amount], index) => {
    const y = 96 + (lines.length + index) * 15;
    return `<text x="50" y="${y}">${name}</text><text x="545" y="${y}" text-anchor="end">${amount}</text>`;
  });
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 595 420" font-family="Helvetica, Arial, sans-serif" font-size="9">
<path fill="#fff" d="M0 0h595v420H0z"/><path fill="rgb(${band.join()})" d="M0 0h595v64H0z"/>
<text x="50" y="46" font-size="16" font-weight="bold" fill="rgb(${ink.join()})">${title}</text>${texts.join('')}${rows.join('')}</svg>`,
  );
}
