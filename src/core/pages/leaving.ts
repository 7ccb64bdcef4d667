import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { IDEMPOTENCY_KEYS } from '#core/backend/idempotency-keys';
import { UtilService } from '#core/messages/util';
import { belongsTo, type PageEntry, PAGES } from './page-table';

/**
 * Returns a function that asks only one question at a time. If the user presses Back again before answering, the second call gets the same
 * answer.
 */
export function askOnce(ask: () => Promise<boolean>): () => Promise<boolean> {
  let answer: Promise<boolean> | undefined;
  return () => (answer ??= ask().finally(() => (answer = undefined)));
}

/** Decides what the user is asked before leaving the current page: about unsaved input, or about requests that got no response. */
@Injectable({ providedIn: 'root' })
export class Leaving {
  private readonly pages = inject(PAGES);
  private readonly router = inject(Router);
  private readonly idempotencyKeys = inject(IDEMPOTENCY_KEYS);
  private readonly util = inject(UtilService);
  /** The questions of pages with unsaved input, by path. A map, since a page can still be open while the next one slides in. */
  readonly questions = new Map<string, () => Promise<boolean>>();
  /** Asks whether to leave although requests got no response. */
  private readonly confirmLeaving = askOnce(() => this.askAboutUnanswered(this.unanswered));

  /** The path of the current page. `location` may already have changed when the user presses Back. */
  get pathname(): string {
    return this.router.url.split('?')[0]!;
  }

  /** The question for the current page, if any. Unanswered requests matter more than unsaved input. */
  get question(): (() => Promise<boolean>) | undefined {
    if (!this.unanswered.length) return this.questions.get(this.pathname);
    return this.isStep ? this.passToForm : this.confirmLeaving;
  }
  private get isStep(): boolean {
    return (Object.values(this.pages) as PageEntry[]).some((page) => page.isStep && belongsTo(this.pathname, page));
  }
  /** A step of a form doesn't ask: it passes its requests on to the form below, which asks when the user leaves it. */
  private readonly passToForm = () => {
    this.idempotencyKeys.moveTo(location.pathname, this.idempotencyKeys.creationsOf(this.pathname));
    return Promise.resolve(true);
  };

  /** Called when the current page has nothing left to ask: its input is saved or given up. */
  forgetQuestion(): void {
    this.questions.delete(this.pathname);
    this.settle();
  }

  /** The idempotency keys of requests that got no response, sent by the current page or its dialogs. */
  get unanswered(): readonly string[] {
    return this.idempotencyKeys.unanswered(this.pathname);
  }
  /** Asks whether to leave although these requests got no answer. If so, they are no longer tracked. */
  async askAboutUnanswered(sent: readonly string[]): Promise<boolean> {
    const leaves = await this.util.askToLeaveUnanswered();
    if (leaves) this.idempotencyKeys.settle(sent);
    return leaves;
  }
  /** Stops tracking the current page's unanswered requests, because the user now knows whether the data was stored. */
  settle(): void {
    this.idempotencyKeys.settle(this.unanswered);
  }
  /**
   * Asks whether the user means to store another record. Needed for records with their own `uuid`, when one was stored and different input
   * is saved now.
   */
  askIfAnotherRecord(): Promise<boolean> {
    this.settle();
    return this.util.askIfAnotherRecord();
  }

  /** The idempotency keys of all requests of the current page and its dialogs that may be sent again. */
  get sent(): readonly string[] {
    return this.idempotencyKeys.creationsOf(this.pathname).map(({ idempotencyKey }) => idempotencyKey);
  }
  /** Discards a form on the current page, with its requests. `before` are those that were sent before the form was opened. */
  giveUp(before: readonly string[]): void {
    this.idempotencyKeys.forget(this.sent.filter((key) => !before.includes(key)));
  }
}
