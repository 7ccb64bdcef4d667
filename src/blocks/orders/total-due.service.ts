import { inject, Injectable } from '@angular/core';
import { HttpService } from '#core/backend/http';
import { StorageService } from '#core/session/session';
import { OrderSearchService } from '#backend/orders';

export type TotalDue = Awaited<ReturnType<OrderSearchService['getTotalOrdersDueAmount']>>;

/** The parts of the backend whose changes affect the total. */
const AREAS = ['oms/order', 'oms/invoice', 'oms/payment', 'oms/order_return'];

/**
 * What all customers owe the garage. The total takes long to calculate, so pages share it until something changes or a page requests it
 * again.
 */
@Injectable({ providedIn: 'root' })
export class TotalDueService {
  private readonly backend = inject(OrderSearchService);
  private readonly http = inject(HttpService);
  private readonly storage = inject(StorageService);
  private cached?: { state: string; due: TotalDue };

  async getTotalDue(fresh = false): Promise<TotalDue> {
    // contains the token, so that the next user who signs in gets their own total
    const [garage, user] = [this.storage.get('GARAGE_INFO'), this.storage.get('AUTH_INFO')];
    const state = `${garage?.garage_id} ${user?.access_token} ${this.http.revisionOf(...AREAS)}`;
    if (fresh || this.cached?.state !== state) this.cached = { state, due: await this.backend.getTotalOrdersDueAmount() };
    return this.cached.due;
  }
}
