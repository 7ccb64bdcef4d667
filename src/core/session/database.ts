const STORE = 'keyvaluepairs';

/** A small key-value store in IndexedDB. */
export class SmallDatabase {
  private readonly opened: Promise<IDBDatabase>;

  constructor(name: string) {
    this.opened = new Promise((resolve, reject) => {
      const request = indexedDB.open(name);
      request.onupgradeneeded = () => request.result.createObjectStore(STORE);
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error!);
    });
    // callers get the error when they use the database
    this.opened.catch(() => undefined);
  }

  async entries(): Promise<[key: string, value: unknown][]> {
    const [keys, values] = await Promise.all([
      this.run('readonly', (store) => store.getAllKeys()),
      this.run('readonly', (store) => store.getAll()),
    ]);
    return keys.map((key, index) => [key as string, values[index]]);
  }

  set(key: string, value: unknown): Promise<unknown> {
    return this.run('readwrite', (store) => store.put(value, key));
  }

  remove(key: string): Promise<unknown> {
    return this.run('readwrite', (store) => store.delete(key));
  }

  private async run<T>(mode: IDBTransactionMode, work: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
    const transaction = (await this.opened).transaction(STORE, mode);
    const request = work(transaction.objectStore(STORE));
    return new Promise((resolve, reject) => {
      transaction.oncomplete = () => resolve(request.result);
      transaction.onabort = () => reject(transaction.error!);
    });
  }
}
