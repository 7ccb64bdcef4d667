import { bytesOf, isWestern, newPaper, write } from './paper';

const PAGE_LINES = 50;
const LEFT = 50;
/** Of a sign of Courier. */
const WIDTH = 0.6;

type Colour = [red: number, green: number, blue: number];
/** Of the title: its colour, and that of a band behind it. */
export interface Look {
  ink: Colour;
  band: Colour;
}
export const PLAIN: Look = { ink: [0, 0, 0], band: [255, 255, 255] };

/** A plain document: a title and lines of signs of equal width, smaller where one has more than 91. Two blanks part columns. */
export function pdf(title: string, lines: string[], { ink, band }: Look = PLAIN): Buffer {
  const paper = newPaper();
  const size = (9 * 91) / Math.max(91, ...lines.map(({ length }) => length));
  for (let from = 0; from === 0 || from < lines.length; from += PAGE_LINES) {
    if (from) paper.addPage();
    paper.rect(0, 0, 595, 64).fill(band).fillColor(ink);
    write(paper, title, LEFT, 52, { font: 'Courier', size: 16 });
    paper.fillColor('black');
    for (const [index, line] of lines.slice(from, from + PAGE_LINES).entries())
      // signs of other scripts differ in width: each column begins anew
      for (const part of isWestern(line) ? line.matchAll(/\S.*/g) : line.matchAll(/\S+(?: \S+)*/g))
        write(paper, part[0], LEFT + part.index * WIDTH * size, 78 + index * 14, { font: 'Courier', size });
  }
  return bytesOf(paper);
}

/** The upper half of such a document as a picture. Its texts hold no markup. */
export function drawing(title: string, lines: string[], { ink, band }: Look): Buffer {
  const rows = lines.map((line, index) => `<text x="50" y="${78 + index * 14}" font-size="9">${line}</text>`);
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 595 420" font-family="Courier, monospace">
<style>text { white-space: pre }</style>
<path fill="#fff" d="M0 0h595v420H0z"/><path fill="rgb(${band.join()})" d="M0 0h595v64H0z"/>
<text x="50" y="52" font-size="16" fill="rgb(${ink.join()})">${title}</text>${rows.join('')}</svg>`,
  );
}
