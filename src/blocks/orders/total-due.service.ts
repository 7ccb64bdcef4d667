import { inject, Injectable } from '@angular/core';
import { HttpService } from '#core/backend/http';
import { StorageService } from '#core/session/session';
import { OrderSearchService } from '#backend/orders';

export type TotalDue = Awaited<ReturnType<OrderSearchService['getTotalOrdersDueAmount']>>;

/** What changes the sum. */
const AREAS = ['oms/order', 'oms/invoice', 'oms/payment', 'oms/order_return'];

/** What all customers owe the garage. It is slow to sum up: pages share one answer until the app changes it or somebody wants it fresh. */
@Injectable({ providedIn: 'root' })
export class TotalDueService {
  private readonly backend = inject(OrderSearchService);
  private readonly http = inject(HttpService);
  private readonly storage = inject(StorageService);
  private known?: { state: string; due: TotalDue };

  async getTotalDue(fresh = false): Promise<TotalDue> {
    // with the token in it, whoever signs in next gets a sum of their own
    const [garage, user] = [this.storage.get('GARAGE_INFO'), this.storage.get('AUTH_INFO')];
    const state = `${garage?.garage_id} ${user?.access_token} ${this.http.stateOf(...AREAS)}`;
    if (fresh || this.known?.state !== state) this.known = { state, due: await this.backend.getTotalOrdersDueAmount() };
    return this.known.due;
  }
}
