import { InjectionToken, signal } from '@angular/core';
import { windowStore } from '#core/session/window-store';
import { newUuid } from './uuid';

/** A request to create a record, as long as it isn't known to be stored. */
export interface OpenCreation {
  idempotencyKey: string;
  visit: string;
  address: string;
  /** A hash of the query and body. */
  content: number;
  /** No response has come, and the user hasn't been told about it. */
  isUnanswered?: boolean;
}

const KEY = 'vm.creations';
/** The oldest ones are removed, because discarded forms leave them behind. */
const MAX_OPEN_CREATIONS = 30;

/** Earlier versions stored the key as `mark`. Such requests may still exist on a device, also in drafts. */
const toOpenCreation = ({ mark, ...creation }: OpenCreation & { mark?: string }): OpenCreation =>
  mark ? { ...creation, idempotencyKey: mark } : creation;

/**
 * Makes sure that a record is created only once, however often the request is sent: by two taps, by a browser that repeats it after a
 * broken connection, or by a user who presses "Save" again after an error. Each request has an idempotency key, which is reused until a
 * response says that the record is stored. Pages don't need to do anything.
 *
 * A form is recognized by its visit and URL. If it is saved again with other content, it has the same key, and the backend refuses it if
 * the first attempt was stored after all. It stays refused until the user says that it is another record, see `renew`. A request that is
 * sent while another one is pending counts as a new record, unless both have the same content. After a success, the next request always is
 * a new record.
 */
export class IdempotencyKeys {
  private readonly changes = signal(0);
  private readonly sending = new Set<string>();

  constructor(private readonly storage: Pick<Storage, 'getItem' | 'setItem'>) {}

  begin({ visit, url, body = '', isForm }: { visit: string; url: string; body?: string; isForm: boolean }): string {
    const open = this.open();
    const [address, query = ''] = url.split('?') as [string, string?];
    const content = hashOf(query + body);
    const same = open.filter((openCreation) => openCreation.visit === visit && openCreation.address === address);
    const existing =
      same.find((openCreation) => openCreation.content === content) ??
      same.find(({ idempotencyKey: key }) => isForm && !this.sending.has(key));
    const idempotencyKey = existing?.idempotencyKey ?? newUuid();
    this.save([
      ...open.filter((openCreation) => openCreation !== existing),
      { idempotencyKey, visit, address, content, isUnanswered: isForm },
    ]);
    this.sending.add(idempotencyKey);
    return idempotencyKey;
  }

  /** Called when a request has ended. `outcome` is undefined if no response came. */
  end(idempotencyKey: string, outcome?: 'stored' | 'refused'): void {
    this.sending.delete(idempotencyKey);
    if (outcome === 'stored') this.save(this.open().filter((openCreation) => openCreation.idempotencyKey !== idempotencyKey));
    if (outcome === 'refused')
      this.update((openCreation) =>
        openCreation.idempotencyKey === idempotencyKey ? { ...openCreation, isUnanswered: false } : openCreation,
      );
  }

  /** Gives a refused request a new key, because the user wants to store another record. */
  renew(idempotencyKey: string): void {
    this.update((openCreation) =>
      openCreation.idempotencyKey === idempotencyKey ? { ...openCreation, idempotencyKey: newUuid() } : openCreation,
    );
  }

  /** The keys of requests of this visit that may be stored although no response came. */
  unanswered(visit: string): string[] {
    return this.open().flatMap((openCreation) =>
      openCreation.visit === visit && openCreation.isUnanswered && !this.sending.has(openCreation.idempotencyKey)
        ? openCreation.idempotencyKey
        : [],
    );
  }

  /** Called when the user no longer has to be warned about these requests, even if it is still unknown whether they are stored. */
  settle(idempotencyKeys: readonly string[]): void {
    if (idempotencyKeys.length)
      this.update((openCreation) =>
        idempotencyKeys.includes(openCreation.idempotencyKey) ? { ...openCreation, isUnanswered: false } : openCreation,
      );
  }

  /** Called when a form is discarded. The next input there is another record, even with the same content. */
  forget(idempotencyKeys: readonly string[]): void {
    if (idempotencyKeys.length) this.save(this.open().filter(({ idempotencyKey }) => !idempotencyKeys.includes(idempotencyKey)));
  }

  /** The requests of this visit, to be stored with its draft. Reads a signal, so that an effect runs again when they change. */
  creationsOf(visit: string): OpenCreation[] {
    this.changes();
    return this.open().filter((openCreation) => openCreation.visit === visit);
  }

  /** Assigns requests to another visit, because the user continues the draft there. */
  moveTo(visit: string, sent: readonly OpenCreation[]): void {
    const moved = sent.map((openCreation) => ({ ...toOpenCreation(openCreation), visit }));
    const others = this.open().filter(
      ({ idempotencyKey }) => !moved.some((openCreation) => openCreation.idempotencyKey === idempotencyKey),
    );
    this.save([...others, ...moved]);
  }

  private open(): OpenCreation[] {
    return (JSON.parse(this.storage.getItem(KEY) ?? '[]') as OpenCreation[]).map(toOpenCreation);
  }
  private update(change: (openCreation: OpenCreation) => OpenCreation): void {
    this.save(this.open().map(change));
  }
  private save(open: OpenCreation[]): void {
    this.storage.setItem(KEY, JSON.stringify(open.slice(-MAX_OPEN_CREATIONS)));
    this.changes.update((count) => count + 1);
  }
}

export const IDEMPOTENCY_KEYS = new InjectionToken('IDEMPOTENCY_KEYS', { factory: () => new IdempotencyKeys(windowStore) });

function hashOf(text: string): number {
  let hash = text.length;
  for (let index = 0; index < text.length; index++) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0;
  return hash;
}
