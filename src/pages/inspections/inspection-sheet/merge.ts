import { isSameOffer } from './items/items';
import { type Checkpoint, checkpointsOf, type ProposedItem, type Section } from './sheet';

// Two people may work on one sheet. Each thing has three forms: as it is here, as it was before, and as it is stored now.

export const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** A change made here, else what is stored. */
const latest = <T>(here: T, before: T, stored: T): T => (isSame(here, before) && !isSame(here, stored) ? stored : here);

/** When two people wrote a note, both notes stay. */
function mergedNote(here: string, before: string, stored: string): string {
  if (here === before || stored.includes(here)) return stored;
  return stored === before || here.includes(stored) ? here : `${stored}\n${here}`;
}

const mergedPictures = (here: readonly string[], before: readonly string[], stored: readonly string[]) => [
  ...stored.filter((value) => here.includes(value) || !before.includes(value)),
  ...here.filter((value) => !before.includes(value) && !stored.includes(value)),
];

/** The customer decides on a quantity and a price: no decision outlives a change of them. */
function mergedItem(here: ProposedItem, before: ProposedItem, stored: ProposedItem): ProposedItem {
  if (isSameOffer(here, stored)) return latest(here, before, stored);
  return isSameOffer(here, before) ? stored : here;
}

/** Each proposal under a key of its own: the same service may be proposed twice. */
function byKey(items: readonly ProposedItem[]): Map<string, ProposedItem> {
  const keyed = new Map<string, ProposedItem>();
  for (const item of items) {
    let key = `${item.type} ${item.id}`;
    while (keyed.has(key)) key += ' again';
    keyed.set(key, item);
  }
  return keyed;
}

function mergedItems(here: readonly ProposedItem[], before: readonly ProposedItem[], stored: readonly ProposedItem[]): ProposedItem[] {
  const [own, previous, others] = [byKey(here), byKey(before), byKey(stored)];
  const kept = [...others].flatMap(([key, item]) => {
    const [mine, existing] = [own.get(key), previous.get(key)];
    if (!mine) return existing ? [] : item;
    return existing ? mergedItem(mine, existing, item) : mine;
  });
  const added = [...own].filter(([key]) => !previous.has(key) && !others.has(key)).map(([, item]) => item);
  return [...kept, ...added];
}

function mergedCheckpoint(here: Checkpoint, before: Checkpoint, stored: Checkpoint): Checkpoint {
  const items = mergedItems(here.items, before.items, stored.items);
  const value = latest(here.value, before.value, stored.value);
  const merged = {
    ...stored,
    // where one person found nothing to do and the other proposed something, the proposal stays in sight
    value: value === 'green' && items.length ? (here.value === 'green' ? stored.value : here.value) : value,
    note: mergedNote(here.note, before.note, stored.note),
    pictures: mergedPictures(here.pictures, before.pictures, stored.pictures),
    items,
  };
  // an unchanged checkpoint isn't drawn anew
  return isSame(merged, here) ? here : merged;
}

/** What is stored, with what was changed here since. */
export function merged(here: readonly Section[], before: readonly Section[], stored: readonly Section[]): Section[] {
  const [own, previous] = [here, before].map(
    (sections) => new Map(checkpointsOf(sections).map((checkpoint) => [checkpoint.id, checkpoint])),
  );
  return stored.map((section) => ({
    ...section,
    checkpoints: section.checkpoints.map((checkpoint) => {
      const [mine, existing] = [own!.get(checkpoint.id), previous!.get(checkpoint.id)];
      return mine && existing ? mergedCheckpoint(mine, existing, checkpoint) : checkpoint;
    }),
  }));
}
