import { Injectable } from '@angular/core';
import { offers } from '#backend/backend-service';
import { Orders } from '#backend/orders';

export type TotalDue = Awaited<ReturnType<Orders['getTotalOrdersDueAmount']>>;

/** What changes the sum. */
const AREAS = ['oms/order', 'oms/invoice', 'oms/payment', 'oms/order_return'];

/** What all customers owe the garage. It is slow to sum up: pages share one answer until the app changes it or somebody wants it fresh. */
@Injectable({ providedIn: 'root' })
export class TotalDueService extends offers(Orders) {
  private known?: { state: string; due: TotalDue };

  async getTotalDue(fresh = false): Promise<TotalDue> {
    // with the token in it, whoever signs in next gets a sum of their own
    const state = `${this.garageId} ${this.storage.get('AUTH_INFO')?.access_token} ${this.http.stateOf(...AREAS)}`;
    if (fresh || this.known?.state !== state) this.known = { state, due: await this.getTotalOrdersDueAmount() };
    return this.known.due;
  }
}
