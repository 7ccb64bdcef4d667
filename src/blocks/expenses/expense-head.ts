import { t } from '#core/words/translation';
import { PART_PURCHASE } from '#rules/expenses/expenses';

/** How an expense's head is shown. All but that of purchased parts are the garage's own words. */
export const shownHead = (head: string) => (head === PART_PURCHASE ? t('PART PURCHASE') : head);
