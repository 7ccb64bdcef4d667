import Database from 'libsql';
import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { inspect } from 'node:util';

export const { DATA_FILE = 'data/velmora.db' } = process.env;
const FOLDER = dirname(DATA_FILE);

/**
 * A problem that the user can solve, so the terminal shows only the message, without a stack trace. `lasting`: the service can't continue
 * with this file.
 */
export class DataError extends Error {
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
export const DAMAGED = new DataError(`${DATA_FILE} is damaged. ${BACKUP}`, true);
const UNWRITABLE = new DataError(
  `${DATA_FILE} can't be written. The user who starts Velmora must be allowed to write to this file and its folder.`,
);
const FULL = new DataError(`${DATA_FILE} can't grow: the disk is full. Nothing more is stored until you make room.`);

/** By SQLite's error codes. */
const ERRORS: Record<number, DataError> = {
  8: UNWRITABLE,
  // also if a quota or file size limit is reached
  10: new DataError(
    `${DATA_FILE} can't be read or written: the disk is full or broken. Make room, or move the folder ${FOLDER} to another.`,
  ),
  11: DAMAGED,
  13: FULL,
  14: UNWRITABLE,
  26: new DataError(`${DATA_FILE} is not a Velmora data file. ${BACKUP}`, true),
};

/** Converts an SQLite error to a message for the user. Other errors are returned unchanged. */
export function errorOf(error: unknown): unknown {
  const { code, rawCode, message } = error as Error & { code?: string; rawCode?: number };
  if (code === 'ENOSPC') return FULL;
  // if the file can't be opened, the code is only in the message
  const number = rawCode ?? Number(/^ConnectionFailed.* (\d+)"\)$/.exec(message)?.[1]);
  // the upper bits contain details
  return ERRORS[number % 256] ?? error;
}

/** In ms. A service that is shutting down needs a moment to release the lock. */
const LOCK_TIMEOUT_MS = 3000;

/**
 * Prevents two services from using the same data. The second one shows the address of the first. The lock is on a separate file, so that
 * other programs can still read the data, and it is released when the process ends, even after a crash.
 */
export function lockData(address?: string): { release: () => void } {
  if (DATA_FILE === ':memory:') return { release: () => undefined };
  const addressFile = `${DATA_FILE}-address`;
  try {
    mkdirSync(FOLDER, { recursive: true });
    // SQLite opens a read-only file without an error and fails on the first change
    appendFileSync(DATA_FILE, '');
    const lock = new Database(`${DATA_FILE}-lock`, { timeout: LOCK_TIMEOUT_MS });
    lock.exec('pragma journal_mode = memory; begin immediate');
    if (address) writeFileSync(addressFile, address);
    return { release: () => lock.close() };
  } catch (error) {
    if ((error as { code?: string }).code === 'SQLITE_BUSY')
      throw new DataError(`Velmora is already running with this data: ${readFileSync(addressFile, 'utf8')}`);
    const dataError = errorOf(error);
    throw dataError instanceof DataError ? dataError : UNWRITABLE;
  }
}
