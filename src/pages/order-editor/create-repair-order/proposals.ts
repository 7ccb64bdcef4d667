import type { Inspection } from '#backend/inspections';
import type { OrderRequest } from '#backend/orders';
import type { ItemType } from '#backend/value-types';

interface Item {
  item_id: number;
  item_type: ItemType;
}

/**
 * The inspections that have proposed an item, each with the checkpoints that did. Items that were rejected there are left out, because they
 * already have a reason.
 */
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

/**
 * Whether a line of the item was removed from the order. If another line is left, it is from a package and not what the inspection has
 * proposed.
 */
export const isRemoved = (item: Item, before: Lines, now: Lines): boolean => {
  const { length } = linesOf(now, item);
  return !length || length < linesOf(before, item).length;
};
