import { computed, Injectable, signal } from '@angular/core';

/** Covers the page while something is being written, so that nothing changes under it. The root component draws it. */
@Injectable({ providedIn: 'root' })
export class LoaderService {
  private readonly running = signal(0);
  private readonly isAsking = signal(false);
  readonly shown = computed(() => this.running() > 0 && !this.isAsking());

  async during<T>(work: Promise<T>): Promise<T> {
    this.running.update((count) => count + 1);
    try {
      return await work;
    } finally {
      this.running.update((count) => count - 1);
    }
  }

  /** A question that has to be answered before the work goes on. */
  async asking<T>(question: Promise<T>): Promise<T> {
    this.isAsking.set(true);
    try {
      return await question;
    } finally {
      this.isAsking.set(false);
    }
  }
}
