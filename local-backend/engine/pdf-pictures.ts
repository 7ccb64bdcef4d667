import { newPaper, type Type, widthOf, write } from './paper';
import { broken, type Sheet, turned } from './pdf-table';

export interface Picture {
  caption: string;
  address: string;
  /** A JPEG or PNG file. Others can't be drawn: their address stands in the document. */
  bytes?: Buffer;
}
/** Pictures side by side. */
export interface Pictures {
  pictures: Picture[];
}

const ROW = 3;
const GAP = 12;
const HEIGHT = 125;
const CAPTION: Type = { font: 'Helvetica', size: 8 };
const LEADING = 10;

const draw = ({ paper }: Pick<Sheet, 'paper'>, bytes: Buffer, x: number, y: number, width: number) =>
  paper.image(bytes, x, y, { fit: [width, HEIGHT] });

/** Tried on a paper of its own: a damaged picture would leave the whole document unfinished. */
function isDrawable({ bytes }: Picture): boolean {
  try {
    return !!bytes && !!draw({ paper: newPaper() }, bytes, 0, 0, HEIGHT);
  } catch {
    return false;
  }
}

export function drawPictures(sheet: Sheet, { pictures }: Pictures): void {
  const { paper, margin } = sheet;
  const room = paper.page.width - 2 * margin;
  const linesOf = (text: string, width: number) => broken(text, width, (part) => widthOf(paper, part, CAPTION));
  const writeLines = (lines: string[], x: number) => {
    for (const [place, line] of lines.entries()) write(paper, line, x, sheet.y + LEADING * (place + 1), CAPTION);
  };

  const drawable = pictures.filter(isDrawable);
  const width = (room - GAP * (ROW - 1)) / ROW;
  for (let first = 0; first < drawable.length; first += ROW) {
    const row = drawable.slice(first, first + ROW).map((picture) => ({ ...picture, lines: linesOf(picture.caption, width) }));
    const height = Math.max(...row.map(({ lines }) => lines.length)) * LEADING;
    turned(sheet, height + HEIGHT + 2 * GAP);
    sheet.y += GAP / 2;
    for (const [place, { bytes, lines }] of row.entries()) {
      const x = margin + place * (width + GAP);
      writeLines(lines, x);
      draw(sheet, bytes!, x, sheet.y + height + 4, width);
    }
    sheet.y += height + HEIGHT + GAP;
  }

  for (const { caption, address } of pictures.filter((picture) => !drawable.includes(picture))) {
    const lines = linesOf(`${caption}: ${address}`, room);
    const height = lines.length * LEADING + 4;
    turned(sheet, height);
    writeLines(lines, margin);
    if (/^https?:/.test(address)) paper.link(margin, sheet.y, room, height, address);
    sheet.y += height;
  }
}
