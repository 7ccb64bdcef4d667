import type { Inspection } from '#backend/inspections';
import type { ItemType } from '#backend/words';

/** The inspections that proposed an item, each with its checkpoints that did. What was rejected there needs no further reason. */
export const proposalsOf = (inspections: readonly Inspection[], item: { item_id: number; item_type: ItemType }) =>
  inspections.flatMap(({ inspection_id, inspection_groups }) => {
    const tasks = inspection_groups.flatMap(({ inspection_tasks }) => inspection_tasks);
    const proposing = tasks.filter(({ inspection_task_item_maps = [] }) =>
      inspection_task_item_maps.some(
        ({ item_id, item_type, rejection_id }) => item_id === item.item_id && item_type === item.item_type && !rejection_id,
      ),
    );
    return proposing.length ? [{ inspection_id, inspection_task_id: proposing.map(({ task_id }) => task_id) }] : [];
  });
