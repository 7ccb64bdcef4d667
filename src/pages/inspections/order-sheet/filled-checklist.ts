import type { Checklist, FilledChecklist, FilledTask, HealthCardRequest } from '#backend/checklists';
import type { Order } from '#backend/orders';
import type { ChecklistType } from '#backend/words';

export type FilledSection = FilledChecklist['groups'][number];

/** The checklist's sections, with what a stored sheet of the same checklist holds for the checkpoints that are still there. */
export function sectionsOf({ checklist_id, check_list_group_list = [] }: Checklist, stored?: FilledChecklist): FilledSection[] {
  const known = stored?.check_list_id === checklist_id ? stored.groups : [];
  return check_list_group_list.map(({ id, group_name, check_list_task_list = [] }) => {
    const found = new Map(known.find((section) => section.id === id)?.tasks.map((task) => [task.id, task]));
    const tasks = check_list_task_list.map(({ id, task_desc, data_type, options, image_url }): FilledTask => {
      const { value, remark, image_url: taken = image_url } = found.get(id) ?? {};
      return { id, task_desc, data_type, options, value, remark, image_url: taken };
    });
    return { id, group_name, tasks };
  });
}

export const changeTask = (sections: FilledSection[], id: number, changes: Partial<FilledTask>): FilledSection[] =>
  sections.map((section) =>
    section.tasks.some((task) => task.id === id)
      ? { ...section, tasks: section.tasks.map((task) => (task.id === id ? { ...task, ...changes } : task)) }
      : section,
  );

/** A remark or a picture alone tells nothing about the vehicle. */
export const hasFinding = (sections: FilledSection[]) => sections.some(({ tasks }) => tasks.some(({ value }) => value));

export function sheetRequest(
  order: Order,
  check_list_type_enum: ChecklistType,
  { checklist_id, check_list_type }: Checklist,
  groups: FilledSection[],
): HealthCardRequest {
  return {
    check_list_type_enum,
    customer_id: order.customer_id,
    garage_id: order.garage_id,
    odometer: order.odometer_reading,
    purchase_order_id: order.order_id,
    user_vehicle_id: order.user_car_id,
    check_list: { type: check_list_type, check_list_type_enum, check_list_id: checklist_id, groups },
  };
}
