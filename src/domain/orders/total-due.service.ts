import { Injectable } from '@angular/core';
import { offers } from '../../backend/backend-service';
import { Orders } from '../../backend/orders';

export type TotalDue = Awaited<ReturnType<Orders['getTotalOrdersDueAmount']>>;

/** What all customers owe the garage. It is slow to sum up: pages share one answer until somebody wants it fresh. */
@Injectable({ providedIn: 'root' })
export class TotalDueService extends offers(Orders) {
  private known?: { session: string; due: TotalDue };

  async getTotalDue(fresh = false): Promise<TotalDue> {
    // the next to sign in asks for their own
    const session = `${this.garageId} ${this.storage.get('AUTH_INFO')?.access_token}`;
    if (fresh || this.known?.session !== session) this.known = { session, due: await this.getTotalOrdersDueAmount() };
    return this.known.due;
  }
}
