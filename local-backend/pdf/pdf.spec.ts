import { PNG } from 'pngjs';
import { expect, it } from 'vitest';
import { drawnIn, linesOfPdf } from '../engine/testing';
import { INK, runsOf, WHITE } from './paper';
import { pdf } from './pdf';
import { plateOf } from './pictures';
import { breakText } from './sheet';
import { fitColumns, tablePdf } from './table';

it.each([
  ['Oil filter – 12 €', ['Oil filter – 12 €']],
  // the letters stay in the order in which they are read, because their font reverses and joins them
  ['علي (Ali) 12', ['12', ' (', 'Ali', ') ', 'علي']],
  ['राजेश Motors', ['राजेश', ' Motors']],
  ['₹ 5 漢', ['₹', ' 5 ?']],
  ['👩🏽‍🔧 ready 👍 at 5 ✅', ['ready at 5 ']],
  ['✅', []],
  ['ಕನ್ನಡ Ɔkyere', ['ಕನ್ನಡ', ' Okyere']],
  ['Işık Kovář', ['I', 'ş', 'ı', 'k Ková', 'ř']],
])('a line is split by font and direction, and printed from left to right: %s', (line, runs) =>
  expect(runsOf(line).map(({ text }) => text)).toEqual(runs),
);

it.each([
  ['بعد تركيب Brembo brake pads 2 mm and more', 28, '2 mm and more'],
  ['the pads hold after بعد 15000 كم', 24, 'كم 15000'],
])('after a line break, a figure keeps the direction of the word before it: %s', (text, room, last) => {
  const lines = breakText(text, room, (part) => part.length);
  expect(
    runsOf(lines.at(-1)!)
      .map((run) => run.text)
      .join(''),
  ).toBe(last);
});

it('a code before an Arabic text is printed on its right, where reading begins', () => {
  const [line = ''] = breakText('S-2 زيت', 99, (part) => part.length, true);
  expect(runsOf(line).at(-1)).toMatchObject({ text: 'S-2' });
});

it('Arabic figures are printed from left to right, even within an English text', () => {
  // a file lists its characters in the order in which they are drawn
  expect(drawnIn(pdf('Invoice', ['warranty ١٢ months']))).toMatch(/<0661>\s*<0662>/);
});

it('columns fit on the page: long texts break, figures never', () => {
  expect(fitColumns([40, 300, 200, 50], [40, 30, 30, 50], 400)).toEqual([40, 155, 155, 50]);
  expect(fitColumns([40, 60], [40, 30], 400)).toEqual([40, 60]);
  const length = (text: string) => text.length;
  expect(breakText('Shree Ganesh Motors', 12, length)).toEqual(['Shree Ganesh', 'Motors']);
  expect(breakText('one\r\n\ntwo', 12, length)).toEqual(['one', '', 'two']);
  expect(breakText('to someone@example.com', 10, length)).toEqual(['to', 'someone@ex', 'ample.com']);
});

it('the headings of a table are repeated on every page', () => {
  const columns = [
    { name: 'Customer', isFigure: false },
    { name: 'Due', isFigure: true },
  ];
  const rows = Array.from({ length: 60 }, (_, index) => ['A. Sample', `${index}.00`]);
  const lines = linesOfPdf(tablePdf('Invoices', 'March', [{ columns, rows, total: ['Total', '1,770.00'] }]));
  expect(lines.filter((line) => line === 'Customer Due')).toHaveLength(2);
  expect(lines.slice(-2)).toEqual(['Total 1,770.00', '2 / 2']);
});

it('dates stay in one line, even next to many columns with large amounts', () => {
  const texts = ['2031-03-05', '10234', '12034', 'Siti Rahmawati', 'B 1234 XYZ'];
  const amounts = Array.from({ length: 9 }, () => '540,000,000.00');
  const columns = [...texts, ...amounts].map((_, index) => ({ name: 'Name', isFigure: index >= texts.length }));
  const total = ['Total', '', '', '', '', ...amounts];
  const lines = linesOfPdf(tablePdf('Invoices', 'March', [{ columns, rows: [[...texts, ...amounts]], total }]));
  expect(lines.join('\n')).toContain('2031-03-05 ');
});

it('a row that is higher than a page continues on the next one', () => {
  const columns = ['Customer', 'Comment'].map((name) => ({ name, isFigure: false }));
  const words = Array.from({ length: 3000 }, (_, index) => `word${index}`);
  const file = tablePdf('Reviews', 'March', [{ columns, rows: [['A. Sample', words.join(' ')]] }]);
  expect(
    linesOfPdf(file)
      .join(' ')
      .match(/word\d+/g),
  ).toEqual(words);
  const heights = Array.from(drawnIn(file).matchAll(/ ([-\d.]+) Tm/g), ([, y]) => Number(y));
  expect(Math.min(...heights)).toBeGreaterThan(0);
});

it('a long text is broken into lines, and the font size stays the same', () => {
  const sizes = (texts: string[]) =>
    new Set(Array.from(drawnIn(pdf('Invoice', texts)).matchAll(/\/F\d+ ([\d.]+) Tf/g), ([, size]) => size));
  const long = 'Brake pads are worn. '.repeat(60).trim();
  expect(sizes(['Short', long])).toEqual(sizes(['Short']));
  const lines = linesOfPdf(pdf('Invoice', [long, 'End']));
  expect(lines.length).toBeGreaterThan(10);
  expect(lines.slice(1, -1).join(' ')).toBe(long);
});

it('a table that is stored as lines of text keeps its columns', () => {
  const lines = ['Oil'.padEnd(70) + '1.00', 'Horn, left'.padEnd(70) + '2.00'];
  expect(linesOfPdf(pdf('Invoice', lines)).slice(1)).toEqual(lines.map((line) => line.replaceAll(' ', '\xa0')));
});

it.each([
  ['white letters without a background', 255, 0, undefined, INK],
  ['yellow letters without a background', 200, 0, undefined, undefined],
  ['dark letters without a background', 20, 0, WHITE, undefined],
  ['dark letters on white', 20, 255, undefined, undefined],
])('a logo gets a background if it would be hard to see: %s', (_, letters, alpha, onDark, onLight) => {
  const picture = new PNG({ width: 4, height: 1 });
  picture.data.set([letters, letters, letters, 255, ...Array.from({ length: 3 }, () => [255, 255, 255, alpha]).flat()]);
  const logo = PNG.sync.write(picture);
  expect([WHITE, INK].map((ink) => plateOf(logo, ink))).toEqual([onDark, onLight]);
});
