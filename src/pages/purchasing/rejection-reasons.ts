import { signal } from '@angular/core';
import { keepTyped } from '#core/typed/keep-typed';
import type { PurchaseOrder } from '#backend/purchase-orders';

type OrderId = Pick<PurchaseOrder, 'purchase_order_id'>;
/** By order id. */
type Reasons = Readonly<Record<number, string>>;

/**
 * Reasons for rejecting orders that the user has typed. They are kept after a failure, a reload or when the dialog is closed, until the
 * order is rejected. Must be created in an injection context.
 */
export class RejectionReasons {
  private readonly reasons;

  constructor(page: { params: { typed?: Reasons }; keep(params: { typed?: Reasons }): void }) {
    this.reasons = signal(page.params.typed ?? {});
    keepTyped(page, this.reasons);
  }

  of({ purchase_order_id }: OrderId): string | undefined {
    return this.reasons()[purchase_order_id];
  }
  set({ purchase_order_id }: OrderId, reason: string): void {
    this.reasons.update((reasons) => ({ ...reasons, [purchase_order_id]: reason }));
  }
}
