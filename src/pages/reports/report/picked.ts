/** What people chose in a dialog. */
export interface Picked {
  /** As the request takes it. */
  value: unknown;
  /** As people read it. */
  name: string;
  /** What the dialog starts from the next time. */
  record?: unknown;
  /** Each of the things, where several were chosen. */
  parts?: readonly PickedPart[];
}
export interface PickedPart {
  value: string | number;
  name: string;
  /** The outlets that it belongs to, where people choose among the things of several. */
  outlets?: readonly number[];
}

export const pickedParts = (parts: readonly PickedPart[]): Picked => ({
  value: parts.map(({ value }) => value),
  name: parts.map(({ name }) => name).join(', '),
  parts,
});

/** The choice without what belongs to outlets that aren't chosen any more. */
export function inOutlets(picked: Picked, chosen: readonly unknown[]): Picked {
  const { parts } = picked;
  const left = parts?.filter(({ outlets }) => !outlets || outlets.some((id) => chosen.includes(id)));
  return left && left.length < parts!.length ? pickedParts(left) : picked;
}
