import { signal } from '@angular/core';
import { keepTyped } from '#core/typed/keep-typed';
import type { PurchaseOrder } from '#backend/purchase-orders';

type Named = Pick<PurchaseOrder, 'purchase_order_id'>;
/** By the ids of their orders. */
type Reasons = Readonly<Record<number, string>>;

/** Why orders are rejected, until they are: a failure, a reload or a closed dialog loses none. Must be made where the page is built. */
export class RejectionReasons {
  private readonly reasons;

  constructor(page: { params: { typed?: Reasons }; keep(params: { typed?: Reasons }): void }) {
    this.reasons = signal(page.params.typed ?? {});
    keepTyped(page, this.reasons);
  }

  of({ purchase_order_id }: Named): string | undefined {
    return this.reasons()[purchase_order_id];
  }
  set({ purchase_order_id }: Named, reason: string): void {
    this.reasons.update((reasons) => ({ ...reasons, [purchase_order_id]: reason }));
  }
}
