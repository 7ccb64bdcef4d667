import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { PaymentChannel, PaymentMethodName } from '#backend/words';
import { readsAsCash } from '#rules/money/cash';

const KNOWN: Record<PaymentChannel | PaymentMethodName, string> = {
  CASH: text('CASH'),
  DEBIT_CARD: text('DEBIT_CARD'),
  CREDIT_CARD: text('CREDIT_CARD'),
  CHEQUE: text('CHEQUE'),
  BANK_TRANSFER: text('BANK_TRANSFER'),
  PAYMENT_LINK: text('PAYMENT_LINK'),
  LOYALTY_POINT: text('LOYALTY_POINT'),
  CREDIT_POINT: text('CREDIT_POINT'),
};

/** How a payment mode is shown. One that the garage named itself stays as it was typed, whatever word that is. */
export const shownMode = (mode = '') => (mode in KNOWN ? t(mode) : mode);

/** Whether a name reads like cash, in English or in the user's language. */
export const isCalledCash = (name: string) => readsAsCash(name, [KNOWN.CASH, t(KNOWN.CASH)]);
