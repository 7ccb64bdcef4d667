import { computed, Injectable, signal } from '@angular/core';

/** Covers the page while something is being written, so that nothing changes under it. The root component draws it. */
@Injectable({ providedIn: 'root' })
export class LoaderService {
  private readonly running = signal(0);
  readonly shown = computed(() => this.running() > 0);

  async during<T>(work: Promise<T>): Promise<T> {
    this.running.update((count) => count + 1);
    try {
      return await work;
    } finally {
      this.running.update((count) => count - 1);
    }
  }
}
