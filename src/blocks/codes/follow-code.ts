import { effect, inject } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import { DiscountCodeService } from '#backend/discounts';
import { CODE_REFUSALS } from '#rules/codes/checks';
import type { AppliedCode } from './applied-code';

const TYPING_PAUSE_MS = 300;

/**
 * Lets the backend price buy-and-get codes whenever the cart changes. Must be called in an injection context. The returned function waits
 * until the current cart is priced, and returns whether that worked.
 */
export function keepCodePriced(applied: AppliedCode, adjustment: () => number = () => 0): () => Promise<boolean> {
  const codes = inject(DiscountCodeService);
  const util = inject(UtilService);
  const { garage_id, time_zone } = inject(StorageService).garage;

  /**
   * Removes the code if the cart costs less with the discounts that it replaced, which may be the case after a change. Returns whether the
   * code stays.
   */
  async function checkCode(): Promise<boolean> {
    const refusal = applied.removeIfBeaten();
    if (refusal) await util.presentToast(CODE_REFUSALS[refusal]);
    return !refusal;
  }

  async function price(): Promise<boolean> {
    const content = applied.unpriced();
    if (!content) return true;
    const { total_order_amount, ...lines } = applied.toPrice();
    const is_update = applied.isStored(applied.code()!);
    try {
      const response = await codes.applyPromotionCode({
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
      applied.applyPrices(content, response);
      return await checkCode();
    } catch (error) {
      if (!(error instanceof ReportedError)) throw error;
      // an order must not contain a refused code; if the connection failed, the code is tried again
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
    return checkCode();
  };
}

/** Returns a function that loads the record of a stored order's code. Must be called in an injection context. */
export function storedCode(applied: AppliedCode): () => Promise<void> {
  const codes = inject(DiscountCodeService);
  const { garage_id } = inject(StorageService).garage;
  return async () => {
    const { discount_code_id } = applied.reference() ?? {};
    // a stored order contains the terms of its code, but not its name and description
    if (!discount_code_id || applied.code()?.discount_code) return;
    const { discount_code_responses } = await codes.getAllDiscountCode(garage_id, { type: 'ALL', discount_code_id });
    const [code] = discount_code_responses;
    if (code && applied.reference()?.discount_code_id === discount_code_id) applied.recognize(code);
  };
}
