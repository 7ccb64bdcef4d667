import Database from 'libsql';
import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { inspect } from 'node:util';

/** Where the service keeps everything. */
export const { DATA_FILE = 'data/velmora.db' } = process.env;
const FOLDER = dirname(DATA_FILE);

/** What people can mend themselves: the terminal shows the message alone. `lasting`: there is no going on with this file. */
export class DataFault extends Error {
  constructor(
    message: string,
    readonly lasting = false,
  ) {
    super(message);
  }
  [inspect.custom]() {
    return this.message;
  }
}

const BACKUP = `Move the folder ${FOLDER} away and put your last backup in its place.`;
export const DAMAGED = new DataFault(`${DATA_FILE} is damaged. ${BACKUP}`, true);
const UNWRITABLE = new DataFault(
  `${DATA_FILE} can't be written. Whoever starts Velmora needs the right to write this file and its folder.`,
);
const FULL = new DataFault(`${DATA_FILE} can't grow: the disk is full. Nothing more is stored until you make room.`);

/** By SQLite's numbers. */
const FAULTS: Record<number, DataFault> = {
  8: UNWRITABLE,
  // also where a limit is set to files or to their owner
  10: new DataFault(
    `${DATA_FILE} can't be read or written: the disk is full or broken. Make room, or move the folder ${FOLDER} to another.`,
  ),
  11: DAMAGED,
  13: FULL,
  14: UNWRITABLE,
  26: new DataFault(`${DATA_FILE} is no data of Velmora. ${BACKUP}`, true),
};

/** The fault of the data file behind an error. Any other error stays as it is. */
export function faultOf(error: unknown): unknown {
  const { code, rawCode, message } = error as Error & { code?: string; rawCode?: number };
  if (code === 'ENOSPC') return FULL;
  // of a file that can't be opened only the message has the number
  const number = rawCode ?? Number(/^ConnectionFailed.* (\d+)"\)$/.exec(message)?.[1]);
  // the upper part has details
  return FAULTS[number % 256] ?? error;
}

/** A service that was told to end takes a moment to do so. */
const PATIENCE = 3000;

/**
 * Two services would refuse each other's changes, so the second one learns here where the first one is. The lock isn't on the data itself,
 * which others may read, and it belongs to the process: it ends with it in any case.
 */
export function lockData(address?: string): { release: () => void } {
  if (DATA_FILE === ':memory:') return { release: () => undefined };
  const addressFile = `${DATA_FILE}-address`;
  try {
    mkdirSync(FOLDER, { recursive: true });
    // SQLite would open a file that can only be read, and fail at the first change
    appendFileSync(DATA_FILE, '');
    const lock = new Database(`${DATA_FILE}-lock`, { timeout: PATIENCE });
    lock.exec('pragma journal_mode = memory; begin immediate');
    if (address) writeFileSync(addressFile, address);
    return { release: () => lock.close() };
  } catch (error) {
    if ((error as { code?: string }).code === 'SQLITE_BUSY')
      throw new DataFault(`Velmora runs on this data already: ${readFileSync(addressFile, 'utf8')}`);
    const fault = faultOf(error);
    throw fault instanceof DataFault ? fault : UNWRITABLE;
  }
}
