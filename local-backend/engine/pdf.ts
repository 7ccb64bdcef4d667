const PAGE_LINES = 50;

type Colour = [red: number, green: number, blue: number];
/** Of the title: its colour, and that of a band behind it. */
export interface Look {
  ink: Colour;
  band: Colour;
}
export const PLAIN: Look = { ink: [0, 0, 0], band: [255, 255, 255] };

/**
 * A plain document: a title and lines of signs of equal width, which are smaller where a line has more than 91. Signs outside of western
 * scripts show as "?".
 */
export function pdf(title: string, lines: string[], { ink, band }: Look = PLAIN): Buffer {
  const pages: string[][] = [];
  for (let from = 0; from === 0 || from < lines.length; from += PAGE_LINES) pages.push(lines.slice(from, from + PAGE_LINES));
  const write = (text: string) => `(${text.replace(/[^\x20-\xff]/g, '?').replace(/[\\()]/g, '\\$&')}) Tj`;
  const size = ((9 * 91) / Math.max(91, ...lines.map(({ length }) => length))).toFixed(1);
  const fill = (colour: Colour) => `${colour.map((part) => (part / 255).toFixed(3)).join(' ')} rg`;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${4 + index * 2} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Courier /Encoding /WinAnsiEncoding >>',
    ...pages.flatMap((page, index) => {
      const heading = `${fill(band)} 0 778 595 64 re f ${fill(ink)} BT /F 16 Tf 50 790 Td ${write(title)} 0 g`;
      const text = `${heading} /F ${size} Tf 0 -26 Td 14 TL ${page.map((line) => `${write(line)} T*`).join(' ')} ET`;
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Resources << /Font << /F 3 0 R >> >> /Contents ${5 + index * 2} 0 R >>`,
        `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
      ];
    }),
  ];
  let file = '%PDF-1.4\n';
  const offsets = objects.map((object, index) => {
    const offset = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(offset).padStart(10, '0')} 00000 n \n`;
  });
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${offsets.join('')}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF`;
  return Buffer.from(file, 'latin1');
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
