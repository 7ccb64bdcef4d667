import { createRequire } from 'node:module';
import bidiFactory from 'bidi-js';
import PDFDocument from 'pdfkit';
import { escaped } from '../engine/markup';

export type Colour = [red: number, green: number, blue: number];
export const INK: Colour = [18, 33, 58];
export const WHITE: Colour = [255, 255, 255];

export type Paper = PDFKit.PDFDocument;
export const newPaper = (layout: 'portrait' | 'landscape' = 'portrait', size: 'A4' | [width: number, height: number] = 'A4'): Paper =>
  // named because pdfkit's usual font has a large table: reading it takes longer than a short document, which may not need it
  new PDFDocument({ size, margin: 0, layout, font: 'Courier', bufferPages: true });

/** What was drawn on the first page, as SVG, of papers that somebody wants to see as a picture. */
const drawings = new WeakMap<Paper, string[]>();
export const asPicture = (paper: Paper) => drawings.set(paper, []);
const sketch = (paper: Paper, tag: () => string) => paper.bufferedPageRange().count === 1 && drawings.get(paper)?.push(tag());
/** A part of that page, from its top. */
export const pictureOf = (paper: Paper, width: number, height: number): Buffer =>
  Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" style="white-space:pre" font-family="Helvetica, Arial, sans-serif"><path fill="#fff" d="M0 0h${width}v${height}H0z"/>${drawings.get(paper)!.join('')}</svg>`,
  );

/** Ends each page, once it is known how many there are. */
export type Foot = (paper: Paper, page: number, count: number) => void;
const numbered: Foot = (paper, page, count) =>
  count > 1 && write(paper, `${page} / ${count}`, paper.page.width - 72, paper.page.height - 20, { font: 'Helvetica', size: 8 });

/** The finished file. All of it is there at once: nothing that these documents hold has to be waited for. */
export function bytesOf(paper: Paper, foot = numbered): Buffer {
  const { count } = paper.bufferedPageRange();
  for (let page = 0; page < count; page++) {
    paper.switchToPage(page);
    foot(paper, page + 1, count);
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
  colour?: Colour;
}

/** What every reader of PDF files has a font for. */
const WESTERN = /^[\x20-\x7e\xa0-\xffŒœŠšŸŽžƒˆ˜–—‘’‚“”„†‡•…‰‹›€™]*$/;
const { resolve } = createRequire(import.meta.url);
const source = (family: string, part: string) => resolve(`@fontsource/${family}/files/${family}-${part}-400-normal.woff`);
const noto = (part: string) => source(`noto-sans-${part}`, part);
/** The fonts of other signs. A file brings along those that it needs, and of these what it shows. */
const FONTS = [
  { signs: /[\u0600-\u06ff\u0750-\u077f\ufb50-\ufdff\ufe70-\ufefc]/, file: source('ibm-plex-sans-arabic', 'arabic') },
  { signs: /[\u0900-\u097f]/, file: source('ibm-plex-sans-devanagari', 'devanagari') },
  {
    signs:
      /[\u0100-\u0130\u0132-\u0151\u0154-\u017f\u01a0\u01a1\u01af\u01b0\u0218-\u021b\u1e80-\u1e85\u1e9e\u20a6\u20a8-\u20ab\u20b9\u20ba\u20bd]/,
    file: source('ibm-plex-sans', 'latin-ext'),
  },
  { signs: /[\u0131\u2032\u2033\u2122\u2191\u2193\u2212]/, file: source('ibm-plex-sans', 'latin') },
  { signs: /[\u1ea0-\u1ef9]/, file: source('ibm-plex-sans', 'vietnamese') },
  { signs: /[\u0384-\u03ce]/, file: source('ibm-plex-sans', 'greek') },
  { signs: /[\u0400-\u045f\u0490\u0491\u2116]/, file: source('ibm-plex-sans', 'cyrillic') },
  { signs: /[\u0980-\u09ff]/, file: noto('bengali') },
  { signs: /[\u0a00-\u0a7f]/, file: noto('gurmukhi') },
  { signs: /[\u0a80-\u0aff]/, file: noto('gujarati') },
  { signs: /[\u0b00-\u0b7f]/, file: noto('oriya') },
  { signs: /[\u0b80-\u0bff]/, file: noto('tamil') },
  { signs: /[\u0c00-\u0c7f]/, file: noto('telugu') },
  { signs: /[\u0c80-\u0cff]/, file: noto('kannada') },
  { signs: /[\u0d00-\u0d7f]/, file: noto('malayalam') },
  { signs: /[\u0d80-\u0dff]/, file: noto('sinhala') },
  { signs: /[\u0e00-\u0e7f]/, file: noto('thai') },
];
/** They only tell in which direction others run. */
const UNSEEN = /[\u061c\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]/;
const JOINER = /[\u200c\u200d]/;
const isWestern = (text: string) => WESTERN.test(text);
const fontOf = (sign: string) => (isWestern(sign) ? '' : FONTS.find(({ signs }) => signs.test(sign))?.file);

/** Letters of West Africa that are no other one with a mark, and signs that people type into remarks. */
const NEAREST = new Map(
  'Ɓ:B ɓ:b Ɗ:D ɗ:d Ɛ:E ɛ:e Ƙ:K ƙ:k Ɔ:O ɔ:o Ƴ:Y ƴ:y ≤:<= ≥:>= →:->'.split(' ').map((pair) => pair.split(':') as [string, string]),
);
/** No font here has them. Joiners make one emoji out of several. */
const EMOJI = /[\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Regional_Indicator}\ufe0f\u20e3]/u;
/** Stands for an emoji until it is taken out, together with one of the blanks around it. */
const GAP = '\ue000';
const GAPS = /(?<=^| )\ue000[\ue000\u200d]* ?|\ue000[\ue000\u200d]*/g;

/** A letter that no font has stands without its accent: "Kovář" as "Kovar". */
function printable(sign: string): string {
  if (fontOf(sign) !== undefined || UNSEEN.test(sign)) return sign;
  if (EMOJI.test(sign)) return GAP;
  const base = NEAREST.get(sign) ?? sign.normalize('NFD')[0]!;
  return fontOf(base) === undefined ? '?' : base;
}

const bidi = bidiFactory();
interface Run {
  text: string;
  /** The file of the font. Missing: the font of the text around it. */
  file?: string;
}
/** A line from left to right, cut where the font or the direction changes. */
export function runsOf(written: string): Run[] {
  if (isWestern(written)) return [{ text: written }];
  const line = Array.from(written.normalize('NFC'), printable).join('').replace(GAPS, '');
  const embedding = bidi.getEmbeddingLevels(line);
  const mirrored = bidi.getMirroredCharactersMap(line, embedding.levels);
  const runs: { file: string; level: number; places: number[] }[] = [];
  for (const place of bidi.getReorderedIndices(line, embedding)) {
    const last = runs.at(-1);
    // it says whether the letters beside it join
    if (last?.file && JOINER.test(line[place]!)) last.places.push(place);
    if (UNSEEN.test(line[place]!)) continue;
    const [file, level] = [fontOf(line[place]!)!, embedding.levels[place]!];
    if (last?.file === file && last.level === level) last.places.push(place);
    else runs.push({ file, level, places: [place] });
  }
  return runs.map(({ file, places }) => {
    // a font that joins letters turns them around by itself
    const ordered = file ? places.sort((a, b) => a - b) : places;
    return { file, text: ordered.map((place) => mirrored.get(place) ?? line[place]!).join('') };
  });
}

/** The Arabic font turns around all that it sets, also figures, though these are read from the left. */
const asSet = ({ text, file }: Run) => (file === FONTS[0]!.file && !/\p{L}/u.test(text) ? Array.from(text).reverse().join('') : text);
const inFont = (paper: Paper, file: string | undefined, { font, size }: Type) =>
  paper.font((font === 'Helvetica-Bold' ? file?.replace('-400-', '-600-') : file) || font, size);
const widthOfRun = (paper: Paper, { text, file }: Run, type: Type) => inFont(paper, file, type).widthOfString(text);
/** By font and text. A table asks several times: for its columns, for its lines and to set them. */
const widths = new WeakMap<Paper, Map<string, number>>();
export function widthOf(paper: Paper, line: string, type: Type): number {
  const existing = widths.get(paper) ?? new Map<string, number>();
  if (!existing.size) widths.set(paper, existing);
  const key = `${type.font} ${type.size} ${line}`;
  const width = existing.get(key) ?? runsOf(line).reduce((sum, run) => sum + widthOfRun(paper, run, type), 0);
  existing.set(key, width);
  return width;
}

/** In which colour each page goes on. Setting it anew for each text would take longer than writing it. */
const inks = new WeakMap<object, Colour>();
function dip(paper: Paper, colour: Colour): void {
  if (inks.get(paper.page) !== colour) paper.fillColor(colour);
  inks.set(paper.page, colour);
}

/** Writes a line onto its baseline. */
export function write(paper: Paper, line: string, x: number, y: number, type: Type): void {
  const { font, size, colour = INK } = type;
  for (const run of runsOf(line)) {
    const { file, text } = run;
    const weight = font === 'Helvetica-Bold' ? ' font-weight="bold"' : '';
    dip(paper, colour);
    inFont(paper, file, type).text(asSet(run), x, y, { lineBreak: false, baseline: 'alphabetic' });
    // whoever looks at it may have other fonts, of other widths
    const length = paper.x - x;
    sketch(
      paper,
      () =>
        `<text x="${x}" y="${y}" font-size="${size}"${weight} textLength="${length}" lengthAdjust="spacingAndGlyphs" fill="rgb(${colour.join()})">${escaped(text)}</text>`,
    );
    // the next piece begins where this one ended
    x = paper.x;
  }
}

export function fill(paper: Paper, x: number, y: number, width: number, height: number, colour: Colour): void {
  sketch(paper, () => `<path fill="rgb(${colour.join()})" d="M${x} ${y}h${width}v${height}h${-width}z"/>`);
  dip(paper, colour);
  paper.rect(x, y, width, height).fill();
}

/** How large a picture becomes in a place, at its own proportions. */
export function sizeWithin(paper: Paper, bytes: Buffer, [most, highest]: [number, number]): [width: number, height: number] {
  // its types lack this
  const { width, height } = (paper as Paper & { openImage(bytes: Buffer): { width: number; height: number } }).openImage(bytes);
  const scale = Math.min(most / width, highest / height);
  return [width * scale, height * scale];
}

/** A picture at its own proportions, at one end of the place that it gets. */
export function place(paper: Paper, bytes: Buffer, x: number, y: number, [width, height]: [number, number], isAtRight = false): void {
  const type = bytes[0] === 0xff ? 'jpeg' : 'png';
  const way = `${isAtRight ? 'xMax' : 'xMin'}YMin`;
  sketch(
    paper,
    () =>
      `<image x="${x}" y="${y}" width="${width}" height="${height}" preserveAspectRatio="${way}" href="data:image/${type};base64,${bytes.toString('base64')}"/>`,
  );
  paper.image(bytes, x, y, { fit: [width, height], align: isAtRight ? 'right' : undefined });
}
