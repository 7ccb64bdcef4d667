import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { PaymentChannel, PaymentMethodName } from '#backend/value-types';
import { readsAsCash } from '#rules/money/cash';

const STANDARD_MODES: Record<PaymentChannel | PaymentMethodName, string> = {
  CASH: text('CASH'),
  DEBIT_CARD: text('DEBIT_CARD'),
  CREDIT_CARD: text('CREDIT_CARD'),
  CHEQUE: text('CHEQUE'),
  BANK_TRANSFER: text('BANK_TRANSFER'),
  PAYMENT_LINK: text('PAYMENT_LINK'),
  LOYALTY_POINT: text('LOYALTY_POINT'),
  CREDIT_POINT: text('CREDIT_POINT'),
};

/** The name of a payment mode as it is shown. Only standard modes are translated; the garage's own names stay the same. */
export const paymentModeText = (mode = '') => (mode in STANDARD_MODES ? t(mode) : mode);

/** Whether a name can be mistaken for "Cash", in English or in the user's language. */
export const isCalledCash = (name: string) => readsAsCash(name, [STANDARD_MODES.CASH, t(STANDARD_MODES.CASH)]);
