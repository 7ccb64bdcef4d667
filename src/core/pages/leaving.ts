import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { CREATION_MARKS } from '#core/backend/creation-marks';
import { UtilService } from '#core/messages/util';
import { leadsTo, type PageEntry, PAGES } from './page-table';

/** Who asks once more before the answer is there gets the same one: a second Back comes before the question is seen. */
export function askedOnce(ask: () => Promise<boolean>): () => Promise<boolean> {
  let answer: Promise<boolean> | undefined;
  return () => (answer ??= ask().finally(() => (answer = undefined)));
}

/** What is asked before anybody leaves the page that stands: about what isn't stored, and about what was saved there without an answer. */
@Injectable({ providedIn: 'root' })
export class Leaving {
  private readonly pages = inject(PAGES);
  private readonly router = inject(Router);
  private readonly marks = inject(CREATION_MARKS);
  private readonly util = inject(UtilService);
  /**
   * What pages that hold what isn't stored ask before anybody goes back from them, by address: a second Back comes while the first one's page
   * still slides in.
   */
  readonly questions = new Map<string, () => Promise<boolean>>();
  /** Asks whoever leaves what was saved without an answer. */
  private readonly leavesUnanswered = askedOnce(() => this.asksUnanswered(this.unanswered));

  /** The address of the page that stands. The browser may be at another one already. */
  get pathname(): string {
    return this.router.url.split('?')[0]!;
  }

  /** What the page that stands asks. Where something was saved without an answer, nothing else matters. */
  get question(): (() => Promise<boolean>) | undefined {
    if (!this.unanswered.length) return this.questions.get(this.pathname);
    return this.isStep ? this.handBack : this.leavesUnanswered;
  }
  private get isStep(): boolean {
    return (Object.values(this.pages) as PageEntry[]).some((page) => page.isStep && leadsTo(this.pathname, page));
  }
  /** The page that a step goes back to asks once it is left itself. */
  private readonly handBack = () => {
    this.marks.moveTo(location.pathname, this.marks.openIn(this.pathname));
    return Promise.resolve(true);
  };

  /** The page that stands asks nothing any more. */
  forgetQuestion(): void {
    this.questions.delete(this.pathname);
    this.settle();
  }

  /** The marks of what was saved without an answer on the page that stands, and in the dialogs above it. */
  get unanswered(): readonly string[] {
    return this.marks.unanswered(this.pathname);
  }
  /** Whether somebody leaves where this was saved. */
  async asksUnanswered(sent: readonly string[]): Promise<boolean> {
    const leaves = await this.util.leavesUnanswered();
    if (leaves) this.marks.settle(sent);
    return leaves;
  }
  /** The user knows of all that was saved on the page that stands whether it is stored. */
  settle(): void {
    this.marks.settle(this.unanswered);
  }
  /** For records that are known by a `uuid` of their own: one is stored, and something else is saved now. Whether that is another one. */
  isAnother(): Promise<boolean> {
    this.settle();
    return this.util.isAnother();
  }

  /** The marks of what was sent on the page that stands, and in the dialogs above it, and may be sent again. */
  get sent(): readonly string[] {
    return this.marks.openIn(this.pathname).map(({ mark }) => mark);
  }
  /** A form on the page that stands is given up, but for what was sent before it was opened. */
  giveUp(before: readonly string[]): void {
    this.marks.forget(this.sent.filter((mark) => !before.includes(mark)));
  }
}
