import { ErrorHandler, inject, Injectable } from '@angular/core';
import { ReportedError } from './busy';
import { ALREADY_STORED } from './changed-meanwhile';
import { IDEMPOTENCY_KEYS } from './idempotency-keys';
import { ErrorHandlerService, type RequestFailure } from './errors';
import { LoaderService } from './loader';
import { UtilService } from '#core/messages/util';
import { StorageService } from '#core/session/session';
import { isSameName } from '#core/words/text';
import { settings } from './settings';

export interface RequestOptions {
  /** The response is parsed as JSON unless this is set. */
  responseType?: 'text';
  /** A token to use instead of the signed-in user's. */
  authorization?: string;
  /** Doesn't cover the page while the request is sent. For requests that no form is waiting for. */
  background?: boolean;
  /** Set for the few GET requests that change data. */
  changes?: boolean;
  /**
   * Adds an idempotency key, by which the backend recognizes a repeated request. It then doesn't create a record twice, and doesn't refuse
   * a change because of its own first attempt. By default, only POST requests have a key.
   */
  hasIdempotencyKey?: boolean;
  /**
   * The member of a new record whose value must be unique. If the first attempt has stored a record with the same value, it is this record,
   * and the error contains it.
   */
  unique?: string;
  /** If the request fails with this status, no message is shown, because the caller explains it. */
  handledStatus?: number;
  /**
   * Returns the body for storing another record in addition to the first attempt. Needed if that attempt has changed the records in the
   * body.
   */
  bodyForAnother?: () => Promise<unknown>;
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

const TIMEOUT_MS = 60_000;
/** The statuses with which a network may send its sign-in page instead of the requested data, as in a hotel. */
const CAPTIVE_PORTAL_STATUSES = [401, 511];

/** Sends all requests to the backend. If a request fails, the user is told here, and the caller gets a `ReportedError`. */
@Injectable({ providedIn: 'root' })
export class HttpService {
  private readonly storage = inject(StorageService);
  private readonly errors = inject(ErrorHandlerService);
  private readonly loader = inject(LoaderService);
  private readonly idempotencyKeys = inject(IDEMPOTENCY_KEYS);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly util = inject(UtilService);
  private readonly changeCounts = new Map<string, number>();
  private readonly responseListeners: (() => void)[] = [];

  async request<T>(method: Method, url: string, body?: unknown, options: RequestOptions = {}): Promise<T> {
    const sent = this.send(method, url, body, options);
    try {
      return (await (method === 'GET' || options.background ? sent : this.loader.during(sent))) as T;
    } catch (error) {
      const { reason, idempotencyKey } = error as FailedRequest;
      if (idempotencyKey) {
        const stored = sameRecord(reason.body, body, options.unique);
        const isConfirmed = await this.loader.hideDuring(stored ? this.util.askToShowStored() : this.util.askIfAnotherRecord());
        if (stored && isConfirmed) this.idempotencyKeys.end(idempotencyKey, 'stored');
        if (stored || !isConfirmed) throw new ReportedError(`${method} ${url}`, reason.status, isConfirmed ? stored : undefined);
        this.idempotencyKeys.renew(idempotencyKey);
        return this.request(method, url, options.bodyForAnother ? await options.bodyForAnother() : body, options);
      }
      if (reason.status !== options.handledStatus) await this.errors.handleError(reason);
      throw new ReportedError(`${method} ${url}`, reason.status);
    }
  }

  /** For data that the page can do without. If the request fails, no message is shown and the result is undefined. */
  async silent<T>(method: Method, url: string, body?: unknown, options: RequestOptions = {}): Promise<T | undefined> {
    return this.send(method, url, body, { ...options, background: true }).then(
      (result) => result as T,
      () => undefined,
    );
  }

  /**
   * Returns a text that changes with every request that may have changed data under these paths, such as "oms/order". Store it with a
   * cached value, and request the value again when the text differs.
   */
  revisionOf(...areas: string[]): string {
    return areas.map((area) => this.changeCounts.get(area) ?? 0).join();
  }

  /** Resolves with the next response of the backend, even an error, because then there is a connection again. */
  nextResponse(): Promise<void> {
    return new Promise((resolve) => this.responseListeners.push(resolve));
  }

  /** Throws only a `FailedRequest`. */
  private async send(method: Method, url: string, body: unknown, options: RequestOptions): Promise<unknown> {
    try {
      return (options.hasIdempotencyKey ?? method === 'POST')
        ? await this.create(method, url, body, options)
        : await this.exchange(method, url, body, options);
    } catch (error) {
      if (error instanceof FailedRequest) throw error;
      // an unexpected error, such as a response that isn't JSON
      this.errorHandler.handleError(new Error(`${method} ${url}`, { cause: error }));
      throw new FailedRequest({ status: 500 });
    } finally {
      // the change may be stored although its response got lost
      if (method !== 'GET' || options.changes) {
        const parts = url.replace(/\?.*/, '').split('/');
        for (const index of parts.keys()) {
          const area = parts.slice(0, index + 1).join('/');
          this.changeCounts.set(area, (this.changeCounts.get(area) ?? 0) + 1);
        }
      }
    }
  }

  private async create(method: Method, url: string, body: unknown, options: RequestOptions): Promise<unknown> {
    // a request in the background doesn't belong to a form that the user can correct and save again
    const idempotencyKey = this.idempotencyKeys.begin({ visit: location.pathname, url, body: asText(body), isForm: !options.background });
    const sendsKey = isSameOrigin() && !hasUuid(body);
    let outcome: 'stored' | 'refused' | undefined;
    try {
      const stored = await this.exchange(method, url, body, options, sendsKey ? idempotencyKey : undefined);
      outcome = 'stored';
      return stored;
    } catch (error) {
      if (!(error instanceof FailedRequest)) throw error;
      const { reason } = error;
      if (reason.status >= 400 && reason.status < 500) outcome = 'refused';
      throw sendsKey && reason.status === ALREADY_STORED ? new FailedRequest(reason, idempotencyKey) : error;
    } finally {
      this.idempotencyKeys.end(idempotencyKey, outcome);
    }
  }

  private async exchange(method: Method, url: string, body: unknown, options: RequestOptions, idempotencyKey?: string): Promise<unknown> {
    const headers = this.sessionHeaders(options.authorization);
    const response = await fetch(settings.BASE_URL + url, {
      method,
      headers: { ...headers, ...(idempotencyKey && { 'Idempotency-Key': idempotencyKey }) },
      body: asText(body),
      signal: AbortSignal.timeout(TIMEOUT_MS),
    }).catch(failWithoutResponse);
    for (const notify of this.responseListeners.splice(0)) notify();
    const text = await response.text().catch(failWithoutResponse);
    const { ok, status } = response;
    // a page from elsewhere, such as a network's sign-in page; as text, it would be stored as the URL of a picture
    if ((ok || CAPTIVE_PORTAL_STATUSES.includes(status)) && /^\s*<(!doctype|html)/i.test(text)) failWithoutResponse();
    if (!ok) throw new FailedRequest({ status, body: readBody(text), token: headers['Authorization'] });
    // an empty response means success or no data; if it were an error, the user would repeat everything
    return options.responseType === 'text' ? text : JSON.parse(text || '{}');
  }

  private sessionHeaders(other?: string): Record<string, string> {
    const headers: Record<string, string> = { 'Content-Type': 'application/json', 'x-app-version': '2.2' };
    // the token may belong to another garage, so the current one isn't sent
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

/** A backend on another origin may not allow the header for idempotency keys. The browser wouldn't send the request at all. */
const isSameOrigin = () => new URL(settings.BASE_URL).origin === location.origin;

/** Orders, invoices, payments and garages have a `uuid`, by which the backend recognizes them. */
const hasUuid = (body: unknown) => [body].flat().some((item) => !!(item as { uuid?: string } | undefined)?.uuid);

/**
 * Returns a function that tells whether data under these paths has changed since its last call, or since the page was created. Must be
 * called in an injection context.
 */
export function trackChanges(...areas: string[]): () => boolean {
  const http = inject(HttpService);
  let revision = http.revisionOf(...areas);
  return () => {
    const previous = revision;
    revision = http.revisionOf(...areas);
    return revision !== previous;
  };
}

/** The record that the first attempt has stored, if it has the same unique value as the one in the body. */
function sameRecord(refusal: unknown, body: unknown, unique = ''): object | undefined {
  const { stored } = (refusal ?? {}) as { stored?: object };
  // both may be a list of rows, of which the first is compared
  const [first, next] = [stored, body].map((record) => [record as Record<string, string | number> | undefined].flat()[0]?.[unique]);
  return next && isSameName(String(first), String(next)) ? stored : undefined;
}

class FailedRequest extends Error {
  constructor(
    readonly reason: RequestFailure,
    /** The key with which the first attempt was stored. */
    readonly idempotencyKey?: string,
  ) {
    super('refused');
  }
}

/** Also used if a response breaks off. */
function failWithoutResponse(): never {
  throw new FailedRequest({ status: 0 });
}

/** Error responses may be empty or contain an HTML page. */
function readBody(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
