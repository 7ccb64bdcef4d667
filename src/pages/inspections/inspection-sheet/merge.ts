import { isSameOffer } from './items/items';
import { type Checkpoint, checkpointsOf, type ProposedItem, type Section } from './sheet';

// Two users may work on the same sheet. The functions take three versions: the user's (`mine`), the one that the user started from
// (`before`), and the one that is stored now (`stored`).

export const isSame = (value: unknown, other: unknown) => JSON.stringify(value) === JSON.stringify(other);

/** The user's value if the user has changed it, otherwise the stored value. */
const latest = <T>(mine: T, before: T, stored: T): T => (isSame(mine, before) && !isSame(mine, stored) ? stored : mine);

/** If both users wrote a note, both notes are kept. */
function mergeNotes(mine: string, before: string, stored: string): string {
  if (mine === before || stored.includes(mine)) return stored;
  return stored === before || mine.includes(stored) ? mine : `${stored}\n${mine}`;
}

const mergePictures = (mine: readonly string[], before: readonly string[], stored: readonly string[]) => [
  ...stored.filter((value) => mine.includes(value) || !before.includes(value)),
  ...mine.filter((value) => !before.includes(value) && !stored.includes(value)),
];

/** The customer approves a quantity at a price. If one user has changed these, a decision of the other no longer applies. */
function mergeItem(mine: ProposedItem, before: ProposedItem, stored: ProposedItem): ProposedItem {
  if (isSameOffer(mine, stored)) return latest(mine, before, stored);
  return isSameOffer(mine, before) ? stored : mine;
}

/** Gives each item a unique key, because the same service may be proposed twice. */
function byKey(items: readonly ProposedItem[]): Map<string, ProposedItem> {
  const keyed = new Map<string, ProposedItem>();
  for (const item of items) {
    let key = `${item.type} ${item.id}`;
    while (keyed.has(key)) key += ' again';
    keyed.set(key, item);
  }
  return keyed;
}

function mergeItems(mine: readonly ProposedItem[], before: readonly ProposedItem[], stored: readonly ProposedItem[]): ProposedItem[] {
  const [myItems, previousItems, storedItems] = [byKey(mine), byKey(before), byKey(stored)];
  const kept = [...storedItems].flatMap(([key, item]) => {
    const [myItem, previous] = [myItems.get(key), previousItems.get(key)];
    if (!myItem) return previous ? [] : item;
    return previous ? mergeItem(myItem, previous, item) : myItem;
  });
  const added = [...myItems].filter(([key]) => !previousItems.has(key) && !storedItems.has(key)).map(([, item]) => item);
  return [...kept, ...added];
}

function mergeCheckpoint(mine: Checkpoint, before: Checkpoint, stored: Checkpoint): Checkpoint {
  const items = mergeItems(mine.items, before.items, stored.items);
  const value = latest(mine.value, before.value, stored.value);
  const merged = {
    ...stored,
    // if one user chose green and the other proposed an item, the item stays visible
    value: value === 'green' && items.length ? (mine.value === 'green' ? stored.value : mine.value) : value,
    note: mergeNotes(mine.note, before.note, stored.note),
    pictures: mergePictures(mine.pictures, before.pictures, stored.pictures),
    items,
  };
  // the same object, so that an unchanged checkpoint isn't rendered again
  return isSame(merged, mine) ? mine : merged;
}

/** Returns the stored sheet with the user's changes. */
export function mergeSections(mine: readonly Section[], before: readonly Section[], stored: readonly Section[]): Section[] {
  const [myCheckpoints, previousCheckpoints] = [mine, before].map(
    (sections) => new Map(checkpointsOf(sections).map((checkpoint) => [checkpoint.id, checkpoint])),
  );
  return stored.map((section) => ({
    ...section,
    checkpoints: section.checkpoints.map((checkpoint) => {
      const [myCheckpoint, previous] = [myCheckpoints!.get(checkpoint.id), previousCheckpoints!.get(checkpoint.id)];
      return myCheckpoint && previous ? mergeCheckpoint(myCheckpoint, previous, checkpoint) : checkpoint;
    }),
  }));
}
