import { signal } from '@angular/core';

/** What a field offers to choose from. Asked for at once; when that failed, again as soon as somebody needs it. */
export class SideList<T> {
  private readonly list = signal<T[]>([]);
  readonly items = this.list.asReadonly();

  constructor(private readonly request: () => Promise<T[]>) {
    this.get().catch(() => undefined);
  }

  async get(): Promise<T[]> {
    if (!this.list().length) this.list.set(await this.request());
    return this.list();
  }

  /** What somebody has just created. */
  add(item: T): void {
    this.list.update((items) => [...items, item]);
  }
}
