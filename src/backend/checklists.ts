import { Injectable } from '@angular/core';
import { whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { BackendService } from './backend-service';
import type { ChecklistType } from './value-types';

const CHECKLISTS = 'oms/checklist';
const HEALTH_CARDS = 'oms/healthcard';

export type CheckpointType = 'text' | 'options' | 'color';
export interface ChecklistTaskRequest {
  task_desc: string;
  data_type: CheckpointType;
  /** The choices, separated by ",". */
  options?: string;
}
/** A checkpoint. */
export interface ChecklistTask extends ChecklistTaskRequest, Versioned {
  id: number;
  image_url?: string;
}
export interface ChecklistGroup {
  id: number;
  group_name: string;
  check_list_task_list?: ChecklistTask[];
}
export interface Checklist {
  checklist_id: number;
  garage_id: number;
  /** The checklist's name. Its type is `check_list_type_enum`. */
  check_list_type: string;
  check_list_type_enum: ChecklistType;
  check_list_group_list?: ChecklistGroup[];
}
export interface ChecklistRequest {
  /** The checklist's name. */
  type: string;
  check_list_type_enum: ChecklistType;
  groups?: { group_name: string; tasks: ChecklistTaskRequest[] }[];
}

/** A checkpoint with its result. `value` is "green", "yellow", "red", a choice or a text. */
export interface FilledTask extends ChecklistTask {
  value?: string | null;
  remark?: string;
}
export interface FilledChecklist {
  check_list_id: number;
  type: string;
  check_list_type_enum: ChecklistType;
  groups: { id: number; group_name: string; tasks: FilledTask[] }[];
}
/** The check-in sheet, check-out sheet or health card of an order. */
export interface HealthCardRequest extends Versioned {
  check_list_type_enum: ChecklistType;
  customer_id: number;
  garage_id: number;
  odometer?: number;
  /** The id of the repair order, despite its name. */
  purchase_order_id: number;
  user_vehicle_id?: number;
  check_list: FilledChecklist;
  /** URLs of pictures of the vehicle. */
  image_urls?: string[];
}
export interface HealthCard extends Versioned {
  health_card_id: number;
  /** The type, not the name as in `Checklist`. */
  check_list_type: ChecklistType;
  check_list: FilledChecklist;
  image_urls?: string[];
  /** The URL of the document. */
  health_card_link?: string;
}

@Injectable({ providedIn: 'root' })
export class ChecklistService extends BackendService {
  getAllCheckListsByGarageId(include_details = true) {
    return this.get<Checklist[]>(`${CHECKLISTS}/all`, { garage_id: this.garageId, include_details: whenSet(include_details) });
  }
  getCheckSheetByType(checklist_type: ChecklistType) {
    return this.get<Checklist[]>(`${CHECKLISTS}/v2`, { garage_id: this.garageId, checklist_type });
  }
  /** Finds a checklist by its name, with all sections or only the one named `group_name`. Returns an empty object if there is none. */
  getByCheckListTypeAndGroup(type: string, group_name?: string) {
    return this.get<Partial<Checklist>>(CHECKLISTS, { type, garage_id: this.garageId, group_name });
  }
  creatCheckList(checklist: ChecklistRequest) {
    return this.post<Checklist>(CHECKLISTS, { ...checklist, garage_id: this.garageId });
  }
  /** Renames the checklist. */
  editCheckListType(type: string, checklistId: number) {
    return this.put<Checklist>(`${CHECKLISTS}/${checklistId}`, {}, { type });
  }
  deleteCheckList(checklistId: number) {
    return this.delete<object>(`${CHECKLISTS}/${checklistId}`);
  }

  addSection(group_name: string, checklistId: number) {
    return this.post<Checklist>(`${CHECKLISTS}/${checklistId}/group`, { group_name });
  }
  editGroupName(checklistId: number, groupId: number, group_name: string) {
    return this.put<object>(`${CHECKLISTS}/${checklistId}/group/${groupId}`, { group_name });
  }
  deleteCheckListGroup(checklistId: number, groupId: number) {
    return this.delete<object>(`${CHECKLISTS}/${checklistId}/group/${groupId}`);
  }
  addCheckPoint(task: ChecklistTaskRequest, checklistId: number, groupId: number) {
    return this.post<Checklist>(`${CHECKLISTS}/${checklistId}/group/${groupId}/task`, task);
  }
  /** Members that are left out keep their stored value. */
  editTaskName({ id, ...changes }: Partial<ChecklistTask>, checklistId: number, groupId: number) {
    return this.putRow<Checklist>(`${CHECKLISTS}/${checklistId}/group/${groupId}/task/${id}`, changes);
  }
  deleteCheckListTask(checklistId: number, taskId: number) {
    return this.delete<object>(`${CHECKLISTS}/${checklistId}/task/${taskId}`);
  }

  createHealthCardV2(card: HealthCardRequest) {
    return this.post<HealthCard>(HEALTH_CARDS, card);
  }
  createHealthCardPutV2(card: HealthCardRequest, cardId: number) {
    return this.put<HealthCard>(`${HEALTH_CARDS}/${cardId}`, card);
  }
  /** Returns the sheets in the order of their creation. If there are several of a type, the last one is valid. */
  getHealthCardByOrderId(order_id: number, garage_id: number) {
    return this.get<HealthCard[]>(`${HEALTH_CARDS}/v2`, { order_id, garage_id });
  }
}
