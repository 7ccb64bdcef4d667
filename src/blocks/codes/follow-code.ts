import { effect, inject } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import { DiscountCodeService } from '#backend/discounts';
import { CODE_REFUSALS } from '#rules/codes/checks';
import type { AppliedCode } from './applied-code';

const TYPING_PAUSE_MS = 300;

/**
 * Has buy-and-get codes priced whenever the cart changes. Must be called where the page is built. What it returns waits until the cart
 * is priced as it stands, and tells whether it is.
 */
export function followCode(applied: AppliedCode, adjustment: () => number = () => 0): () => Promise<boolean> {
  const codes = inject(DiscountCodeService);
  const util = inject(UtilService);
  const { garage_id, time_zone } = inject(StorageService).garage;

  /** No code makes a bill dearer than the discounts whose place it took: the cart may have grown since. */
  async function stands(): Promise<boolean> {
    const refusal = applied.giveWay();
    if (refusal) await util.presentToast(CODE_REFUSALS[refusal]);
    return !refusal;
  }

  async function price(): Promise<boolean> {
    const content = applied.unpriced();
    if (!content) return true;
    const { total_order_amount, ...lines } = applied.toPrice();
    const is_update = applied.isStored(applied.code()!);
    try {
      const answer = await codes.applyPromotionCode({
        ...lines,
        garage_id,
        time_zone,
        is_update,
        promotion_rule: is_update ? applied.code()!.promotion_rule : undefined,
        customer_id: applied.cart.customerId()!,
        discount_code_id: applied.code()!.discount_code_id!,
        total_order_amount: total_order_amount + adjustment(),
        appointment_date: applied.cart.visit?.(),
      });
      applied.answer(content, answer);
      return await stands();
    } catch (error) {
      if (!(error instanceof ReportedError)) throw error;
      // the order must not name a code that was refused; without a connection it is asked about again
      if (error.isRefusal && content === applied.unpriced()) applied.withdraw();
      return false;
    }
  }

  effect((onCleanup) => {
    if (!applied.unpriced()) return;
    const timer = setTimeout(() => void price(), TYPING_PAUSE_MS);
    onCleanup(() => clearTimeout(timer));
  });
  return async () => {
    while (applied.unpriced()) if (!(await price())) return false;
    return stands();
  };
}

/** Reads the record of a stored order's code. Must be called where the page is built. */
export function storedCode(applied: AppliedCode): () => Promise<void> {
  const codes = inject(DiscountCodeService);
  const { garage_id } = inject(StorageService).garage;
  return async () => {
    const { discount_code_id } = applied.mark() ?? {};
    // of a stored order's code the terms are known, but not what people read about it
    if (!discount_code_id || applied.code()?.discount_code) return;
    const { discount_code_responses } = await codes.getAllDiscountCode(garage_id, { type: 'ALL', discount_code_id });
    const [code] = discount_code_responses;
    if (code && applied.mark()?.discount_code_id === discount_code_id) applied.recognize(code);
  };
}
