import { createRequire } from 'node:module';
import bidiFactory from 'bidi-js';
import PDFDocument from 'pdfkit';

export type Paper = PDFKit.PDFDocument;
export const newPaper = (layout: 'portrait' | 'landscape' = 'portrait'): Paper =>
  // named because pdfkit's usual font has a large table: reading it takes longer than a short document, which may not need it
  new PDFDocument({ size: 'A4', margin: 0, layout, font: 'Courier', bufferPages: true });
/** The finished file, with its pages numbered. All of it is there at once: nothing that these documents hold has to be waited for. */
export function bytesOf(paper: Paper): Buffer {
  const { count } = paper.bufferedPageRange();
  for (let page = 0; count > 1 && page < count; page++) {
    paper.switchToPage(page);
    write(paper, `${page + 1} / ${count}`, paper.page.width - 72, paper.page.height - 20, { font: 'Helvetica', size: 8 });
  }
  paper.end();
  // how much one read gives is up to Node: everything, or what one write left there
  const pieces: Buffer[] = [];
  for (let piece; (piece = paper.read() as Buffer | null);) pieces.push(piece);
  return Buffer.concat(pieces);
}

export interface Type {
  font: 'Courier' | 'Helvetica' | 'Helvetica-Bold';
  size: number;
}

/** What every reader of PDF files has a font for. */
const WESTERN = /^[\x20-\x7e\xa0-\xff€–—‘’“”•…]*$/;
const { resolve } = createRequire(import.meta.url);
const plex = (family: string, part: string) =>
  resolve(`@fontsource/ibm-plex-sans-${family}/files/ibm-plex-sans-${family}-${part}-400-normal.woff`);
/** The fonts of other signs. A file brings along those that it needs, and of these what it shows. */
const FONTS = [
  { signs: /[\u0600-\u06ff\u0750-\u077f\ufb50-\ufdff\ufe70-\ufefc]/, file: plex('arabic', 'arabic') },
  { signs: /[\u0900-\u097f]/, file: plex('devanagari', 'devanagari') },
  { signs: /[\u0100-\u017f\u0218-\u021b\u20b9]/, file: plex('arabic', 'latin-ext') },
];
const UNSEEN = /[\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]/g;
const isWestern = (text: string) => WESTERN.test(text);
const fontOf = (sign: string) => (isWestern(sign) ? '' : FONTS.find(({ signs }) => signs.test(sign))?.file);

const bidi = bidiFactory();
interface Run {
  text: string;
  /** The file of the font. Missing: the font of the text around it. */
  file?: string;
}
/** A line from left to right, cut where the font or the direction changes. */
export function runsOf(written: string): Run[] {
  if (isWestern(written)) return [{ text: written }];
  const line = Array.from(written.replace(UNSEEN, ''), (sign) => (fontOf(sign) === undefined ? '?' : sign)).join('');
  const embedding = bidi.getEmbeddingLevels(line);
  const mirrored = bidi.getMirroredCharactersMap(line, embedding.levels);
  const runs: { file: string; level: number; places: number[] }[] = [];
  for (const place of bidi.getReorderedIndices(line, embedding)) {
    const [file, level] = [fontOf(line[place]!)!, embedding.levels[place]!];
    const last = runs.at(-1);
    if (last?.file === file && last.level === level) last.places.push(place);
    else runs.push({ file, level, places: [place] });
  }
  return runs.map(({ file, places }) => {
    // a font that joins letters turns them around by itself
    const ordered = file ? places.sort((a, b) => a - b) : places;
    return { file, text: ordered.map((place) => mirrored.get(place) ?? line[place]!).join('') };
  });
}

const widthOfRun = (paper: Paper, { text, file }: Run, { font, size }: Type) => paper.font(file || font, size).widthOfString(text);
export const widthOf = (paper: Paper, line: string, type: Type) =>
  runsOf(line).reduce((width, run) => width + widthOfRun(paper, run, type), 0);

/** Writes a line onto its baseline. */
export function write(paper: Paper, line: string, x: number, y: number, type: Type): void {
  const runs = runsOf(line);
  for (const run of runs) {
    paper.font(run.file || type.font, type.size).text(run.text, x, y, { lineBreak: false, baseline: 'alphabetic' });
    // the next piece begins where this one ended
    x = paper.x;
  }
}
