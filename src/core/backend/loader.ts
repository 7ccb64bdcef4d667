import { computed, Injectable, signal } from '@angular/core';

/** Covers the page while data is being saved, so that the user can't change it. The root component shows the spinner. */
@Injectable({ providedIn: 'root' })
export class LoaderService {
  private readonly running = signal(0);
  private readonly isHidden = signal(false);
  readonly shown = computed(() => this.running() > 0 && !this.isHidden());

  async during<T>(work: Promise<T>): Promise<T> {
    this.running.update((count) => count + 1);
    try {
      return await work;
    } finally {
      this.running.update((count) => count - 1);
    }
  }

  /** Uncovers the page until the user has answered a question. */
  async hideDuring<T>(question: Promise<T>): Promise<T> {
    this.isHidden.set(true);
    try {
      return await question;
    } finally {
      this.isHidden.set(false);
    }
  }
}
