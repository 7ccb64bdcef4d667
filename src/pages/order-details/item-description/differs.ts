const withoutTrailingSpaces = (text: string) => text.replace(/ +$/, '');

/** Whether a text differs from the item's own description. If the item has none, any text does. */
export const isDescriptionDiffer = (typed: string, own: string | undefined) =>
  !own || withoutTrailingSpaces(typed) !== withoutTrailingSpaces(own);
