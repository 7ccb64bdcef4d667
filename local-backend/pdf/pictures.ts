import { PNG } from 'pngjs';
import { type Colour, newPaper, drawImage, type Type, WHITE } from './paper';
import { leftOf, linesIn, put, roomOf, type Sheet, turnPage } from './sheet';

export interface Picture {
  caption: string;
  address: string;
  /** A JPEG or PNG file. Other files can't be drawn, so the document contains their address. */
  bytes?: Buffer;
}
export interface Pictures {
  pictures: Picture[];
}

const ROW = 3;
const GAP = 12;
const HEIGHT = 125;
const CAPTION: Type = { font: 'Helvetica', size: 8 };
const LEADING = 10;

/** Tries the picture in a document of its own, because a damaged picture would leave the real document unfinished. */
export function isDrawable(picture?: Picture): picture is Picture & { bytes: Buffer } {
  try {
    if (picture?.bytes) drawImage(newPaper(), picture.bytes, 0, 0, [HEIGHT, HEIGHT]);
    return !!picture?.bytes;
  } catch {
    return false;
  }
}

/** How light a picture is, and how much of its area is opaque. Both from 0 to 1. */
function looksOf(bytes: Buffer): { light: number; cover: number } {
  const { data } = PNG.sync.read(bytes, { checkCRC: false });
  let [light, seen] = [0, 0];
  for (let at = 0; at < data.length; at += 4) {
    const alpha = data[at + 3]!;
    light += ((data[at]! + data[at + 1]! + data[at + 2]!) / 3) * alpha;
    seen += alpha;
  }
  return { light: light / seen / 255, cover: (seen * 4) / data.length / 255 };
}

/**
 * The background colour that a logo needs to be visible, if any. `ink` is the colour of the texts next to it, which is white on a dark
 * band.
 */
export function plateOf(bytes: Buffer, ink: Colour): Colour | undefined {
  const isDark = ink.join() === WHITE.join();
  const { light, cover } = bytes[0] === 0xff ? { light: 0, cover: 1 } : looksOf(bytes);
  if (isDark) return light > 0.67 ? undefined : WHITE;
  // a logo that fills its area has a background of its own
  return light > 0.9 && cover < 0.8 ? ink : undefined;
}

export function drawPictures(sheet: Sheet, { pictures }: Pictures): void {
  const { paper, isFromRight } = sheet;
  const room = roomOf(sheet);
  const writeLines = (lines: string[], start: number, width: number) => {
    for (const [index, line] of lines.entries()) put(sheet, line, [start, width], sheet.y + LEADING * (index + 1), CAPTION);
  };

  const drawable: Picture[] = pictures.filter(isDrawable);
  const width = (room - GAP * (ROW - 1)) / ROW;
  for (let first = 0; first < drawable.length; first += ROW) {
    const row = drawable
      .slice(first, first + ROW)
      .map((picture) => ({ ...picture, lines: linesIn(sheet, picture.caption, width, CAPTION) }));
    const height = Math.max(...row.map(({ lines }) => lines.length)) * LEADING;
    turnPage(sheet, height + HEIGHT + 2 * GAP);
    sheet.y += GAP / 2;
    for (const [index, { bytes, lines }] of row.entries()) {
      const start = index * (width + GAP);
      writeLines(lines, start, width);
      drawImage(paper, bytes!, leftOf(sheet, start, width), sheet.y + height + 4, [width, HEIGHT], isFromRight);
    }
    sheet.y += height + HEIGHT + GAP;
  }

  for (const { caption, address } of pictures.filter((picture) => !drawable.includes(picture))) {
    const lines = linesIn(sheet, [caption, address].filter(Boolean).join(': '), room, CAPTION);
    const height = lines.length * LEADING + 4;
    turnPage(sheet, height);
    writeLines(lines, 0, room);
    if (/^https?:/.test(address)) paper.link(sheet.margin, sheet.y, room, height, address);
    sheet.y += height;
  }
}
