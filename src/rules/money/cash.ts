const letters = (name: string) =>
  name
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '');

/**
 * Whether a payment mode's name can be mistaken for "Cash", which every garage has. `words` are the translations of "Cash". Payments in
 * such a mode would be booked to the bank account, not to cash.
 */
export const readsAsCash = (name = '', words: readonly string[] = ['CASH']) => words.some((cash) => letters(cash) === letters(name));
