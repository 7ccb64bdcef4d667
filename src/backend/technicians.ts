import { Injectable } from '@angular/core';
import { pickWhenSet, whenSet } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { CustomerData } from './customers';
import type { Page } from './paging';
import type { UserCar } from './vehicles';
import type { ClockInType, ItemType, JobCardNumber, PartStockStatus, WorkStatus } from './value-types';

const ASSIGNMENTS = 'oms/assignment';
const LOGS = 'oms/activity_log';

interface AssignedItem {
  /** The ids of the technicians. Null if nobody has ever been assigned. */
  assigned_to: number[] | null;
  /** A note for the technicians. */
  comment?: string;
  done?: boolean;
  status?: WorkStatus;
  /** Older backends don't send it. */
  updated_at?: string;
}
export interface ServiceAssignment extends AssignedItem {
  service_id: number;
  service_name: string;
  /** The hours that were set for this assignment. `allocated_hours` are the hours of the service on the order. */
  hours?: number;
  allocated_hours?: number;
}
export interface PartAssignment extends AssignedItem {
  part_id: number;
  part_name: string;
  quantity: number;
  part_stock_status?: PartStockStatus;
}
/** An order with the work to be done on it. */
export interface TechnicianAssignment {
  order_id: number;
  external_order_id: JobCardNumber;
  created_at: string;
  user_info_response?: CustomerData;
  user_vehicle_info_response?: UserCar;
  service_assignment_dtos?: ServiceAssignment[];
  part_assignment_dtos?: PartAssignment[];
}
export interface AssignmentRequest {
  order_id: number;
  garage_id: number;
  order_servicing_detail_request: {
    item_id: number;
    item_type: ItemType;
    /** All technicians of the item. An empty list removes all of them. */
    user_ids: number[];
    /** Null removes the hours. */
    hours?: number | null;
    comment?: string;
    note: '';
    /** The value that the page has loaded. If a colleague has changed the item since, the whole request is refused. */
    updated_at?: string;
  }[];
}
export interface AssignmentFilter {
  status?: WorkStatus;
  page_number?: number;
  user_id?: number;
  order_id?: number;
}

interface Work {
  garage_id: number;
  user_id: number;
  user_name?: string;
  type: ClockInType;
  order_id?: number;
  /** "UNASSIGNED" for work on a whole order that isn't assigned to the technician. */
  log_type?: 'ASSIGNED' | 'UNASSIGNED';
  note?: string;
  hours?: number;
  /** For a part: the total quantity that was used on the order so far. */
  quantity?: number;
}
export interface ActivityLogRequest extends Work {
  /** The service or part. */
  item_id?: number | null;
  /**
   * For a part: the quantity, status and index of its line when the technician chose it. With them the backend finds the line, and notices
   * if a colleague has used or changed it.
   */
  shown_quantity?: number;
  shown_done?: boolean;
  shown_place?: number;
  /** A note about the work that ends. Older backends ignore it and store `note` with the new work. */
  ended_note?: string;
  /** The work is still running. */
  is_active: boolean;
  log_out?: boolean;
  /** Whether the work that ends is finished. */
  is_completed?: boolean;
  start_time?: string | null;
  end_time?: string | null;
}
/** Current or past work of a technician. */
export interface ActivityLog extends Work {
  id: number;
  service_id?: number;
  service_name?: string;
  external_order_id?: JobCardNumber;
  vehicle_name?: string;
  reg_number?: string;
  start_time: string;
  end_time?: string;
}
/** Times are formatted as "H:MM". */
export interface TechnicianWorkSummary {
  time_spent_today: string;
  time_spent_week: string;
  time_spent_month: string;
}
export interface CurrentActivitySummary {
  user_id: number;
  service_name?: string;
  external_order_id?: JobCardNumber;
  start_time?: string;
  /** Formatted as "H:MM". */
  time_spent_today: string;
}
/** All work on one item of an order. */
export interface WorkLogGroup {
  service_id: number;
  service_name: string;
  type: ClockInType;
  /** In minutes. */
  total_time: number;
  quantity?: number;
  note?: string;
  /** The ids of the technicians, separated by ",". */
  user_id: string;
  start_time?: string;
  end_time?: string;
  vehicle_name?: string;
  reg_number?: string;
  external_order_id?: JobCardNumber;
}

type Assignments = Page<TechnicianAssignment, 'technician_assignments'>;
type Logs = Page<ActivityLog, 'technician_activity_logs'>;

@Injectable({ providedIn: 'root' })
export class MechanicAssignmentService extends BackendService {
  getMechanicOrder(garage_id: number, filter: AssignmentFilter) {
    const { status, page_number = 0 } = filter;
    return this.get<Assignments>(ASSIGNMENTS, { garage_id, status, page_number, ...pickWhenSet(filter, 'user_id', 'order_id') });
  }
  /** Returns what a technician has to do. With `order_id`, returns all work on that order, also that of colleagues. */
  getMechanicOrderForUser(garage_id: number, userId: number, status?: WorkStatus, page_number = 0, order_id?: number) {
    const path = order_id ? ASSIGNMENTS : `${ASSIGNMENTS}/${userId}`;
    return this.get<Assignments>(path, { garage_id, page_number, status, order_id: whenSet(order_id) });
  }
  /** Returns orders that a technician can start working on as a whole. */
  getUnassignedTechnicianOrder(garage_id: number, page_number: number, user_id?: number) {
    return this.get<Assignments>(`${ASSIGNMENTS}/unassigned`, { garage_id, page_number, user_id: whenSet(user_id) });
  }
  postOrderMechanic(request: AssignmentRequest) {
    // in the background, because it changes stored data: after a lost response, other values must not be refused as a second record
    return this.post<object>(`${ASSIGNMENTS}/v2`, request, undefined, { background: true });
  }

  postClockedInService(log: ActivityLogRequest) {
    // in the background: after a lost response, the next log must not be refused as a changed copy of this one
    return this.post<ActivityLog>(LOGS, this.inUtc(log, 'start_time', 'end_time'), undefined, { background: true });
  }
  /** Ends the running work and starts the new work in one request. */
  switchTechnicianActivityLog(runningId: number, log: ActivityLogRequest) {
    return this.put<ActivityLog>(`${LOGS}/switch/${runningId}`, this.inUtc(log, 'start_time'));
  }
  updateTechnicianActivityLog(logId: number, log: Omit<ActivityLogRequest, 'type'>) {
    return this.put<ActivityLog>(`${LOGS}/${logId}`, this.inUtc(log, 'end_time'));
  }
  /** Returns the running work, or all work so far. */
  getTechnicianActivityLog(garage_id: number, page_number: number, running: boolean, user_id: number) {
    return this.get<Logs>(LOGS, { garage_id, status: whenSet(running), page_number, user_id });
  }
  /** Returns all work on an order, or on one of its items. */
  technicianWorkLog(order_id: number, page_number: number, item_id?: number) {
    const query = { order_id, garage_id: this.garageId, is_user_details: true, page_number, item_id: whenSet(item_id) };
    return this.get<Logs>(`${LOGS}/`, query);
  }
  technicianWorkLogGrouping(order_id: number) {
    return this.get<WorkLogGroup[]>(`${LOGS}/service_group`, { order_id });
  }
  getMechanicWorkSummary(garage_id: number, user_id: number) {
    return this.get<TechnicianWorkSummary>(`${LOGS}/summary`, { garage_id, user_id });
  }
  /** Returns what these technicians are working on. */
  getActivityLogSummary(garage_id: number, user_ids: readonly number[]) {
    return this.get<CurrentActivitySummary[]>(`${LOGS}/current_activity_summary`, { garage_id, user_ids });
  }
}
