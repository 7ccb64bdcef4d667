import { Worker } from 'node:worker_threads';
import type { Store, StoredFile } from './store';

/** Generates files from stored records, without changing any. */
type FileGenerator<A> = (store: Store, requested: A) => StoredFile[];
const generators = new Map<string, FileGenerator<never>>();

export interface FileRequest {
  id: number;
  name: string;
  input: unknown;
}
export interface FileResponse {
  id: number;
  files?: StoredFile[];
  error?: Error;
}

/**
 * Generates slow files in a worker thread, so that other requests don't wait. Data in memory, as in tests, can't be read by another thread,
 * so its files are generated directly.
 */
export function inWorkerThread<A>(name: string, generate: FileGenerator<A>) {
  generators.set(name, generate);
  return async (store: Store, requested: A): Promise<StoredFile[]> => {
    const { dataFile } = store;
    if (!dataFile) return generate(store, requested);
    const existingWorker = [...fileWorkers].find((fileWorker) => fileWorker.store === store && fileWorker.name === name);
    return (existingWorker ?? new FileWorker(store, dataFile, name)).generate(requested);
  };
}

/** Runs in the worker thread. */
export const generateFiles = (store: Store, { name, input }: FileRequest): StoredFile[] =>
  // a transaction, so that changes made meanwhile aren't visible
  store.inTransaction(() => (generators.get(name) as FileGenerator<unknown>)(store, input));

const fileWorkers = new Set<FileWorker>();

/** In ms. An idle thread is ended, because it keeps the memory of all records that it has read. */
const IDLE_MS = 60_000;

/**
 * A worker thread for one kind of file, so that documents don't wait for large archives. It is started at the first request, and handles
 * one request at a time.
 */
class FileWorker {
  private readonly thread: Worker;
  private readonly pending = new Map<number, { resolve: (files: StoredFile[]) => void; reject: (error: Error) => void }>();
  private lastId = 0;
  private idleTimer?: NodeJS.Timeout;

  constructor(
    readonly store: Store,
    dataFile: string,
    readonly name: string,
  ) {
    const code = new URL('./worker-thread.mjs', import.meta.url);
    this.thread = new Worker(code, { execArgv: [], workerData: dataFile });
    // doesn't keep the process running
    this.thread.unref();
    this.thread.on('message', (outcome: FileResponse) => this.handleOutcome(outcome));
    this.thread.on('error', (error) => this.fail(error));
    this.thread.on('exit', () => this.fail(new Error('The thread has ended')));
    fileWorkers.add(this);
  }

  generate(requested: unknown): Promise<StoredFile[]> {
    clearTimeout(this.idleTimer);
    const id = ++this.lastId;
    this.thread.postMessage({ id, name: this.name, input: requested } satisfies FileRequest);
    return new Promise((resolve, reject) => this.pending.set(id, { resolve, reject }));
  }

  private handleOutcome({ id, files = [], error }: FileResponse): void {
    const request = this.pending.get(id);
    this.pending.delete(id);
    if (!this.pending.size) this.idleTimer = setTimeout(() => void this.end(), IDLE_MS).unref();
    if (error) request?.reject(error);
    // buffers are transferred as plain Uint8Arrays
    else
      request?.resolve(files.map((file) => ({ ...file, bytes: Buffer.from(file.bytes.buffer, file.bytes.byteOffset, file.bytes.length) })));
  }

  /** Rejects all open requests. The next one starts a new thread. */
  private fail(error: Error): void {
    fileWorkers.delete(this);
    for (const { reject } of this.pending.values()) reject(error);
    this.pending.clear();
  }

  /** Ends the thread. Open requests stay unanswered, because their callers end as well. */
  async end(): Promise<void> {
    fileWorkers.delete(this);
    this.pending.clear();
    await this.thread.terminate();
  }
}

export async function endWorkerThreads(store: Store): Promise<void> {
  await Promise.all([...fileWorkers].filter((fileWorker) => fileWorker.store === store).map((fileWorker) => fileWorker.end()));
}
