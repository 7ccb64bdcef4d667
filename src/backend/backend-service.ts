import { inject } from '@angular/core';
import { address, type Query } from '#core/backend/address';
import { isOutdated, OUTDATED, type Dated } from '#core/backend/changed-meanwhile';
import { sendUtcDate, wholeDays } from '#core/words/dates';
import { HttpService, type RequestOptions } from '#core/backend/http';
import { UtilService } from '#core/messages/util';
import { StorageService } from '#core/session/session';

/**
 * What the requests of all domains stand on: verb, address and query in, one result or one reported error out.
 * Times and days are handed over as the garage's people write them; here they become UTC, which is what answers hold.
 */
export abstract class BackendService {
  protected readonly http = inject(HttpService);
  protected readonly storage = inject(StorageService);
  protected readonly util = inject(UtilService);

  /** The garage that the session works in, read at each call: it may have changed. */
  protected get garage() {
    return this.storage.get('GARAGE_INFO');
  }
  protected get garageId() {
    return this.garage?.garage_id;
  }
  /** The zone in which the garage's people read the clock. */
  protected get zone() {
    return this.garage?.time_zone;
  }

  protected get<T>(path: string, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('GET', address(path, query), undefined, options);
  }
  protected post<T>(path: string, body: unknown, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('POST', address(path, query), body, options);
  }
  /** A POST that stores no record: a question with a long list, or a file. */
  protected ask<T>(path: string, body: unknown, query?: Query, options?: RequestOptions): Promise<T> {
    return this.post(path, body, query, { ...options, isMarked: false });
  }
  protected put<T>(path: string, body: unknown, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('PUT', address(path, query), body, options);
  }
  /**
   * Stores a row of a list from its small form, which hands over the `updated_at` that the list read. When somebody else was faster, the
   * user says whether this row takes the place of theirs; if not, it fails as refused, and the form stays open. Some addresses take it
   * within a list.
   */
  protected async putRow<T>(path: string, row: Dated, toBody: (row: Dated) => unknown = (dated) => dated): Promise<T> {
    try {
      return await this.put<T>(path, toBody(row), undefined, { explains: OUTDATED, isMarked: true });
    } catch (error) {
      const question = 'Do you want to save yours in its place?';
      if (!isOutdated(error) || !(await this.util.confirm('Somebody else has changed this meanwhile', question, 'Yes', 'Cancel', true)))
        throw error;
      return this.put(path, toBody({ ...row, updated_at: null }));
    }
  }
  protected delete<T>(path: string, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('DELETE', address(path, query), undefined, options);
  }
  /** For what a page can do without: a failure shows nothing and gives undefined. */
  protected getQuietly<T>(path: string, query?: Query, options?: RequestOptions): Promise<T | undefined> {
    return this.http.silent('GET', address(path, query), undefined, options);
  }

  protected utc(local: string | null | undefined) {
    return sendUtcDate(local, this.zone);
  }
  /** A copy of the record with these of its times in UTC; those that it doesn't name stay away. */
  protected inUtc<T extends object>(record: T, ...times: (keyof T)[]): T {
    const converted = times.filter((time) => record[time] !== undefined).map((time) => [time, this.utc(record[time] as string | null)]);
    return { ...record, ...(Object.fromEntries(converted) as Partial<T>) };
  }
  /** Whole days of the garage, in UTC. Nothing unless both are given. */
  protected daysInUtc(from: string | null | undefined, to: string | null | undefined) {
    return wholeDays(from, to).map((time) => this.utc(time)) as [from?: string, to?: string];
  }
}

type Domain = abstract new () => BackendService;
type All<T> = (T extends unknown ? (one: T) => void : never) extends (all: infer A) => void ? A : never;

/** The base of a service class that offers the requests of these domains. */
export function offers<D extends Domain[]>(...domains: D) {
  abstract class Service extends BackendService {}
  for (const { prototype } of domains)
    for (const name of Object.getOwnPropertyNames(prototype).filter((ownPropertyName) => ownPropertyName !== 'constructor')) {
      if (name in Service.prototype) throw new Error(`"${name}" stands in two domains`);
      Object.defineProperty(Service.prototype, name, Object.getOwnPropertyDescriptor(prototype, name)!);
    }
  return Service as unknown as abstract new () => All<InstanceType<D[number]>>;
}
