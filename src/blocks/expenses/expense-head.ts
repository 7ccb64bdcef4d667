import { t } from '#core/words/translation';
import { PART_PURCHASE } from '#rules/expenses/expenses';

/** How the category of an expense is shown. Only the category of purchased parts is translated, because the garage has named the others. */
export const expenseHeadText = (head: string) => (head === PART_PURCHASE ? t('PART PURCHASE') : head);
