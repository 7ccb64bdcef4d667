/** What the user has chosen in a dialog. */
export interface PickedAnswer {
  /** The value in the request. */
  value: unknown;
  /** The text that is shown. */
  name: string;
  /** Preselected when the dialog is opened again. */
  record?: unknown;
  /** The chosen items, if there can be several. */
  parts?: readonly PickedPart[];
}
export interface PickedPart {
  value: string | number;
  name: string;
  /** The outlets to which the item belongs, if the user chooses from items of several outlets. */
  outlets?: readonly number[];
}

export const pickedParts = (parts: readonly PickedPart[]): PickedAnswer => ({
  value: parts.map(({ value }) => value),
  name: parts.map(({ name }) => name).join(', '),
  parts,
});

/** Removes items that belong only to outlets that are no longer chosen. */
export function inOutlets(picked: PickedAnswer, chosen: readonly unknown[]): PickedAnswer {
  const { parts } = picked;
  const remaining = parts?.filter(({ outlets }) => !outlets || outlets.some((id) => chosen.includes(id)));
  return remaining && remaining.length < parts!.length ? pickedParts(remaining) : picked;
}
