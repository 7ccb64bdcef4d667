import { Injectable } from '@angular/core';
import { pickWhenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import type { RequestOptions } from '#core/backend/http';
import { BackendService, mixin } from './backend-service';
import type { PartRecord, ServiceMaster } from './catalogue';
import type { CustomerData } from './customers';
import type { ServicePackage } from './packages';
import type { Page } from './paging';
import type { UserCar } from './vehicles';
import type { AppointmentStatus, Weekday } from './value-types';

const APPOINTMENTS = 'oms/appointment';
const SLOTS = 'oms/time_slot';

/** A part that the customer booked, with its quantity. */
export interface BookedPart {
  id: number;
  quantity: number;
}
interface AppointmentBase {
  garage_id: number;
  customer_id: number;
  vehicle_id: number;
  /** When the customer brings the vehicle. */
  scheduled_date: string;
  time_slot_id?: number | null;
  /** The id of the user who takes care of the appointment. */
  assign_to?: number | null;
  assign_to_name?: string;
  pick_up_and_drop_provided?: boolean;
  tag_ids?: number[] | null;
  comment?: string;
  discount_code?: string;
  discount_code_id?: number;
  other_parts_json?: BookedPart[];
}
export interface AppointmentRequest extends AppointmentBase {
  package_ids?: number[];
  other_service_ids?: number[];
}
/** Members that are left out keep their stored value. */
export interface AppointmentChange extends Partial<AppointmentRequest>, Versioned {
  appointment_status?: AppointmentStatus;
}
export interface Appointment extends AppointmentBase, Versioned {
  appointment_id: number;
  appointment_status: AppointmentStatus;
  customer?: CustomerData;
  user_vehicle?: UserCar;
  service_packages?: ServicePackage[];
  /** Services that were booked in addition to the packages. */
  other_services?: ServiceMaster[];
  other_parts?: PartRecord[];
  /** URLs of the pictures. */
  images?: string[];
  checked_in_time?: string | null;
  /** "anonymousUser" if the customer booked the appointment. */
  created_by?: string;
  created_by_name?: string;
  /** The reminder whose link the customer used to book. */
  reminder_id?: number | null;
  /** The order that was created from the appointment. */
  order_id?: number;
}
/** What an order takes over from its appointment. Pages pass it on under these names. */
export interface BookedItems {
  appointment_id?: number;
  appointment_status?: AppointmentStatus;
  package?: ServicePackage[];
  extra_services?: ServiceMaster[];
  other_parts?: PartRecord[] | null;
  other_parts_json?: BookedPart[] | null;
}
/** Filtering by an appointment's or order's id finds appointments in every status. */
export interface AppointmentFilter {
  appointment_id?: number;
  order_id?: number;
  customer_id?: number;
  vehicle_id?: number;
  from?: string;
  to?: string;
  statuses?: readonly AppointmentStatus[];
  /** The user that the appointments are assigned to. */
  user_id?: number;
}

/** A period on a weekday in which the garage takes bookings. Times are in the garage's time zone, as "HH:mm:ss". */
export interface TimeSlot extends Versioned {
  time_slot_id?: number;
  garage_id: number;
  day_of_week: Weekday;
  start_time: string;
  end_time: string;
  /** The number of appointments that can be booked in this slot. */
  slot_count: number;
  is_active: boolean;
  /** The number of appointments already booked on the requested day. */
  booked_slot_count?: number;
}

export abstract class Appointments extends BackendService {
  getAppointments(garage_id: number, page_number: number, filter: AppointmentFilter) {
    const [from, to] = this.daysInUtc(filter.from, filter.to);
    const related = pickWhenSet(filter, 'appointment_id', 'order_id', 'customer_id', 'vehicle_id');
    const query = { garage_id, page_number, ...related, from, to, ...pickWhenSet(filter, 'statuses', 'user_id') };
    return this.get<Page<Appointment, 'appointments'>>(APPOINTMENTS, query);
  }
  /** Loads the appointment as it is stored now. */
  async getAppointment(garage_id: number, appointment_id: number): Promise<Appointment | undefined> {
    return (await this.getAppointments(garage_id, 0, { appointment_id })).appointments[0];
  }
  getAppointmentCountByStatuses(garage_id: number, statuses: readonly AppointmentStatus[]) {
    return this.get<number>(`${APPOINTMENTS}/count`, { garage_id, statuses });
  }
  createAppointment(appointment: AppointmentRequest, is_notification_required: boolean) {
    return this.post<Appointment>(APPOINTMENTS, this.inUtc(appointment, 'scheduled_date'), { is_notification_required });
  }
  updateAppointment(change: AppointmentChange, appointmentId: number, is_notification_required: boolean, options?: RequestOptions) {
    const sent = this.inUtc(change, 'scheduled_date');
    return this.put<Appointment>(`${APPOINTMENTS}/${appointmentId}`, sent, { is_notification_required }, options);
  }
  appointmentCheckIn(appointmentId: number) {
    return this.put<object>(`${APPOINTMENTS}/${appointmentId}/check_in`, {});
  }
  /** Returns the slots of a day in the garage's time zone, with the number of appointments booked in each. */
  getGaragePropertyTimeSlotByDate(date: string, garage_id: number) {
    return this.get<TimeSlot[]>(`${SLOTS}/booking`, { date, garage_id });
  }
}

@Injectable({ providedIn: 'root' })
export class BookingSlotService extends BackendService {
  getAllSlotMaster(garage_id: number) {
    return this.get<TimeSlot[]>(SLOTS, { garage_id });
  }
  createSlotMaster(slots: readonly TimeSlot[]) {
    return this.post<TimeSlot[]>(`${SLOTS}/v1`, slots);
  }
  updateSlotMaster(slot: TimeSlot) {
    return this.putRow<TimeSlot[]>(`${SLOTS}/v1`, slot, (row) => [row]);
  }
}

@Injectable({ providedIn: 'root' })
export class AppointmentService extends mixin(Appointments) {}
