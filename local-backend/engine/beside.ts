import { Worker } from 'node:worker_threads';
import type { Store, StoredFile } from './store';

/** Makes files of what is stored, which it only reads. */
type Making<A> = (store: Store, asked: A) => StoredFile[];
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
 * Lets files that take long be made beside the thread that answers, so that they hold up nobody. Data in memory, which a test or a trial
 * has, can't be read from there: then they are made at once.
 */
export function beside<A>(name: string, make: Making<A>) {
  makings.set(name, make);
  return async (store: Store, asked: A): Promise<StoredFile[]> => {
    const { dataFile } = store;
    if (!dataFile) return make(store, asked);
    const running = [...helpers].find((one) => one.store === store && one.name === name);
    return (running ?? new Helper(store, dataFile, name)).make(asked);
  };
}

/** What the other thread does with a question. */
export const makeFiles = (store: Store, { name, asked }: Question): StoredFile[] =>
  // everything as it was at one moment, whatever others store meanwhile
  store.atOnce(() => (makings.get(name) as Making<unknown>)(store, asked));

const helpers = new Set<Helper>();

/** In milliseconds. A thread that has read years of records holds on to their memory. */
const IDLE = 60_000;

/**
 * A thread for one kind of files: whoever opens a document doesn't wait for an archive of years. It starts when it is needed, and works off
 * one question after the other.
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
    // it ends with the service
    this.thread.unref();
    this.thread.on('message', (outcome: Outcome) => this.take(outcome));
    this.thread.on('error', (error) => this.fail(error));
    this.thread.on('exit', () => this.fail(new Error('The thread has ended')));
    helpers.add(this);
  }

  make(asked: unknown): Promise<StoredFile[]> {
    clearTimeout(this.rest);
    const id = ++this.last;
    this.thread.postMessage({ id, name: this.name, asked } satisfies Question);
    return new Promise((resolve, reject) => this.open.set(id, { resolve, reject }));
  }

  private take({ id, files = [], error }: Outcome): void {
    const asker = this.open.get(id);
    this.open.delete(id);
    if (!this.open.size) this.rest = setTimeout(() => void this.end(), IDLE).unref();
    if (error) asker?.reject(error);
    // buffers arrive as plain bytes
    else
      asker?.resolve(files.map((file) => ({ ...file, bytes: Buffer.from(file.bytes.buffer, file.bytes.byteOffset, file.bytes.length) })));
  }

  /** The next question starts another thread. */
  private fail(error: Error): void {
    helpers.delete(this);
    for (const { reject } of this.open.values()) reject(error);
    this.open.clear();
  }

  /** Nobody hears of what was still being made: its askers end, too. */
  async end(): Promise<void> {
    helpers.delete(this);
    this.open.clear();
    await this.thread.terminate();
  }
}

export async function endBeside(store: Store): Promise<void> {
  await Promise.all([...helpers].filter((one) => one.store === store).map((one) => one.end()));
}
