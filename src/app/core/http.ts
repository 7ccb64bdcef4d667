import { inject, Injectable } from '@angular/core';
import { ReportedError } from './busy';
import { ErrorHandlerService } from './errors';
import { LoaderService } from './loader';
import { StorageService } from './session';
import { settings } from './settings';

export interface RequestOptions {
  /** How the answer is read; JSON unless said. */
  responseType?: 'text';
  /** Replaces the stored token. */
  authorization?: string;
  /** Writes in the background: nothing covers the page. */
  background?: boolean;
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

const TIME_LIMIT = 60_000;

/** Every request to the backend. A failure is told to the user once, here, and then reaches the caller as a ReportedError. */
@Injectable({ providedIn: 'root' })
export class HttpService {
  private readonly storage = inject(StorageService);
  private readonly errors = inject(ErrorHandlerService);
  private readonly loader = inject(LoaderService);

  async request<T>(method: Method, url: string, body?: unknown, options: RequestOptions = {}): Promise<T> {
    const sent = this.send(method, url, body, options);
    try {
      return (await (method === 'GET' || options.background ? sent : this.loader.during(sent))) as T;
    } catch (error) {
      const { body: reason, token } = error instanceof Refusal ? error : {};
      await this.errors.handleError(reason, token);
      throw new ReportedError(`${method} ${url}`);
    }
  }

  /** For what a page can do without: a failure shows nothing and gives undefined. */
  async silent<T>(method: Method, url: string, body?: unknown, options: RequestOptions = {}): Promise<T | undefined> {
    return this.send(method, url, body, options).then(
      (answer) => answer as T,
      () => undefined,
    );
  }

  private async send(method: Method, url: string, body: unknown, options: RequestOptions): Promise<unknown> {
    const headers = this.sessionHeaders(options.authorization);
    const answer = await fetch(settings.BASE_URL + url, {
      method,
      headers,
      body: typeof body === 'string' || body === undefined ? body : JSON.stringify(body),
      signal: AbortSignal.timeout(TIME_LIMIT),
    });
    if (!answer.ok) throw new Refusal(await answer.json().catch(() => undefined), headers['Authorization']);
    const text = await answer.text();
    // a page of somebody on the way, as of a network that wants a sign-in first: it would be stored as the address of a picture
    if (/^\s*<(!doctype|html)/i.test(text)) throw new Refusal(undefined);
    // an answer without a body says yes, or that there is nothing: taken for a failure, the user would do it all again
    return options.responseType === 'text' ? text : JSON.parse(text || '{}');
  }

  private sessionHeaders(authorization = this.storage.get('AUTH_INFO')?.access_token): Record<string, string> {
    const headers: Record<string, string> = { 'Content-Type': 'application/json', 'x-app-version': '2.2' };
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

/** The backend's no, with the token that asked. */
class Refusal extends Error {
  constructor(
    readonly body: unknown,
    readonly token?: string,
  ) {
    super('refused');
  }
}
