import { Worker } from 'node:worker_threads';
import type { Store, StoredFile } from './store';

/** Generates files from stored records, without changing any. */
type Making<A> = (store: Store, requested: A) => StoredFile[];
const makings = new Map<string, Making<never>>();

export interface Question {
  id: number;
  name: string;
  asked: unknown;
}
export interface Outcome {
  id: number;
  files?: StoredFile[];
  error?: Error;
}

/**
 * Generates slow files in a worker thread, so that other requests don't wait. Data in memory, as in tests, can't be read by another thread,
 * so its files are generated directly.
 */
export function beside<A>(name: string, make: Making<A>) {
  makings.set(name, make);
  return async (store: Store, requested: A): Promise<StoredFile[]> => {
    const { dataFile } = store;
    if (!dataFile) return make(store, requested);
    const running = [...helpers].find((helper) => helper.store === store && helper.name === name);
    return (running ?? new Helper(store, dataFile, name)).make(requested);
  };
}

/** Runs in the worker thread. */
export const makeFiles = (store: Store, { name, asked }: Question): StoredFile[] =>
  // a transaction, so that changes made meanwhile aren't visible
  store.atOnce(() => (makings.get(name) as Making<unknown>)(store, asked));

const helpers = new Set<Helper>();

/** In ms. An idle thread is ended, because it keeps the memory of all records that it has read. */
const IDLE_MS = 60_000;

/**
 * A worker thread for one kind of file, so that documents don't wait for large archives. Started on demand. Handles one request at a time.
 */
class Helper {
  private readonly thread: Worker;
  private readonly open = new Map<number, { resolve: (files: StoredFile[]) => void; reject: (error: Error) => void }>();
  private last = 0;
  private rest?: NodeJS.Timeout;

  constructor(
    readonly store: Store,
    dataFile: string,
    readonly name: string,
  ) {
    const code = new URL('./beside-thread.mjs', import.meta.url);
    this.thread = new Worker(code, { execArgv: [], workerData: dataFile });
    // doesn't keep the process running
    this.thread.unref();
    this.thread.on('message', (outcome: Outcome) => this.take(outcome));
    this.thread.on('error', (error) => this.fail(error));
    this.thread.on('exit', () => this.fail(new Error('The thread has ended')));
    helpers.add(this);
  }

  make(requested: unknown): Promise<StoredFile[]> {
    clearTimeout(this.rest);
    const id = ++this.last;
    this.thread.postMessage({ id, name: this.name, asked: requested } satisfies Question);
    return new Promise((resolve, reject) => this.open.set(id, { resolve, reject }));
  }

  private take({ id, files = [], error }: Outcome): void {
    const asker = this.open.get(id);
    this.open.delete(id);
    if (!this.open.size) this.rest = setTimeout(() => void this.end(), IDLE_MS).unref();
    if (error) asker?.reject(error);
    // buffers are transferred as plain Uint8Arrays
    else
      asker?.resolve(files.map((file) => ({ ...file, bytes: Buffer.from(file.bytes.buffer, file.bytes.byteOffset, file.bytes.length) })));
  }

  /** Rejects all open requests. The next one starts a new thread. */
  private fail(error: Error): void {
    helpers.delete(this);
    for (const { reject } of this.open.values()) reject(error);
    this.open.clear();
  }

  /** Ends the thread. Open requests stay unanswered, because their callers end as well. */
  async end(): Promise<void> {
    helpers.delete(this);
    this.open.clear();
    await this.thread.terminate();
  }
}

export async function endBeside(store: Store): Promise<void> {
  await Promise.all([...helpers].filter((helper) => helper.store === store).map((helper) => helper.end()));
}
