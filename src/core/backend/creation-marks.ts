import { InjectionToken, signal } from '@angular/core';
import { windowStore } from '#core/session/window-store';
import { newUuid } from './uuid';

/** A creation of which nobody knows yet whether it is stored. */
export interface OpenCreation {
  mark: string;
  visit: string;
  address: string;
  /** A sum over what was sent. */
  content: number;
  /** No answer has come, and nobody was told so when they left the form. */
  isUnanswered?: boolean;
}

const KEY = 'vm.creations';
/** So many creations are remembered: forms that were given up leave theirs behind. */
const MOST = 30;

/**
 * What is created is stored once, however often it is sent: by two taps, by the browser, which repeats a request when a connection
 * breaks, or by somebody who presses "Save" again after a failure. Each such request carries a mark by which the backend knows it again, and
 * keeps it until its answer says that it is stored. So pages do nothing for it.
 *
 * The same form is known by its visit and address: saved again with other content it carries its former mark, and the backend refuses it
 * if the first attempt was stored after all. It is refused again until its user says that it is another record: `renew`. What is sent while
 * another one is still on its way is a record of its own, unless the two are equal. After a success the next one is new, even with the same
 * text.
 */
export class CreationMarks {
  private readonly changes = signal(0);
  private readonly sending = new Set<string>();

  constructor(private readonly storage: Pick<Storage, 'getItem' | 'setItem'>) {}

  begin({ visit, url, body = '', isForm }: { visit: string; url: string; body?: string; isForm: boolean }): string {
    const open = this.open();
    const [address, query = ''] = url.split('?') as [string, string?];
    const content = sumOf(query + body);
    const same = open.filter((one) => one.visit === visit && one.address === address);
    const known = same.find((one) => one.content === content) ?? same.find(({ mark }) => isForm && !this.sending.has(mark));
    const mark = known?.mark ?? newUuid();
    this.save([...open.filter((one) => one !== known), { mark, visit, address, content, isUnanswered: isForm }]);
    this.sending.add(mark);
    return mark;
  }

  /** What the backend says of it; without an answer nobody knows whether it is stored. */
  end(mark: string, answer?: 'stored' | 'refused'): void {
    this.sending.delete(mark);
    if (answer === 'stored') this.save(this.open().filter((one) => one.mark !== mark));
    if (answer === 'refused') this.update((one) => (one.mark === mark ? { ...one, isUnanswered: false } : one));
  }

  /** What was refused because its first attempt is stored goes on as another record. */
  renew(mark: string): void {
    this.update((one) => (one.mark === mark ? { ...one, mark: newUuid() } : one));
  }

  /** The marks of what this visit sent and may be stored, though no answer came. */
  unanswered(visit: string): string[] {
    return this.open().flatMap((one) => (one.visit === visit && one.isUnanswered && !this.sending.has(one.mark) ? one.mark : []));
  }

  /** Their user knows whether they are stored, or that nobody knows. */
  settle(marks: readonly string[]): void {
    if (marks.length) this.update((one) => (marks.includes(one.mark) ? { ...one, isUnanswered: false } : one));
  }

  /** The form is given up: what is entered there next is another record, also with the same content. */
  forget(marks: readonly string[]): void {
    if (marks.length) this.save(this.open().filter(({ mark }) => !marks.includes(mark)));
  }

  /** What this visit sent, for its draft, which follows the signal that is read here. */
  openIn(visit: string): OpenCreation[] {
    this.changes();
    return this.open().filter((one) => one.visit === visit);
  }

  /** A draft is taken up at another visit: what was sent of it is known there, too. */
  moveTo(visit: string, sent: readonly OpenCreation[]): void {
    const others = this.open().filter(({ mark }) => !sent.some((one) => one.mark === mark));
    this.save([...others, ...sent.map((one) => ({ ...one, visit }))]);
  }

  private open(): OpenCreation[] {
    return JSON.parse(this.storage.getItem(KEY) ?? '[]') as OpenCreation[];
  }
  private update(change: (one: OpenCreation) => OpenCreation): void {
    this.save(this.open().map(change));
  }
  private save(open: OpenCreation[]): void {
    this.storage.setItem(KEY, JSON.stringify(open.slice(-MOST)));
    this.changes.update((count) => count + 1);
  }
}

export const CREATION_MARKS = new InjectionToken('CREATION_MARKS', { factory: () => new CreationMarks(windowStore) });

function sumOf(text: string): number {
  let sum = text.length;
  for (let index = 0; index < text.length; index++) sum = (Math.imul(sum, 31) + text.charCodeAt(index)) | 0;
  return sum;
}
