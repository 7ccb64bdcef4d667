import { signal } from '@angular/core';

/** The options of a field. They are loaded immediately, and again on the next `get` if that failed. */
export class OptionList<T> {
  private readonly list = signal<T[]>([]);
  readonly items = this.list.asReadonly();

  constructor(private readonly request: () => Promise<T[]>) {
    this.get().catch(() => undefined);
  }

  async get(): Promise<T[]> {
    if (!this.list().length) this.list.set(await this.request());
    return this.list();
  }

  /** Adds an option that the user has just created. */
  add(item: T): void {
    this.list.update((items) => [...items, item]);
  }
}
