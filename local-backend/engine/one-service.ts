import Database from 'libsql';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/** Where the service keeps everything. */
export const { DATA_FILE = 'data/velmora.db' } = process.env;

/** A service that was told to end takes a moment to do so. */
const PATIENCE = 3000;

/**
 * Two services would refuse each other's changes, so the second one learns here where the first one is. The lock isn't on the data itself,
 * which others may read, and it belongs to the process: it ends with it in any case.
 */
export function lockData(file: string, address?: string): { release: () => void } {
  if (file === ':memory:') return { release: () => undefined };
  mkdirSync(dirname(file), { recursive: true });
  const lock = new Database(`${file}-lock`, { timeout: PATIENCE });
  const addressFile = `${file}-address`;
  try {
    lock.exec('pragma journal_mode = memory; begin immediate');
  } catch (error) {
    if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error;
    throw new Error(`Velmora runs on this data already: ${readFileSync(addressFile, 'utf8')}`, { cause: error });
  }
  if (address) writeFileSync(addressFile, address);
  return { release: () => lock.close() };
}
