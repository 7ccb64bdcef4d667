/*
 * Checks which files `readTable` accepts, how it numbers their rows and with which messages it
 * refuses the others. The files are built in memory, and strings become UTF-8 unless a test
 * encodes them itself.
 */
import { expect, it } from 'vitest';
import { readTable } from './read-table';

const isColumn = (name: string) => ['Name', 'Price'].includes(name);
/**
 * The bytes ff fe are the byte order mark of little-endian UTF-16.
 */
const utf16 = (text: string) => Buffer.concat([Buffer.from([0xff, 0xfe]), Buffer.from(text, 'utf16le')]);
const PNG = Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex');

it.each<[what: string, file: string | Buffer, name: string, price: string]>([
  ['commas', 'Name,Price\r\nOil,1\r\n', 'Oil', '1'],
  ['semicolons and decimal commas', 'Name;Price\nOil, thick;1,50', 'Oil, thick', '1,50'],
  ['tabs', 'Name\tPrice\nOil\t1', 'Oil', '1'],
  ['a byte order mark', '\uFEFFName,Price\nÖl فلتر,1', 'Öl فلتر', '1'],
  ['letters in windows-1252', Buffer.from('Name;Price\nH\xfcls\xe9 \x80 5\x94;1', 'latin1'), 'Hülsé € 5”', '1'],
  ['letters in UTF-16', utf16('Name\tPrice\nÖl\t1'), 'Öl', '1'],
  ['quotation marks and line breaks in a cell', 'Name,Price\r\n"5"" hose,\nred",1', '5" hose,\nred', '1'],
  ['an escaped formula', `Name,Price\n"'=1+1",1`, '=1+1', '1'],
])('a table with %s is read', (_what, file, name, price) => {
  // The header is row 1, so the first row of data has number 2.
  expect(readTable(Buffer.from(file), isColumn).rows).toEqual([{ number: 2, cells: [name, price] }]);
});

it('rows keep the number that they have in a spreadsheet', () => {
  const { rows } = readTable(Buffer.from('Name,Price\nA,1\n,\n\n"B\nb",2'), isColumn);
  // The two empty rows are left out but still counted: A is in row 2, rows 3 and 4 are empty, and
  // B is in row 5.
  expect(rows.map(({ number }) => number)).toEqual([2, 5]);
});

it('a file may contain several kinds of line ends', () => {
  // The quotation mark in `C 5"` stays as it is, because the cell doesn't begin with one.
  const { rows } = readTable(Buffer.from('Name,Price\r\nA,1\n"5"" B\r\nb",2\r\nC 5",3\r"D","4"\r\nE,5'), isColumn);
  expect(rows.map(({ cells }) => cells)).toEqual([
    ['A', '1'],
    ['5" B\r\nb', '2'],
    ['C 5"', '3'],
    ['D', '4'],
    ['E', '5'],
  ]);
});

it.each([
  ['no text', '', 'empty'],
  ['only empty lines', '\r\n \r\n', 'empty'],
  ['a picture', PNG, "isn't a table"],
  ['Arabic letters in an old encoding', Buffer.from('Name,Price\n\xe3\xd1\xd4\xcd,1', 'latin1'), 'CSV UTF-8'],
  ['a missing quotation mark', 'Name,Price\nA,1\n"B,2\nC,3', 'Row 3'],
])('a file with %s is refused with the reason', (_what, file, reason) => {
  // `toThrow` with a string only requires the message to contain it.
  expect(() => readTable(Buffer.from(file), isColumn)).toThrow(reason);
});
