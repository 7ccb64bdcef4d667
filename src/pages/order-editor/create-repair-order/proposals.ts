import type { Inspection } from '#backend/inspections';
import type { OrderRequest } from '#backend/orders';
import type { ItemType } from '#backend/words';

interface Item {
  item_id: number;
  item_type: ItemType;
}

/** The inspections that proposed an item, each with its checkpoints that did. What was rejected there needs no further reason. */
export const proposalsOf = (inspections: readonly Inspection[], item: Item) =>
  inspections.flatMap(({ inspection_id, inspection_groups }) => {
    const tasks = inspection_groups.flatMap(({ inspection_tasks }) => inspection_tasks);
    const proposing = tasks.filter(({ inspection_task_item_maps = [] }) =>
      inspection_task_item_maps.some(
        ({ item_id, item_type, rejection_id }) => item_id === item.item_id && item_type === item.item_type && !rejection_id,
      ),
    );
    return proposing.length ? [{ inspection_id, inspection_task_id: proposing.map(({ task_id }) => task_id) }] : [];
  });

type Lines = Pick<OrderRequest, 'services_break_up' | 'parts_break_up'>;
const linesOf = ({ services_break_up, parts_break_up }: Lines, { item_id, item_type }: Item) =>
  item_type === 'PART'
    ? parts_break_up.filter(({ part_id }) => part_id === item_id)
    : services_break_up.filter(({ service_id }) => service_id === item_id);

/** Whether an order has lost a line of the item. The line of a package may be left, but isn't what the inspection proposed. */
export const isTakenOff = (item: Item, before: Lines, now: Lines): boolean => {
  const { length } = linesOf(now, item);
  return !length || length < linesOf(before, item).length;
};
