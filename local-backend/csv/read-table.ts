import Papa from 'papaparse';
import { textOfCell } from '#rules/files/csv';
import { NamingRefusal, Refusal } from '../engine/errors';

export interface Row {
  /** As in a spreadsheet: the row with the column names is 1. */
  number: number;
  cells: string[];
}
export interface Table {
  columns: string[];
  rows: Row[];
  /** Whether semicolons separate the cells. Such files come from countries with decimal commas, where "1.234" may mean 1234. */
  hasSemicolons: boolean;
}

/** The characters 80 to 9F of windows-1252, because the decoder of some versions of Node leaves them out. */
const WINDOWS_1252 = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';
/** Three accented letters in a row. Words in Latin letters don't have them, so the file is written in another alphabet. */
const OTHER_ALPHABET = /[À-ÿ]{3}/;

function textOf(bytes: Buffer): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes.includes(0)) throw new Refusal("This file isn't a table. Please save it as CSV in your spreadsheet program");
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    const text = bytes.toString('latin1').replace(/[\x80-\x9f]/g, (character) => WINDOWS_1252[character.charCodeAt(0) - 0x80]!);
    if (OTHER_ALPHABET.test(text)) throw new Refusal('The letters of this file can\'t be read. Please save it as "CSV UTF-8"');
    return text;
  }
}

/** "Part name", "part_name" and "PART NAME" are the same column. */
export const plainName = (column: string) => column.toLowerCase().replace(/[^\p{L}\d]/gu, '');

/**
 * Makes all line ends the same, because a file that was put together from others may have several kinds. Line breaks within quotation marks
 * stay.
 */
const unifyLineEnds = (text: string, delimiter: string) =>
  text.replace(new RegExp(`(?<=^|[${delimiter}\r\n])"[^"]*(?:""[^"]*)*"|\r\n?`, 'g'), (found) => (found[0] === '"' ? found : '\n'));

/** Reads the table of a file, whatever its encoding and separator. Refuses the file with the reason if it isn't a table. */
export function readTable(bytes: Buffer, isColumn: (name: string) => boolean): Table {
  const text = textOf(bytes);
  if (!text.trim()) throw new Refusal('The file is empty');
  const countColumns = (delimiter: string) => Papa.parse<string[]>(text, { delimiter, preview: 1 }).data[0]!.filter(isColumn).length;
  const [delimiter] = [',', ';', '\t', '|'].sort((a, b) => countColumns(b) - countColumns(a));

  const { data, errors } = Papa.parse<string[]>(unifyLineEnds(text, delimiter!), { delimiter, newline: '\n' });
  const error = errors.find(({ type }) => type === 'Quotes');
  if (error) throw new NamingRefusal('Row {{row}} has an extra or a missing quotation mark', { row: error.row! + 1 });
  const [columns = [], ...rest] = data.map((cells) => cells.map(textOfCell));
  const rows = rest.map((cells, index) => ({ number: index + 2, cells })).filter(({ cells }) => cells.some((cell) => cell.trim()));
  return { columns, rows, hasSemicolons: delimiter === ';' };
}
