import type { Checklist, ChecklistTaskRequest } from '#backend/checklists';
import type { Inspection, InspectionGroupRequest, InspectionTaskItem } from '#backend/inspections';
import type { ItemType } from '#backend/value-types';

// An inspection as the sheet uses it. Requests and responses have other names for the same members, so they are converted here.

/** A service or part that is proposed for a checkpoint. */
export interface ProposedItem {
  /** The id of the service or part. */
  id: number;
  type: ItemType;
  name: string;
  quantity: number;
  /** The price of one unit, with or without tax, as the garage enters its rates. Undefined until a user enters it. */
  cost?: number;
  time?: number;
  isApproved: boolean;
  /** Why the customer rejected the item. An item that is neither approved nor rejected is undecided. */
  rejectionId?: number;
  reason?: string;
}

export interface Checkpoint extends ChecklistTaskRequest {
  /** The id in the checklist. Once the inspection is stored and read back, the checkpoint's own id. */
  id: number;
  /** "green", "yellow", "red", an option or a text. Empty if there is no finding. */
  value: string;
  /** The garage's note. */
  note: string;
  customerNote?: string;
  /** URLs. */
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

/** The items of a checkpoint in the format of a request. */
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

/** The checkpoints of a new inspection are sent without an id, because they only have the ids of the checklist. */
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

/** Returns the sections with the ids under which they are stored. */
export const withIdsOf = (sections: readonly Section[], stored: readonly Section[]): Section[] =>
  sections.map((section, index) => ({
    ...section,
    id: stored[index]!.id,
    checkpoints: section.checkpoints.map((checkpoint, at) => ({ ...checkpoint, id: stored[index]!.checkpoints[at]!.id })),
  }));
