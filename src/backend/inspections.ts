import { Injectable } from '@angular/core';
import { pickWhenSet, whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { BackendService } from './backend-service';
import type { CheckpointType } from './checklists';
import type { CustomerData } from './customers';
import type { OrderProperty } from './orders';
import type { Page } from './paging';
import type { UserCar } from './vehicles';
import type { InspectionStatus, ItemType } from './value-types';

const INSPECTIONS = 'oms/inspection';
const REJECTIONS = 'oms/rejection';

interface InspectionBase extends Versioned {
  garage_id: number;
  customer_id: number;
  vehicle_id: number;
  status: InspectionStatus;
  order_id?: number;
  appointment_id?: number;
  odometer_reading?: number;
  fuel_tank_value?: number;
  /**
   * The garage's own order fields, already filled in during the inspection. The order that is created from it takes them over. Older
   * backends don't store them.
   */
  order_properties?: OrderProperty[];
  /** The URL of the document. */
  inspection_pdf?: string;
}
interface TaskBase {
  task_desc: string;
  data_type: CheckpointType;
  /** The choices, separated by ",". */
  options?: string;
  /** "green", "yellow", "red", a choice or a text. */
  value?: string;
  /** URLs of pictures, separated by ",". */
  image_url: string;
  customer_note?: string;
  garage_note?: string;
}
/** A service or part proposed for a checkpoint. */
interface ItemBase {
  item_id: number;
  item_type: ItemType;
  item_name: string;
  quantity: number;
  /** The price of one unit. It includes tax if the garage enters its rates with tax. */
  estimated_cost?: number;
  estimated_time?: number;
  /** Why the customer doesn't want the item. */
  rejection_id?: number | null;
  reason?: string | null;
}

export interface InspectionTaskItem extends ItemBase {
  is_approved?: boolean;
}
export interface InspectionTaskRequest extends TaskBase {
  /** Only set for tasks that are already stored. */
  task_id?: number;
  inspection_task_item_map: InspectionTaskItem[];
}
export interface InspectionGroupRequest {
  group_name: string;
  /** The id of the checklist's section for a new inspection. After that, the id of the inspection's own group. */
  inspection_group_id: number;
  inspection_task_requests: InspectionTaskRequest[];
}
export interface InspectionRequest extends InspectionBase {
  /** The checklist that the inspection is based on. */
  checklist_id?: number;
  inspection_groups: InspectionGroupRequest[];
}

export interface InspectionTask extends TaskBase {
  task_id: number;
  inspection_task_item_maps?: (ItemBase & { approved?: boolean })[];
}
export interface InspectionGroup {
  group_id: number;
  group_name: string;
  inspection_tasks: InspectionTask[];
}
/** Some members have other names than in `InspectionRequest`. */
export interface Inspection extends InspectionBase {
  inspection_id: number;
  /** The number that is shown to users. */
  inspection_number: number;
  inspection_groups: InspectionGroup[];
  customer?: CustomerData;
  user_vehicle?: UserCar;
  created_at: string;
  created_by_name?: string;
  updated_by_name?: string;
  approved_on?: string;
  cancel_reason?: string;
}
export interface InspectionFilter {
  page?: number;
  statuses?: readonly InspectionStatus[];
  order_id?: number;
  inspection_id?: number;
}

export interface InspectionRejection {
  rejection_id?: number;
  reason: string;
  garage_id: number;
}
/** Why an item that an inspection proposed was removed from the order. */
export interface RejectionMapRequest {
  inspection_id: number;
  item_id: number;
  item_type: ItemType;
  reason: string;
  rejection_id: number;
  /** The tasks that proposed the item. */
  inspection_task_id: number[] | null;
  order_id?: number;
}

@Injectable({ providedIn: 'root' })
export class InspectionService extends BackendService {
  createInspection(inspection: InspectionRequest, is_notification_required: boolean) {
    return this.post<Inspection>(INSPECTIONS, inspection, { is_notification_required });
  }
  /** Updates the whole inspection, or only its status. */
  updateInspectionByInspectionId(
    inspectionId: number,
    change: InspectionRequest | { inspection_id: number; status: InspectionStatus },
    is_notification_required: boolean,
  ) {
    return this.put<Inspection>(`${INSPECTIONS}/${inspectionId}`, change, { is_notification_required });
  }
  /** Members that are left out keep their stored value. Runs in the background, so that the user can go on with the next checkpoint. */
  updateInspectionTask(task: Partial<InspectionTaskRequest>, taskId: number) {
    return this.put<InspectionTask>(`${INSPECTIONS}/task/${taskId}`, task, undefined, { background: true });
  }
  cancelInspection(inspectionId: number, cancel_reason?: string, is_notification_required = false) {
    const query = { cancel_reason: whenSet(cancel_reason), is_notification_required: whenSet(is_notification_required) };
    return this.put<object>(`${INSPECTIONS}/cancel/${inspectionId}`, undefined, query);
  }
  getInspections(garage_id: number, filter: InspectionFilter) {
    const query = { garage_id, ...pickWhenSet(filter, 'page', 'statuses', 'order_id', 'inspection_id') };
    return this.get<Page<Inspection, 'inspection_list'>>(INSPECTIONS, query);
  }
  getInspectionCountForGarage(garage_id: number) {
    return this.get<{ count: number }>(`${INSPECTIONS}/count`, { garage_id });
  }
  sendInspectionLinkToCustomer(inspectionId: number) {
    return this.post<object>(`${INSPECTIONS}/notify/${inspectionId}`, undefined);
  }
  /** Finds notes that were written in earlier inspections. */
  searchInspectionNotes(search_string: string) {
    return this.get<string[]>(`${INSPECTIONS}/note`, { search_string });
  }

  searchRejection(garage_id: number, search_string: string) {
    return this.get<InspectionRejection[]>(REJECTIONS, { garage_id, search_string });
  }
  createRejection(rejection: InspectionRejection) {
    return this.post<InspectionRejection>(REJECTIONS, rejection);
  }
  async mapRejectionsOnServicePartRemoval(requests: readonly RejectionMapRequest[]): Promise<void> {
    for (const request of requests) await this.post<object>(`${REJECTIONS}/map/v1`, request);
  }
}
