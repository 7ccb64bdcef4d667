const withoutTrailingBlanks = (text: string) => text.replace(/ +$/, '');

/** Whether a text says more than the item's own. Items without one leave everything to the order. */
export const isDescriptionDiffer = (typed: string, own: string | undefined) =>
  !own || withoutTrailingBlanks(typed) !== withoutTrailingBlanks(own);
