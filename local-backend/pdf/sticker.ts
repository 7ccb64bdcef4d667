import { readFileSync } from 'node:fs';
import { bytesOf, type Colour, fill, INK, newPaper, drawImage, type TextStyle, WHITE, widthOf, write } from './paper';
import { breakText } from './sheet';

/** A sticker for the windscreen. */
export interface Sticker {
  plate: string;
  /** The lines that say when the next service is due. */
  due: string[];
  garage: string[];
  strip: string;
}

/** 80 mm in points. */
const WIDTH = 227;
const MARGIN = 16;
const ROOM = WIDTH - 2 * MARGIN;
const ICONS: [number, number] = [82, 24];
const RED: Colour = [223, 49, 30];
const PLATE: TextStyle = { font: 'Helvetica-Bold', size: 20 };
const DUE: TextStyle = { font: 'Helvetica-Bold', size: 11 };
const GARAGE: TextStyle = { font: 'Helvetica', size: 9 };
const STRIP: TextStyle = { font: 'Helvetica-Bold', size: 10, colour: WHITE };

const leadingOf = ({ size }: TextStyle) => size * 1.5;

const picture = (name: string) => readFileSync(new URL(`../../src/assets/icon/${name}.png`, import.meta.url));

/** Looks like the sticker in the app. Its height depends on its texts. */
export function stickerPdf({ plate, due, garage, strip }: Sticker): Buffer {
  // only to measure the texts, because the height of the real document depends on them
  const draft = newPaper();
  const layOut = (texts: string[], style: TextStyle) =>
    texts.flatMap((text) => breakText(text, ROOM, (part) => widthOf(draft, part, style))).map((line) => ({ line, style }));
  const [plates, dues, garages] = [layOut([plate], PLATE), layOut(due, DUE), layOut(garage, GARAGE)];
  const height = 102 + [...plates, ...dues, ...garages].reduce((sum, { style }) => sum + leadingOf(style), 0);

  const paper = newPaper('portrait', [WIDTH, height]);
  paper.image(picture('sticker'), 0, 0, { width: WIDTH, height });
  let y = 14;
  const centre = (lines: typeof dues) => {
    for (const { line, style } of lines) {
      y += leadingOf(style);
      const width = widthOf(paper, line, style);
      write(paper, line, (WIDTH - width) / 2, y, style);
      if (style === PLATE) fill(paper, (WIDTH - width) / 2, y + 3, width, 1.2, INK);
    }
  };
  centre(plates);
  drawImage(paper, picture('due-s'), (WIDTH - ICONS[0]) / 2, y + 11, ICONS);
  y += ICONS[1] + 13;
  centre(dues);
  y += 4;
  centre(garages);
  y += 10;
  fill(paper, MARGIN, y, ROOM, 22, RED);
  centre(layOut([strip], STRIP));
  return bytesOf(paper);
}
