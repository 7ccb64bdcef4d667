import { InjectionToken, signal } from '@angular/core';
import { windowStore } from '#core/session/window-store';
import { newUuid } from './uuid';

/** A creation of which nobody knows yet whether it is stored. */
export interface OpenCreation {
  idempotencyKey: string;
  visit: string;
  address: string;
  /** A sum over what was sent. */
  content: number;
  /** No answer has come, and nobody was told so when they left the form. */
  isUnanswered?: boolean;
}

const KEY = 'vm.creations';
/** So many creations are remembered: forms that were given up leave theirs behind. */
const MAX_OPEN_CREATIONS = 30;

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
export class IdempotencyKeys {
  private readonly changes = signal(0);
  private readonly sending = new Set<string>();

  constructor(private readonly storage: Pick<Storage, 'getItem' | 'setItem'>) {}

  begin({ visit, url, body = '', isForm }: { visit: string; url: string; body?: string; isForm: boolean }): string {
    const open = this.open();
    const [address, query = ''] = url.split('?') as [string, string?];
    const content = sumOf(query + body);
    const same = open.filter((openCreation) => openCreation.visit === visit && openCreation.address === address);
    const existing =
      same.find((openCreation) => openCreation.content === content) ??
      same.find(({ idempotencyKey }) => isForm && !this.sending.has(idempotencyKey));
    const mark = existing?.idempotencyKey ?? newUuid();
    this.save([
      ...open.filter((openCreation) => openCreation !== existing),
      { idempotencyKey: mark, visit, address, content, isUnanswered: isForm },
    ]);
    this.sending.add(mark);
    return mark;
  }

  /** What the backend says of it; without an answer nobody knows whether it is stored. */
  end(idempotencyKey: string, answer?: 'stored' | 'refused'): void {
    this.sending.delete(idempotencyKey);
    if (answer === 'stored') this.save(this.open().filter((openCreation) => openCreation.idempotencyKey !== idempotencyKey));
    if (answer === 'refused')
      this.update((openCreation) =>
        openCreation.idempotencyKey === idempotencyKey ? { ...openCreation, isUnanswered: false } : openCreation,
      );
  }

  /** What was refused because its first attempt is stored goes on as another record. */
  renew(idempotencyKey: string): void {
    this.update((openCreation) =>
      openCreation.idempotencyKey === idempotencyKey ? { ...openCreation, idempotencyKey: newUuid() } : openCreation,
    );
  }

  /** The marks of what this visit sent and may be stored, though no answer came. */
  unanswered(visit: string): string[] {
    return this.open().flatMap((openCreation) =>
      openCreation.visit === visit && openCreation.isUnanswered && !this.sending.has(openCreation.idempotencyKey)
        ? openCreation.idempotencyKey
        : [],
    );
  }

  /** Their user knows whether they are stored, or that nobody knows. */
  settle(idempotencyKeys: readonly string[]): void {
    if (idempotencyKeys.length)
      this.update((openCreation) =>
        idempotencyKeys.includes(openCreation.idempotencyKey) ? { ...openCreation, isUnanswered: false } : openCreation,
      );
  }

  /** The form is given up: what is entered there next is another record, also with the same content. */
  forget(idempotencyKeys: readonly string[]): void {
    if (idempotencyKeys.length) this.save(this.open().filter(({ idempotencyKey }) => !idempotencyKeys.includes(idempotencyKey)));
  }

  /** What this visit sent, for its draft, which follows the signal that is read here. */
  openIn(visit: string): OpenCreation[] {
    this.changes();
    return this.open().filter((openCreation) => openCreation.visit === visit);
  }

  /** A draft is taken up at another visit: what was sent of it is known there, too. */
  moveTo(visit: string, sent: readonly OpenCreation[]): void {
    const others = this.open().filter(({ idempotencyKey: mark }) => !sent.some((openCreation) => openCreation.idempotencyKey === mark));
    this.save([...others, ...sent.map((openCreation) => ({ ...openCreation, visit }))]);
  }

  private open(): OpenCreation[] {
    return JSON.parse(this.storage.getItem(KEY) ?? '[]') as OpenCreation[];
  }
  private update(change: (openCreation: OpenCreation) => OpenCreation): void {
    this.save(this.open().map(change));
  }
  private save(open: OpenCreation[]): void {
    this.storage.setItem(KEY, JSON.stringify(open.slice(-MAX_OPEN_CREATIONS)));
    this.changes.update((count) => count + 1);
  }
}

export const IDEMPOTENCY_KEYS = new InjectionToken('CREATION_MARKS', { factory: () => new IdempotencyKeys(windowStore) });

function sumOf(text: string): number {
  let sum = text.length;
  for (let index = 0; index < text.length; index++) sum = (Math.imul(sum, 31) + text.charCodeAt(index)) | 0;
  return sum;
}
