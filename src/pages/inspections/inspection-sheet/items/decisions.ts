import { signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import type { ProposedItem } from '../sheet';

export interface DecidedSheet {
  items(checkpointId: number): readonly ProposedItem[];
  change(checkpointId: number, items: readonly ProposedItem[]): void;
  send(checkpointId: number, decided: ProposedItem): Promise<unknown>;
}

/**
 * Stores the customer's decisions on proposed items. Each decision is shown at once and sent after the previous ones. If it can't be
 * stored, it is taken back.
 */
export class Decisions {
  /**
   * The items whose decision is being sent, each in both versions: before and after the decision. A second tap may come before the screen
   * shows the decision.
   */
  private readonly running = signal<readonly ProposedItem[]>([]);
  private lastRequest: Promise<unknown> = Promise.resolve();
  private failures = 0;

  constructor(private readonly sheet: DecidedSheet) {}

  isRunning(item: ProposedItem): boolean {
    return this.running().includes(item);
  }

  /** Waits for the responses to all decisions. Returns whether all of them were stored. */
  async waitForAll(): Promise<boolean> {
    const { failures } = this;
    while (this.running().length) await this.lastRequest;
    return failures === this.failures;
  }

  decide(checkpointId: number, previous: ProposedItem, decided: ProposedItem): void {
    if (this.isRunning(previous)) return;
    this.replace(checkpointId, previous, decided);
    this.running.update((running) => [...running, previous, decided]);
    const send = userAction(async () => {
      try {
        await this.sheet.send(checkpointId, decided);
      } catch (error) {
        this.failures++;
        this.replace(checkpointId, decided, previous);
        throw error;
      } finally {
        this.running.update((running) => running.filter((proposedItem) => proposedItem !== previous && proposedItem !== decided));
      }
    });
    this.lastRequest = this.lastRequest.then(send, send);
  }

  private replace(checkpointId: number, item: ProposedItem, replacement: ProposedItem): void {
    const items = this.sheet.items(checkpointId).map((proposedItem) => (proposedItem === item ? replacement : proposedItem));
    this.sheet.change(checkpointId, items);
  }
}
