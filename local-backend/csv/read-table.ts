import Papa from 'papaparse';
import { textOfCell } from '#rules/files/csv';
import { Refusal } from '../engine/errors';

export interface Row {
  /** As a spreadsheet counts: the row of the column names is 1. */
  number: number;
  cells: string[];
}
export interface Table {
  columns: string[];
  rows: Row[];
  /** In such files "1.234" may be a thousand: the decimal sign where they come from is a comma. */
  hasSemicolons: boolean;
}

/** What stands at 80 to 9F in windows-1252; the decoder of some versions of Node leaves it out. */
const SIGNS = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';
/** Accents don't follow each other in words with Latin letters: these are letters of another alphabet. */
const OTHER_ALPHABET = /[À-ÿ]{3}/;

function textOf(bytes: Buffer): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes.includes(0)) throw new Refusal('This file is no table: save it as CSV in your spreadsheet program');
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    const text = bytes.toString('latin1').replace(/[\x80-\x9f]/g, (sign) => SIGNS[sign.charCodeAt(0) - 0x80]!);
    if (OTHER_ALPHABET.test(text)) throw new Refusal('The letters of this file can not be read: save it as "CSV UTF-8"');
    return text;
  }
}

/** "Part name", "part_name" and "PART NAME" are one column. */
export const plainName = (column: string) => column.toLowerCase().replace(/[^\p{L}\d]/gu, '');

/** Lines may end in several ways, as in a file that was put together from others. What stands in quotation marks is no end of a line. */
const withPlainEnds = (text: string, delimiter: string) =>
  text.replace(new RegExp(`(?<=^|[${delimiter}\r\n])"[^"]*(?:""[^"]*)*"|\r\n?`, 'g'), (found) => (found[0] === '"' ? found : '\n'));

/** The table of a file, whatever its letters and its separator; refused with the reason if it is none. */
export function readTable(bytes: Buffer, isColumn: (name: string) => boolean): Table {
  const text = textOf(bytes);
  if (!text.trim()) throw new Refusal('The file is empty');
  const known = (delimiter: string) => Papa.parse<string[]>(text, { delimiter, preview: 1 }).data[0]!.filter(isColumn).length;
  const [delimiter] = [',', ';', '\t', '|'].sort((a, b) => known(b) - known(a));

  const { data, errors } = Papa.parse<string[]>(withPlainEnds(text, delimiter!), { delimiter, newline: '\n' });
  const error = errors.find(({ type }) => type === 'Quotes');
  if (error) throw new Refusal(`Row ${error.row! + 1} has a quotation mark too many or too few`);
  const [columns = [], ...rest] = data.map((cells) => cells.map(textOfCell));
  const rows = rest.map((cells, index) => ({ number: index + 2, cells })).filter(({ cells }) => cells.some((cell) => cell.trim()));
  return { columns, rows, hasSemicolons: delimiter === ';' };
}
