import { ErrorHandler, inject, Injectable } from '@angular/core';
import { ReportedError } from './busy';
import { STORED_BEFORE } from './changed-meanwhile';
import { IDEMPOTENCY_KEYS } from './idempotency-keys';
import { ErrorHandlerService, type Reason } from './errors';
import { LoaderService } from './loader';
import { UtilService } from '#core/messages/util';
import { StorageService } from '#core/session/session';
import { isSameName } from '#core/words/text';
import { settings } from './settings';

export interface RequestOptions {
  /** How the answer is read; JSON unless said. */
  responseType?: 'text';
  /** The token of somebody else than who is signed in here. */
  authorization?: string;
  /** Writes in the background: nothing covers the page. */
  background?: boolean;
  /** Of the few GET requests that change something. */
  changes?: boolean;
  /**
   * Carries a mark by which the backend knows it when it is sent again: what is new is stored once, and in what is changed the first try's own
   * change is nobody else's. Each POST does, and no other request, unless said.
   */
  isMarked?: boolean;
  /** Of a creation: no two records have the same there. So what its first try stored is this one, and the error brings it. */
  unique?: string;
  /** The status of a refusal that the caller puts into words itself. */
  explains?: number;
  /** What is sent as another record beside the first attempt, where that one has changed what the body names. */
  another?: () => Promise<unknown>;
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

const TIMEOUT_MS = 60_000;
/** Refusals with these come from a network on the way that wants a sign-in first, if they bring a page. */
const SIGN_IN_FIRST = [401, 511];

/** Every request to the backend. A failure is told to the user once, here, and then reaches the caller as a ReportedError. */
@Injectable({ providedIn: 'root' })
export class HttpService {
  private readonly storage = inject(StorageService);
  private readonly errors = inject(ErrorHandlerService);
  private readonly loader = inject(LoaderService);
  private readonly idempotencyKeys = inject(IDEMPOTENCY_KEYS);
  private readonly faults = inject(ErrorHandler);
  private readonly util = inject(UtilService);
  private readonly changed = new Map<string, number>();
  private readonly waiting: (() => void)[] = [];

  async request<T>(method: Method, url: string, body?: unknown, options: RequestOptions = {}): Promise<T> {
    const sent = this.send(method, url, body, options);
    try {
      return (await (method === 'GET' || options.background ? sent : this.loader.during(sent))) as T;
    } catch (error) {
      const { reason, idempotencyKey } = error as Refusal;
      if (idempotencyKey) {
        const stored = sameRecord(reason.body, body, options.unique);
        const goesOn = await this.loader.asking(stored ? this.util.askToShowStored() : this.util.askIfAnother());
        if (stored && goesOn) this.idempotencyKeys.end(idempotencyKey, 'stored');
        if (stored || !goesOn) throw new ReportedError(`${method} ${url}`, reason.status, goesOn ? stored : undefined);
        this.idempotencyKeys.renew(idempotencyKey);
        return this.request(method, url, options.another ? await options.another() : body, options);
      }
      if (reason.status !== options.explains) await this.errors.handleError(reason);
      throw new ReportedError(`${method} ${url}`, reason.status);
    }
  }

  /** For what a page can do without: a failure shows nothing and gives undefined. */
  async silent<T>(method: Method, url: string, body?: unknown, options: RequestOptions = {}): Promise<T | undefined> {
    return this.send(method, url, body, { ...options, background: true }).then(
      (answer) => answer as T,
      () => undefined,
    );
  }

  /**
   * Changes with every request that may have changed something in these areas, whose address begins with these parts: "oms/order". Who
   * keeps a figure keeps this beside it, and asks again when it has become another one.
   */
  stateOf(...areas: string[]): string {
    return areas.map((area) => this.changed.get(area) ?? 0).join();
  }

  /** The backend's next answer, whatever it says: there is a connection again. */
  nextAnswer(): Promise<void> {
    return new Promise((answered) => this.waiting.push(answered));
  }

  /** Fails with a Refusal alone. */
  private async send(method: Method, url: string, body: unknown, options: RequestOptions): Promise<unknown> {
    try {
      return (options.isMarked ?? method === 'POST')
        ? await this.create(method, url, body, options)
        : await this.exchange(method, url, body, options);
    } catch (error) {
      if (error instanceof Refusal) throw error;
      // a fault that nobody foresaw, such as an answer that is no JSON
      this.faults.handleError(new Error(`${method} ${url}`, { cause: error }));
      throw new Refusal({ status: 500 });
    } finally {
      // a change whose answer got lost may be stored all the same
      if (method !== 'GET' || options.changes) {
        const parts = url.replace(/\?.*/, '').split('/');
        for (const index of parts.keys()) {
          const area = parts.slice(0, index + 1).join('/');
          this.changed.set(area, (this.changed.get(area) ?? 0) + 1);
        }
      }
    }
  }

  private async create(method: Method, url: string, body: unknown, options: RequestOptions): Promise<unknown> {
    // what is sent in the background is no form that somebody puts right and saves again
    const idempotencyKey = this.idempotencyKeys.begin({ visit: location.pathname, url, body: asText(body), isForm: !options.background });
    const isCarried = isOwnOrigin() && !hasOwnMark(body);
    let answer: 'stored' | 'refused' | undefined;
    try {
      const stored = await this.exchange(method, url, body, options, isCarried ? idempotencyKey : undefined);
      answer = 'stored';
      return stored;
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      const { reason } = error;
      if (reason.status >= 400 && reason.status < 500) answer = 'refused';
      throw isCarried && reason.status === STORED_BEFORE ? new Refusal(reason, idempotencyKey) : error;
    } finally {
      this.idempotencyKeys.end(idempotencyKey, answer);
    }
  }

  private async exchange(method: Method, url: string, body: unknown, options: RequestOptions, idempotencyKey?: string): Promise<unknown> {
    const headers = this.sessionHeaders(options.authorization);
    const answer = await fetch(settings.BASE_URL + url, {
      method,
      headers: { ...headers, ...(idempotencyKey && { 'Idempotency-Key': idempotencyKey }) },
      body: asText(body),
      signal: AbortSignal.timeout(TIMEOUT_MS),
    }).catch(noAnswer);
    for (const answered of this.waiting.splice(0)) answered();
    const text = await answer.text().catch(noAnswer);
    const { ok, status } = answer;
    // a page of somebody on the way, such as a network that wants a sign-in first: as text it would be stored as a picture's address
    if ((ok || SIGN_IN_FIRST.includes(status)) && /^\s*<(!doctype|html)/i.test(text)) noAnswer();
    if (!ok) throw new Refusal({ status, body: readBody(text), token: headers['Authorization'] });
    // an answer without a body says yes, or that there is nothing: taken for a failure, the user would do it all again
    return options.responseType === 'text' ? text : JSON.parse(text || '{}');
  }

  private sessionHeaders(other?: string): Record<string, string> {
    const headers: Record<string, string> = { 'Content-Type': 'application/json', 'x-app-version': '2.2' };
    // who works in another garage may not name this one
    if (other) return { ...headers, Authorization: other };
    const authorization = this.storage.get('AUTH_INFO')?.access_token;
    if (!authorization) return headers;
    headers['Authorization'] = authorization;
    const garage = this.storage.get('GARAGE_INFO');
    if (garage) {
      headers['x-garage-id'] = String(garage.garage_id);
      headers['Page-Url'] = location.href;
    }
    return headers;
  }
}

const asText = (body: unknown) => (typeof body === 'string' || body === undefined ? body : JSON.stringify(body));

/** A backend elsewhere may not allow the header, and then the browser sends nothing. */
const isOwnOrigin = () => new URL(settings.BASE_URL).origin === location.origin;

/** Orders, invoices, payments and garages are known by a member of their own. */
const hasOwnMark = (body: unknown) => [body].flat().some((item) => !!(item as { uuid?: string } | undefined)?.uuid);

/** Tells whether something in these areas was changed since it was last asked, or since the page was built. */
export function changesIn(...areas: string[]): () => boolean {
  const http = inject(HttpService);
  let existing = http.stateOf(...areas);
  return () => {
    const previous = existing;
    existing = http.stateOf(...areas);
    return existing !== previous;
  };
}

/** What the first try stored, unless something else is created now. */
function sameRecord(refusal: unknown, body: unknown, unique = ''): object | undefined {
  const { stored } = (refusal ?? {}) as { stored?: object };
  // who sends a record with its rows gets the rows
  const [first, next] = [stored, body].map((record) => [record as Record<string, string | number> | undefined].flat()[0]?.[unique]);
  return next && isSameName(String(first), String(next)) ? stored : undefined;
}

class Refusal extends Error {
  constructor(
    readonly reason: Reason,
    /** Under which the first attempt was stored. */
    readonly idempotencyKey?: string,
  ) {
    super('refused');
  }
}

/** Also for an answer that breaks off. */
function noAnswer(): never {
  throw new Refusal({ status: 0 });
}

/** A refusal may come without a body, or with a page. */
function readBody(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
