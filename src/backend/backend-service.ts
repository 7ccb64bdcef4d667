import { inject } from '@angular/core';
import { address, type Query } from '../app/core/address';
import { HttpService, type RequestOptions } from '../app/core/http';
import { StorageService } from '../app/core/session';

/** What the requests of all domains stand on: verb, address and query in, one result or one reported error out. */
export abstract class BackendService {
  protected readonly http = inject(HttpService);
  protected readonly storage = inject(StorageService);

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
  protected put<T>(path: string, body: unknown, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('PUT', address(path, query), body, options);
  }
  protected delete<T>(path: string, query?: Query, options?: RequestOptions): Promise<T> {
    return this.http.request('DELETE', address(path, query), undefined, options);
  }
}

type Domain = abstract new () => BackendService;
type All<T> = (T extends unknown ? (one: T) => void : never) extends (all: infer A) => void ? A : never;

/** The base of a service class that offers the requests of these domains. */
export function offers<D extends Domain[]>(...domains: D) {
  abstract class Service extends BackendService {}
  for (const { prototype } of domains)
    for (const name of Object.getOwnPropertyNames(prototype).filter((one) => one !== 'constructor')) {
      if (name in Service.prototype) throw new Error(`"${name}" stands in two domains`);
      Object.defineProperty(Service.prototype, name, Object.getOwnPropertyDescriptor(prototype, name)!);
    }
  return Service as unknown as abstract new () => All<InstanceType<D[number]>>;
}
