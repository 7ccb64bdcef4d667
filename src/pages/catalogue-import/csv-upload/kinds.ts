import { text } from '#core/words/text';
import type { CsvType } from '#backend/value-types';

/** The kinds of files that can be uploaded, and the types under which the backend lists the uploads. */
const KINDS = {
  parts: 'PART',
  inventory: 'PART',
  services: 'SERVICE',
  custom_part_pricing: 'CUSTOMER_PART_PRICE',
  custom_service_pricing: 'CUSTOMER_SERVICE_PRICE',
  vendor_pricing: 'VENDOR_PRICE',
  outsource_work_history: 'OUTSOURCED_WORK_HISTORY',
} satisfies Record<string, CsvType>;
export type CsvKind = keyof typeof KINDS;

/** Returns undefined if there is no such kind. */
export const kindOf = (type = 'parts') => Object.keys(KINDS).find((kind): kind is CsvKind => kind === type.toLowerCase());
export const csvTypeOf = (kind: CsvKind | undefined): CsvType | undefined => kind && KINDS[kind];

const MAX_FILE_BYTES = 3 * 1024 * 1024;

/** Why a file can't be uploaded. */
export function errorOf(file: Pick<File, 'name' | 'size'> | undefined): string | undefined {
  if (!file) return text('Please choose file to upload');
  if (file.size > MAX_FILE_BYTES) return text('File size cannot be greater than 3MB');
  return !file.name || /.\.csv$/.test(file.name) ? undefined : text('Unsupported file format. Please upload CSV file');
}
