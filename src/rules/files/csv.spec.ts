import { expect, it } from 'vitest';
import { csv, textOfCell } from './csv';

it.each([
  ['=HYPERLINK("http://x.example")', `"'=HYPERLINK(""http://x.example"")"`],
  ['+91 98450', `"'+91 98450"`],
  ['-1+cmd|x', `"'-1+cmd|x"`],
  ['@SUM(A1)', `"'@SUM(A1)"`],
  ['\t=1', `"'\t=1"`],
  ["'=1", `"''=1"`],
  ["'s Heerenberg", `"'s Heerenberg"`],
  ['-12.50', '"-12.50"'],
  ['-12,50', '"-12,50"'],
  ['5" hose, red', '"5"" hose, red"'],
])('writes a text so that no spreadsheet runs it as a formula, and reads it back: %s', (text, cell) => {
  expect(csv([[text, -3, undefined]])).toBe(`\uFEFF${cell},-3,\r\n`);
  expect(textOfCell(cell.slice(1, -1).replaceAll('""', '"'))).toBe(text);
});
