const letters = (name: string) =>
  name
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '');

/**
 * Whether a payment mode's name reads like the one that every garage has for cash, in one of these words for it. The money of a mode that is
 * only called so would count as the bank's.
 */
export const readsAsCash = (name = '', words: readonly string[] = ['CASH']) => words.some((cash) => letters(cash) === letters(name));
