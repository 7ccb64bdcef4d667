/** What the user has chosen in a dialog. */
export interface PickedAnswer {
  /** The value in the request. */
  value: unknown;
  /** The text that is shown. */
  name: string;
  /** Preselected when the dialog is opened again. */
  record?: unknown;
  /** The chosen items, if there can be several. */
  parts?: readonly PickedItem[];
}
export interface PickedItem {
  value: string | number;
  name: string;
  /** The outlets to which the item belongs, if the user chooses from items of several outlets. */
  outlets?: readonly number[];
}

export const pickedItems = (items: readonly PickedItem[]): PickedAnswer => ({
  value: items.map(({ value }) => value),
  name: items.map(({ name }) => name).join(', '),
  parts: items,
});

/** Removes items that belong only to outlets that are no longer chosen. */
export function inOutlets(picked: PickedAnswer, chosen: readonly unknown[]): PickedAnswer {
  const { parts: items } = picked;
  const remaining = items?.filter(({ outlets }) => !outlets || outlets.some((id) => chosen.includes(id)));
  return remaining && remaining.length < items!.length ? pickedItems(remaining) : picked;
}
