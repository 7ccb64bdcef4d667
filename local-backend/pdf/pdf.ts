import { drawHead, footerOf, type Letterhead, type Look, PLAIN } from './letterhead';
import { startPicture, bytesOf, fill, newPaper, pictureOf, write } from './paper';
import { drawNotes, drawSums, heightOfSums, type Notes, type Sums } from './notes';
import { drawPictures, type Pictures } from './pictures';
import { drawTable, type Section } from './table';
import { type Sheet, writeText } from './sheet';

/** A part of a document. A string is a paragraph, and an empty one leaves a gap. A letterhead must be the first block. */
export type Block = string | Letterhead | Section | Sums | Notes | Pictures;

/** Some stored documents contain tables as lines of text, with spaces between the columns. These need characters of equal width. */
const isTableRow = (text: string) => text.length <= 91 && / {3}\S/.test(text);
const writeLine = (sheet: Sheet, text: string) =>
  isTableRow(text) ? writeText(sheet, text.replaceAll(' ', '\xa0'), 'Courier') : writeText(sheet, text);

/** The title of a document without a letterhead. */
function drawTitle(sheet: Sheet, title: string, { ink, band }: Look): void {
  fill(sheet.paper, 0, 0, 595, 64, band);
  write(sheet.paper, title, sheet.margin, 46, { font: 'Helvetica-Bold', size: 16, colour: ink });
  sheet.y = 74;
}

function draw(sheet: Sheet, title: string, blocks: Block[], look: Look): void {
  for (const [index, block] of blocks.entries()) {
    const next = blocks[index + 1];
    if (typeof block === 'string') writeLine(sheet, block);
    else if ('parties' in block) drawHead(sheet, title, block, look);
    else if ('pictures' in block) drawPictures(sheet, block);
    else if ('sums' in block) drawSums(sheet, block);
    else if ('notes' in block) drawNotes(sheet, block);
    else drawTable(sheet, block, true, typeof next === 'object' && 'sums' in next ? heightOfSums(sheet, next) : 0);
  }
}

/** Returns the document, and the function that draws its footers. */
function drawDocument(title: string, blocks: Block[], look: Look, isPicture = false) {
  const [first] = blocks;
  const head = typeof first === 'object' && 'parties' in first ? first : undefined;
  const paper = newPaper();
  if (isPicture) startPicture(paper);
  const sheet: Sheet = { paper, margin: head ? 36 : 50, size: 9, y: 0, isFromRight: head?.isFromRight, footerHeight: head && 56 };
  if (!head) drawTitle(sheet, title, look);
  draw(sheet, title, blocks, look);
  return { paper, footer: head && footerOf(sheet, head) };
}

/** Creates a document: a letter if the first block is a letterhead, otherwise texts and tables under a title. */
export function pdf(title: string, blocks: Block[], look: Look = PLAIN): Buffer {
  const { paper, footer } = drawDocument(title, blocks, look);
  return bytesOf(paper, footer);
}

/** The upper half of such a document as an SVG picture. */
export const drawing = (title: string, blocks: Block[], look: Look): Buffer =>
  pictureOf(drawDocument(title, blocks, look, true).paper, 595, 420);
