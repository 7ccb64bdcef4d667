import { conflicting } from '#core/typed/conflicts';
import { t } from '#core/words/translation';
import type { Checklist, FilledChecklist, FilledTask, HealthCardRequest } from '#backend/checklists';
import type { Order } from '#backend/orders';
import type { ChecklistType } from '#backend/value-types';
import { findingText } from '#rules/inspections/checkpoint-options';

export type FilledSection = FilledChecklist['groups'][number];

/**
 * The checklist's sections, with the findings of a stored sheet if it has the same checklist. Findings at deleted checkpoints are left out.
 */
export function sectionsOf({ checklist_id, check_list_group_list = [] }: Checklist, stored?: FilledChecklist): FilledSection[] {
  const existing = stored?.check_list_id === checklist_id ? stored.groups : [];
  return check_list_group_list.map(({ id, group_name, check_list_task_list = [] }) => {
    const storedTasks = new Map(existing.find((section) => section.id === id)?.tasks.map((task) => [task.id, task]));
    const tasks = check_list_task_list.map(({ id, task_desc, data_type, options, image_url }): FilledTask => {
      const { value, remark, image_url: photo = image_url } = storedTasks.get(id) ?? {};
      return { id, task_desc, data_type, options, value, remark, image_url: photo };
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

type Finding = Pick<FilledTask, 'value' | 'remark' | 'image_url'>;
const findingOf = ({ value, remark, image_url }: FilledTask): Finding => ({ value, remark, image_url });

/** The user's input by checkpoint id, with the previous finding. */
export type Entered = Readonly<Record<number, { typed: Partial<Finding>; before: Finding }>>;

export function enter(entered: Entered, task: FilledTask, typed: Partial<Finding>): Entered {
  const { before = findingOf(task), typed: previous } = entered[task.id] ?? {};
  return { ...entered, [task.id]: { before, typed: { ...previous, ...typed } } };
}

export const withEntered = (stored: FilledSection[], entered: Entered): FilledSection[] =>
  Object.entries(entered).reduce((sections, [id, { typed }]) => changeTask(sections, Number(id), typed), stored);

/**
 * The checkpoints where a colleague has entered a different finding in the meantime. `sent` is input that got no response. It may be
 * stored, so it is no conflict.
 */
export const conflictingTasks = (stored: FilledSection[], entered: Entered, sent: Entered = {}): FilledTask[] =>
  stored
    .flatMap(({ tasks }) => tasks)
    .filter((task) => {
      const { typed = {}, before } = entered[task.id] ?? {};
      const replaced = Object.fromEntries(Object.keys(typed).map((name) => [name, before?.[name as keyof Finding]]));
      return Object.keys(conflicting<Partial<Finding>>(replaced, findingOf(task), typed, sent[task.id]?.typed)).length > 0;
    });

/** The name of a checkpoint with its finding, for example "Brakes (Red, worn)". */
export function nameOf({ task_desc, value, remark }: FilledTask): string {
  const finding = [findingText(value ?? '', t), remark].filter(Boolean).join(', ');
  return finding ? `${task_desc} (${finding})` : task_desc;
}

/**
 * Resolves conflicts. `tasks` are the checkpoints with conflicts, as they are stored now. If `keepsMine` is false, the user's input is
 * dropped where a colleague has changed the same member. All other input stays.
 */
export function resolveConflicts(entered: Entered, tasks: readonly FilledTask[], keepsMine: boolean): Entered {
  const entries = tasks.map((task) => {
    const { before, typed } = entered[task.id]!;
    const names = (Object.keys(typed) as (keyof Finding)[]).filter((name) => keepsMine || (task[name] ?? '') === (before[name] ?? ''));
    return [task.id, { before: findingOf(task), typed: Object.fromEntries(names.map((name) => [name, typed[name]])) }];
  });
  return { ...entered, ...(Object.fromEntries(entries) as Entered) };
}

/** Whether any checkpoint has a value. Remarks and pictures alone say nothing about the vehicle. */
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
