import { Injectable } from '@angular/core';
import { chosen, whenSet } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { CustomerData } from './customers';
import type { Page } from './paging';
import type { UserCar } from './vehicles';
import type { ClockInType, ItemType, JobCardNumber, PartStockStatus, WorkStatus } from './words';

const ASSIGNMENTS = 'oms/assignment';
const LOGS = 'oms/activity_log';

interface AssignedItem {
  /** Technicians; null while nobody ever was. */
  assigned_to: number[] | null;
  /** A note to them. */
  comment?: string;
  done?: boolean;
  status?: WorkStatus;
  /** When this was changed last, as far as the backend says. */
  updated_at?: string;
}
export interface ServiceAssignment extends AssignedItem {
  service_id: number;
  service_name: string;
  /** Hours for the work: as the garage gave them, and as the service itself has them. */
  hours?: number;
  allocated_hours?: number;
}
export interface PartAssignment extends AssignedItem {
  part_id: number;
  part_name: string;
  quantity: number;
  part_stock_status?: PartStockStatus;
}
/** An order with what is to be done on it. */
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
    /** All technicians of the item; an empty list removes everybody. */
    user_ids: number[];
    /** Null takes them back. */
    hours?: number | null;
    comment?: string;
    note: '';
    /** As it was read: if somebody has changed the item since, the whole request is refused. */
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
  /** "UNASSIGNED" for a whole order that nobody had. */
  log_type?: 'ASSIGNED' | 'UNASSIGNED';
  note?: string;
  hours?: number;
  /** Of a part: all that was used on the order so far. */
  quantity?: number;
}
export interface ActivityLogRequest extends Work {
  /** The service or part. */
  item_id?: number | null;
  /**
   * Of a part: its line when the technician chose it, and where that stood among the order's parts. By this the backend knows the line, and
   * whether somebody else has used or changed it.
   */
  shown_quantity?: number;
  shown_done?: boolean;
  shown_place?: number;
  /** What was typed about the work that ends. Backends that don't know it keep the note with the new work. */
  ended_note?: string;
  /** It runs from now on. */
  is_active: boolean;
  log_out?: boolean;
  /** The work that ends is finished. */
  is_completed?: boolean;
  start_time?: string | null;
  end_time?: string | null;
}
/** What a technician works or worked on. */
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
/** As "H:MM". */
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
  /** As "H:MM". */
  time_spent_today: string;
}
/** All work on one item of an order. */
export interface WorkLogGroup {
  service_id: number;
  service_name: string;
  type: ClockInType;
  /** Minutes. */
  total_time: number;
  quantity?: number;
  note?: string;
  /** Ids joined by ",". */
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
    return this.get<Assignments>(ASSIGNMENTS, { garage_id, status, page_number, ...chosen(filter, 'user_id', 'order_id') });
  }
  /** What one technician has to do. With an order, all that is to be done on it, whoever does it. */
  getMechanicOrderForUser(garage_id: number, userId: number, status?: WorkStatus, page_number = 0, order_id?: number) {
    const path = order_id ? ASSIGNMENTS : `${ASSIGNMENTS}/${userId}`;
    return this.get<Assignments>(path, { garage_id, page_number, status, order_id: whenSet(order_id) });
  }
  /** Orders that a technician may take up as a whole. */
  getUnassignedTechnicianOrder(garage_id: number, page_number: number, user_id?: number) {
    return this.get<Assignments>(`${ASSIGNMENTS}/unassigned`, { garage_id, page_number, user_id: whenSet(user_id) });
  }
  postOrderMechanic(request: AssignmentRequest) {
    // changes what is there: whoever got no answer and saves once more has read it again, and means no other record
    return this.post<object>(`${ASSIGNMENTS}/v2`, request, undefined, { background: true });
  }

  postClockedInService(log: ActivityLogRequest) {
    // one screen sends many of them: a log whose answer got lost must not stand in the way of another
    return this.post<ActivityLog>(LOGS, this.inUtc(log, 'start_time', 'end_time'), undefined, { background: true });
  }
  /** Ends the running work and begins the new one at once. */
  switchTechnicianActivityLog(runningId: number, log: ActivityLogRequest) {
    return this.put<ActivityLog>(`${LOGS}/switch/${runningId}`, this.inUtc(log, 'start_time'));
  }
  updateTechnicianActivityLog(logId: number, log: Omit<ActivityLogRequest, 'type'>) {
    return this.put<ActivityLog>(`${LOGS}/${logId}`, this.inUtc(log, 'end_time'));
  }
  /** The running work, or all that was ever done. */
  getTechnicianActivityLog(garage_id: number, page_number: number, running: boolean, user_id: number) {
    return this.get<Logs>(LOGS, { garage_id, status: whenSet(running), page_number, user_id });
  }
  /** All work on an order, or on one item of it. */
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
  /** What these technicians do now. */
  getActivityLogSummary(garage_id: number, user_ids: readonly number[]) {
    return this.get<CurrentActivitySummary[]>(`${LOGS}/current_activity_summary`, { garage_id, user_ids });
  }
}
