import { inject } from '@angular/core';
import { withQuery, type Query } from '#core/backend/address';
import { isOutdated, OUTDATED, type Versioned } from '#core/backend/changed-meanwhile';
import { sendUtcDate, wholeDays } from '#core/words/dates';
import { HttpService, type RequestOptions } from '#core/backend/http';
import { UtilService } from '#core/messages/util';
import { StorageService } from '#core/session/session';

/**
 * The base of all services that send requests to the backend. Each method takes a path and a query and returns one result. If a request
 * fails, the user sees a message and the caller gets an error.
 *
 * Callers pass times and days in the garage's time zone. They are converted to UTC here. Responses contain UTC.
 */
export abstract class BackendService {
  protected readonly http = inject(HttpService);
  protected readonly storage = inject(StorageService);
  protected readonly util = inject(UtilService);

  /** The garage that the user currently works in. It is read at each call, because the user may switch to another one. */
  protected get garage() {
    return this.storage.get('GARAGE_INFO');
  }
  protected get garageId() {
    return this.garage?.garage_id;
  }
  protected get zone() {
    return this.garage?.time_zone;
  }

  protected get<T>(path: string, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('GET', withQuery(path, query), undefined, options);
  }
  protected post<T>(path: string, body: unknown, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('POST', withQuery(path, query), body, options);
  }
  /** Sends a POST that creates no record and may be repeated: a query with a long list, or a file. */
  protected postRepeatable<T>(path: string, body: unknown, query?: Query, options?: RequestOptions): Promise<T> {
    return this.post(path, body, query, { ...options, hasIdempotencyKey: false });
  }
  protected put<T>(path: string, body: unknown, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('PUT', withQuery(path, query), body, options);
  }
  /**
   * Saves a row from a list's dialog. `row` contains the `updated_at` that the list has loaded. If a colleague has changed the row since,
   * the user decides whether to overwrite it. If not, the call fails and the dialog stays open. `toBody` is needed for paths that expect
   * the row in an array.
   */
  protected async putRow<T>(path: string, row: Versioned, toBody: (row: Versioned) => unknown = (dated) => dated): Promise<T> {
    try {
      return await this.put<T>(path, toBody(row), undefined, { handledStatus: OUTDATED, hasIdempotencyKey: true });
    } catch (error) {
      const question = 'Do you want to replace it with yours?';
      if (!isOutdated(error) || !(await this.util.confirm('A colleague has changed this', question, 'Yes', 'Cancel', true))) throw error;
      return this.put(path, toBody({ ...row, updated_at: null }));
    }
  }
  protected delete<T>(path: string, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('DELETE', withQuery(path, query), undefined, options);
  }
  /** For data that a page can do without. If the request fails, no message is shown and the result is undefined. */
  protected getQuietly<T>(path: string, query?: Query, options?: RequestOptions): Promise<T | undefined> {
    return this.http.silent('GET', withQuery(path, query), undefined, options);
  }

  protected utc(local: string | null | undefined) {
    return sendUtcDate(local, this.zone);
  }
  /** Returns a copy of the record with the named times converted to UTC. Times that the record doesn't contain aren't added. */
  protected inUtc<T extends object>(record: T, ...times: (keyof T)[]): T {
    const converted = times.filter((time) => record[time] !== undefined).map((time) => [time, this.utc(record[time] as string | null)]);
    return { ...record, ...(Object.fromEntries(converted) as Partial<T>) };
  }
  /** Converts a period of whole days in the garage's time zone to UTC. Returns no times unless both days are set. */
  protected daysInUtc(from: string | null | undefined, to: string | null | undefined) {
    return wholeDays(from, to).map((time) => this.utc(time)) as [from?: string, to?: string];
  }
}

type Domain = abstract new () => BackendService;
type UnionToIntersection<T> = (T extends unknown ? (member: T) => void : never) extends (members: infer M) => void ? M : never;

/** Creates a base class with the requests of several domains. */
export function mixin<D extends Domain[]>(...domains: D) {
  abstract class Service extends BackendService {}
  for (const { prototype } of domains)
    for (const name of Object.getOwnPropertyNames(prototype).filter((ownPropertyName) => ownPropertyName !== 'constructor')) {
      if (name in Service.prototype) throw new Error(`"${name}" is defined in two domains`);
      Object.defineProperty(Service.prototype, name, Object.getOwnPropertyDescriptor(prototype, name)!);
    }
  return Service as unknown as abstract new () => UnionToIntersection<InstanceType<D[number]>>;
}
