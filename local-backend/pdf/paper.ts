import { createRequire } from 'node:module';
import bidiFactory from 'bidi-js';
import PDFDocument from 'pdfkit';
import { escaped } from '../engine/markup';

export type Colour = [red: number, green: number, blue: number];
export const INK: Colour = [18, 33, 58];
export const WHITE: Colour = [255, 255, 255];

export type Paper = PDFKit.PDFDocument;
export const newPaper = (layout: 'portrait' | 'landscape' = 'portrait', size: 'A4' | [width: number, height: number] = 'A4'): Paper =>
  // without this font, pdfkit would load a larger one, which takes longer than to create a short document that may not need it
  new PDFDocument({ size, margin: 0, layout, font: 'Courier', bufferPages: true });

/** The SVG elements of the first page, for documents that are shown as a picture. */
const pictures = new WeakMap<Paper, string[]>();
/** Also draws the first page as an SVG picture, see `pictureOf`. Called before anything is drawn. */
export const startPicture = (paper: Paper) => pictures.set(paper, []);
const addToPicture = (paper: Paper, tag: () => string) => paper.bufferedPageRange().count === 1 && pictures.get(paper)?.push(tag());
/** The upper part of the first page as an SVG picture. */
export const pictureOf = (paper: Paper, width: number, height: number): Buffer =>
  Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" style="white-space:pre" font-family="Helvetica, Arial, sans-serif"><path fill="#fff" d="M0 0h${width}v${height}H0z"/>${pictures.get(paper)!.join('')}</svg>`,
  );

/** Draws the footer of a page. Called last, when the number of pages is known. */
export type Footer = (paper: Paper, page: number, count: number) => void;
const pageNumbers: Footer = (paper, page, count) =>
  count > 1 && write(paper, `${page} / ${count}`, paper.page.width - 72, paper.page.height - 20, { font: 'Helvetica', size: 8 });

/** Returns the finished file. It can be read at once, because nothing in these documents is loaded later. */
export function bytesOf(paper: Paper, footer = pageNumbers): Buffer {
  const { count } = paper.bufferedPageRange();
  for (let page = 0; page < count; page++) {
    paper.switchToPage(page);
    footer(paper, page + 1, count);
  }
  paper.end();
  // depending on its version, Node returns everything in one read, or only what one write added
  const pieces: Buffer[] = [];
  for (let piece; (piece = paper.read() as Buffer | null);) pieces.push(piece);
  return Buffer.concat(pieces);
}

export interface TextStyle {
  font: 'Courier' | 'Helvetica' | 'Helvetica-Bold';
  size: number;
  colour?: Colour;
}

/** The characters of the standard fonts, which every PDF reader has. */
const WESTERN = /^[\x20-\x7e\xa0-\xffŒœŠšŸŽžƒˆ˜–—‘’‚“”„†‡•…‰‹›€™]*$/;
const { resolve } = createRequire(import.meta.url);
const source = (family: string, part: string) => resolve(`@fontsource/${family}/files/${family}-${part}-400-normal.woff`);
const noto = (part: string) => source(`noto-sans-${part}`, part);
/** The fonts for other characters. A file includes only the fonts that it needs, with only the characters that it shows. */
const FONTS = [
  { characters: /[\u0600-\u06ff\u0750-\u077f\ufb50-\ufdff\ufe70-\ufefc]/, file: source('ibm-plex-sans-arabic', 'arabic') },
  { characters: /[\u0900-\u097f]/, file: source('ibm-plex-sans-devanagari', 'devanagari') },
  {
    characters:
      /[\u0100-\u0130\u0132-\u0151\u0154-\u017f\u01a0\u01a1\u01af\u01b0\u0218-\u021b\u1e80-\u1e85\u1e9e\u20a6\u20a8-\u20ab\u20b9\u20ba\u20bd]/,
    file: source('ibm-plex-sans', 'latin-ext'),
  },
  { characters: /[\u0131\u2032\u2033\u2122\u2191\u2193\u2212]/, file: source('ibm-plex-sans', 'latin') },
  { characters: /[\u1ea0-\u1ef9]/, file: source('ibm-plex-sans', 'vietnamese') },
  { characters: /[\u0384-\u03ce]/, file: source('ibm-plex-sans', 'greek') },
  { characters: /[\u0400-\u045f\u0490\u0491\u2116]/, file: source('ibm-plex-sans', 'cyrillic') },
  { characters: /[\u0980-\u09ff]/, file: noto('bengali') },
  { characters: /[\u0a00-\u0a7f]/, file: noto('gurmukhi') },
  { characters: /[\u0a80-\u0aff]/, file: noto('gujarati') },
  { characters: /[\u0b00-\u0b7f]/, file: noto('oriya') },
  { characters: /[\u0b80-\u0bff]/, file: noto('tamil') },
  { characters: /[\u0c00-\u0c7f]/, file: noto('telugu') },
  { characters: /[\u0c80-\u0cff]/, file: noto('kannada') },
  { characters: /[\u0d00-\u0d7f]/, file: noto('malayalam') },
  { characters: /[\u0d80-\u0dff]/, file: noto('sinhala') },
  { characters: /[\u0e00-\u0e7f]/, file: noto('thai') },
];
/** Invisible characters, most of which only set the direction of the text around them. */
const INVISIBLE = /[\u061c\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]/;
const JOINER = /[\u200c\u200d]/;
const isWestern = (text: string) => WESTERN.test(text);
const fontOf = (character: string) => (isWestern(character) ? '' : FONTS.find(({ characters }) => characters.test(character))?.file);

/** Replaces West African letters that aren't a letter with an accent, and symbols that users type into remarks. */
const NEAREST = new Map(
  'Ɓ:B ɓ:b Ɗ:D ɗ:d Ɛ:E ɛ:e Ƙ:K ƙ:k Ɔ:O ɔ:o Ƴ:Y ƴ:y ≤:<= ≥:>= →:->'.split(' ').map((pair) => pair.split(':') as [string, string]),
);
/** No font here contains them. Joiners combine several emoji into one. */
const EMOJI = /[\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Regional_Indicator}\ufe0f\u20e3]/u;
/** Takes the place of an emoji until it is removed, together with one of the spaces around it. */
const GAP = '\ue000';
const GAPS = /(?<=^| )\ue000[\ue000\u200d]* ?|\ue000[\ue000\u200d]*/g;

/** A letter that no font contains is printed without its accent: "Ḥasan" as "Hasan". */
function printable(character: string): string {
  if (fontOf(character) !== undefined || INVISIBLE.test(character)) return character;
  if (EMOJI.test(character)) return GAP;
  const base = NEAREST.get(character) ?? character.normalize('NFD')[0]!;
  return fontOf(base) === undefined ? '?' : base;
}

const bidi = bidiFactory();
interface Run {
  text: string;
  /** The file of the font. Without it, the standard font is used. */
  file?: string;
}
/** Splits a line where the font or the direction changes. The parts are in the order in which they are shown, from left to right. */
export function runsOf(written: string): Run[] {
  if (isWestern(written)) return [{ text: written }];
  const line = Array.from(written.normalize('NFC'), printable).join('').replace(GAPS, '');
  const embedding = bidi.getEmbeddingLevels(line);
  const mirrored = bidi.getMirroredCharactersMap(line, embedding.levels);
  const runs: { file: string; level: number; indexes: number[] }[] = [];
  for (const index of bidi.getReorderedIndices(line, embedding)) {
    const last = runs.at(-1);
    // a joiner tells the font whether the letters next to it are joined
    if (last?.file && JOINER.test(line[index]!)) last.indexes.push(index);
    if (INVISIBLE.test(line[index]!)) continue;
    const [file, level] = [fontOf(line[index]!)!, embedding.levels[index]!];
    if (last?.file === file && last.level === level) last.indexes.push(index);
    else runs.push({ file, level, indexes: [index] });
  }
  return runs.map(({ file, indexes }) => {
    // these fonts arrange the letters themselves, so they need them in the order in which they are read
    const ordered = file ? indexes.sort((a, b) => a - b) : indexes;
    return { file, text: ordered.map((index) => mirrored.get(index) ?? line[index]!).join('') };
  });
}

/** The Arabic font reverses every text. Figures are read from left to right, so they are reversed before, to end up in the right order. */
const textForFont = ({ text, file }: Run) => (file === FONTS[0]!.file && !/\p{L}/u.test(text) ? Array.from(text).reverse().join('') : text);
const useFont = (paper: Paper, file: string | undefined, { font, size }: TextStyle) =>
  paper.font((font === 'Helvetica-Bold' ? file?.replace('-400-', '-600-') : file) || font, size);
const widthOfRun = (paper: Paper, { text, file }: Run, style: TextStyle) => useFont(paper, file, style).widthOfString(text);
/**
 * The measured widths, by font and text. A table needs each width several times: for its columns, for its line breaks and to draw the text.
 */
const widths = new WeakMap<Paper, Map<string, number>>();
export function widthOf(paper: Paper, line: string, style: TextStyle): number {
  const cache = widths.get(paper) ?? new Map<string, number>();
  if (!cache.size) widths.set(paper, cache);
  const key = `${style.font} ${style.size} ${line}`;
  const width = cache.get(key) ?? runsOf(line).reduce((sum, run) => sum + widthOfRun(paper, run, style), 0);
  cache.set(key, width);
  return width;
}

/** The current colour of each page. Setting it for each text would take longer than writing the text. */
const currentColours = new WeakMap<object, Colour>();
function setColour(paper: Paper, colour: Colour): void {
  if (currentColours.get(paper.page) !== colour) paper.fillColor(colour);
  currentColours.set(paper.page, colour);
}

/** Writes a line of text. `y` is its baseline. */
export function write(paper: Paper, line: string, x: number, y: number, style: TextStyle): void {
  const { font, size, colour = INK } = style;
  for (const run of runsOf(line)) {
    const { file, text } = run;
    const weight = font === 'Helvetica-Bold' ? ' font-weight="bold"' : '';
    setColour(paper, colour);
    useFont(paper, file, style).text(textForFont(run), x, y, { lineBreak: false, baseline: 'alphabetic' });
    // the browser that shows the picture may have other fonts, with other widths
    const length = paper.x - x;
    addToPicture(
      paper,
      () =>
        `<text x="${x}" y="${y}" font-size="${size}"${weight} textLength="${length}" lengthAdjust="spacingAndGlyphs" fill="rgb(${colour.join()})">${escaped(text)}</text>`,
    );
    // the next part begins where this one ended
    x = paper.x;
  }
}

export function fill(paper: Paper, x: number, y: number, width: number, height: number, colour: Colour): void {
  addToPicture(paper, () => `<path fill="rgb(${colour.join()})" d="M${x} ${y}h${width}v${height}h${-width}z"/>`);
  setColour(paper, colour);
  paper.rect(x, y, width, height).fill();
}

/** The size of a picture that is scaled to fit into an area. */
export function sizeWithin(paper: Paper, bytes: Buffer, [maxWidth, maxHeight]: [number, number]): [width: number, height: number] {
  // pdfkit's types don't include this function
  const { width, height } = (paper as Paper & { openImage(bytes: Buffer): { width: number; height: number } }).openImage(bytes);
  const scale = Math.min(maxWidth / width, maxHeight / height);
  return [width * scale, height * scale];
}

/** Draws a picture scaled to fit into an area, at its left or right edge. */
export function drawImage(paper: Paper, bytes: Buffer, x: number, y: number, [width, height]: [number, number], isAtRight = false): void {
  const format = bytes[0] === 0xff ? 'jpeg' : 'png';
  const alignment = `${isAtRight ? 'xMax' : 'xMin'}YMin`;
  addToPicture(
    paper,
    () =>
      `<image x="${x}" y="${y}" width="${width}" height="${height}" preserveAspectRatio="${alignment}" href="data:image/${format};base64,${bytes.toString('base64')}"/>`,
  );
  paper.image(bytes, x, y, { fit: [width, height], align: isAtRight ? 'right' : undefined });
}
