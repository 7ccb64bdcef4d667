import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { PaymentChannel, PaymentMethodName } from '#backend/words';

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

const letters = (name: string) => name.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');
/** Whether a name reads like the mode that every garage has for cash. The money of one that is only called so would count as the bank's. */
export const readsAsCash = (name: string) => [KNOWN.CASH, t(KNOWN.CASH)].some((cash) => letters(cash) === letters(name));
