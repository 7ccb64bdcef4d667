import { PNG } from 'pngjs';
import { type Colour, newPaper, drawImage, type TextStyle, WHITE } from './paper';
import { leftOf, linesIn, writeSpan, roomOf, type Sheet, turnPageIfFull } from './sheet';

export interface Picture {
  caption: string;
  address: string;
  /** A JPEG or PNG file. Other files can't be drawn, so the document contains their address. */
  bytes?: Buffer;
}
export interface Pictures {
  pictures: Picture[];
}

const PER_ROW = 3;
const GAP = 12;
const HEIGHT = 125;
const CAPTION: TextStyle = { font: 'Helvetica', size: 8 };
const LEADING = 10;

/** Whether the picture can be drawn. Tested in a separate document, because a damaged picture would leave the real one unfinished. */
export function isDrawable(picture?: Picture): picture is Picture & { bytes: Buffer } {
  try {
    if (picture?.bytes) drawImage(newPaper(), picture.bytes, 0, 0, [HEIGHT, HEIGHT]);
    return !!picture?.bytes;
  } catch {
    return false;
  }
}

/** How light a PNG picture is, and how much of its area is opaque. Both from 0 to 1. */
function measureLightness(bytes: Buffer): { lightness: number; coverage: number } {
  const { data } = PNG.sync.read(bytes, { checkCRC: false });
  let [lightness, opacity] = [0, 0];
  for (let index = 0; index < data.length; index += 4) {
    const alpha = data[index + 3]!;
    lightness += ((data[index]! + data[index + 1]! + data[index + 2]!) / 3) * alpha;
    opacity += alpha;
  }
  return { lightness: lightness / opacity / 255, coverage: (opacity * 4) / data.length / 255 };
}

/**
 * The background colour that a logo needs to be visible, if any. `ink` is the colour of the texts next to it, which is white on a dark
 * band.
 */
export function plateOf(bytes: Buffer, ink: Colour): Colour | undefined {
  const isDark = ink.join() === WHITE.join();
  const { lightness, coverage } = bytes[0] === 0xff ? { lightness: 0, coverage: 1 } : measureLightness(bytes);
  if (isDark) return lightness > 0.67 ? undefined : WHITE;
  // a logo that fills its area has a background of its own
  return lightness > 0.9 && coverage < 0.8 ? ink : undefined;
}

export function drawPictures(sheet: Sheet, { pictures }: Pictures): void {
  const { paper, isFromRight } = sheet;
  const room = roomOf(sheet);
  const writeLines = (lines: string[], start: number, width: number) => {
    for (const [index, line] of lines.entries()) writeSpan(sheet, line, [start, width], sheet.y + LEADING * (index + 1), CAPTION);
  };

  const drawable: Picture[] = pictures.filter(isDrawable);
  const width = (room - GAP * (PER_ROW - 1)) / PER_ROW;
  for (let first = 0; first < drawable.length; first += PER_ROW) {
    const row = drawable
      .slice(first, first + PER_ROW)
      .map((picture) => ({ ...picture, lines: linesIn(sheet, picture.caption, width, CAPTION) }));
    const height = Math.max(...row.map(({ lines }) => lines.length)) * LEADING;
    turnPageIfFull(sheet, height + HEIGHT + 2 * GAP);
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
    turnPageIfFull(sheet, height);
    writeLines(lines, 0, room);
    if (/^https?:/.test(address)) paper.link(sheet.margin, sheet.y, room, height, address);
    sheet.y += height;
  }
}
