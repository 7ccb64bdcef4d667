import type { Checklist, ChecklistTaskRequest } from '#backend/checklists';
import type { Inspection, InspectionGroupRequest, InspectionTaskItem } from '#backend/inspections';
import type { ItemType } from '#backend/words';

// An inspection as the sheet works with it. The records that travel have other names for the same things on their way in and out.

/** A service or part proposed for a checkpoint. */
export interface ProposedItem {
  /** The id of the service or part. */
  id: number;
  type: ItemType;
  name: string;
  quantity: number;
  /** Of one unit, as the garage enters its rates. Missing until somebody does. */
  cost?: number;
  time?: number;
  isApproved: boolean;
  /** Why the customer doesn't want it. Neither approved nor rejected: undecided. */
  rejectionId?: number;
  reason?: string;
}

export interface Checkpoint extends ChecklistTaskRequest {
  /** The id in the checklist, until the inspection is stored and read back: then the checkpoint's own. */
  id: number;
  /** "green", "yellow", "red", a choice or a text; empty while nothing was found. */
  value: string;
  /** The garage's. */
  note: string;
  customerNote?: string;
  /** Addresses. */
  pictures: readonly string[];
  items: readonly ProposedItem[];
}

export interface Section {
  id: number;
  name: string;
  checkpoints: readonly Checkpoint[];
}

export const checkpointsOf = (sections: readonly Section[]) => sections.flatMap(({ checkpoints }) => checkpoints);

const withCheckpoints = ({ checkpoints }: Section) => checkpoints.length > 0;

export function sectionsOfChecklist({ check_list_group_list = [] }: Checklist): Section[] {
  const sections = check_list_group_list.map(({ id, group_name, check_list_task_list = [] }) => ({
    id,
    name: group_name,
    checkpoints: check_list_task_list.map(({ id, task_desc, data_type, options }) => ({
      id,
      task_desc,
      data_type,
      options,
      value: '',
      note: '',
      pictures: [],
      items: [],
    })),
  }));
  return sections.filter(withCheckpoints);
}

export function sectionsOfInspection({ inspection_groups }: Inspection): Section[] {
  const sections = inspection_groups.map(({ group_id, group_name, inspection_tasks }) => ({
    id: group_id,
    name: group_name,
    checkpoints: inspection_tasks.map((task): Checkpoint => ({
      id: task.task_id,
      task_desc: task.task_desc,
      data_type: task.data_type,
      options: task.options,
      value: task.value ?? '',
      note: task.garage_note ?? '',
      customerNote: task.customer_note,
      pictures: task.image_url ? task.image_url.split(',') : [],
      items: (task.inspection_task_item_maps ?? []).map((item) => ({
        id: item.item_id,
        type: item.item_type,
        name: item.item_name,
        quantity: item.quantity,
        cost: item.estimated_cost,
        time: item.estimated_time,
        isApproved: !!item.approved,
        rejectionId: item.rejection_id ?? undefined,
        reason: item.reason ?? undefined,
      })),
    })),
  }));
  return sections.filter(withCheckpoints);
}

/** The proposals of a checkpoint as they travel. */
export const itemsToSend = (items: readonly ProposedItem[]): InspectionTaskItem[] =>
  items.map((item) => ({
    item_id: item.id,
    item_type: item.type,
    item_name: item.name,
    quantity: item.quantity,
    estimated_cost: item.cost,
    estimated_time: item.time,
    is_approved: item.isApproved,
    rejection_id: item.rejectionId ?? null,
    reason: item.reason ?? null,
  }));

/** The checkpoints of a new inspection have no id yet: what they hold is their checklist's. */
export const groupsToSend = (sections: readonly Section[], isStored: boolean): InspectionGroupRequest[] =>
  sections.map(({ id, name, checkpoints }) => ({
    group_name: name,
    inspection_group_id: id,
    inspection_task_requests: checkpoints.map(({ id: task_id, items, note, customerNote, pictures, ...found }) => ({
      ...(isStored && { task_id }),
      ...found,
      garage_note: note,
      customer_note: customerNote,
      image_url: pictures.join(),
      inspection_task_item_map: itemsToSend(items),
    })),
  }));

/** The same sections with the ids that they were stored under. */
export const withIdsOf = (sections: readonly Section[], stored: readonly Section[]): Section[] =>
  sections.map((section, index) => ({
    ...section,
    id: stored[index]!.id,
    checkpoints: section.checkpoints.map((checkpoint, at) => ({ ...checkpoint, id: stored[index]!.checkpoints[at]!.id })),
  }));
