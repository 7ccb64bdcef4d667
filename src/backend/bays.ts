import type { Versioned } from '#core/backend/changed-meanwhile';
import { Injectable } from '@angular/core';
import { pathSegment, whenSet } from '#core/backend/address';
import { BackendService, mixin } from './backend-service';
import type { Page } from './paging';
import type { JobCardNumber, Weekday } from './value-types';

const BAYS = 'token/bay';
const SHIFT_MASTERS = 'oms/master/shift';
const SHIFTS = 'oms/shift/module';
const DENOMINATIONS = 'oms/shift/denomination';

export interface BayRequest extends Versioned {
  garage_id: number;
  name: string;
  /** Whether the garage uses the bay at all. */
  status: boolean;
  /** An order is in the bay. */
  busy: boolean;
}
export interface Bay extends BayRequest {
  bay_id: number;
  current_job_card_number?: JobCardNumber;
}
export interface BayFilter {
  busy?: boolean;
  status?: boolean;
  includeToken?: boolean;
}
export interface BaySwitchRequest {
  bay_id: number;
  old_bay_id: number;
  order_id: number;
  job_card_number: JobCardNumber;
}
/** The time that an order spent in a bay. */
export interface BayUsage {
  job_card_number: JobCardNumber;
  status: 'IN_PROGRESS' | 'COMPLETED';
  check_in_time: string;
  check_out_time?: string;
}
export interface OrderBay {
  bay: Bay;
  bayUsageHistory?: BayUsage;
}

export interface ShiftMasterRequest extends Versioned {
  garage_id: number;
  shift_name: string;
  /** "HH:mm:ss", like `end_time`. */
  start_time: string;
  end_time: string;
  /** The names of the weekdays, separated by ",". */
  days: string;
}
export interface ShiftMaster extends Omit<ShiftMasterRequest, 'days'> {
  shift_master_id: number;
  days: Weekday[];
}
/** The user's own shift. Empty if none is open. */
export interface ShiftStatus {
  shift_id?: number;
  shift_master_name?: string;
  shift_start_timestamp?: string;
  active_shift?: boolean;
  /** The cash that the user counted at the start of the shift. */
  initial_cash_amount?: number;
}
export interface ShiftStartRequest {
  garage_id: number;
  user_id: number;
  user_name?: string;
  initial_cash_amount: number;
}
export interface ShiftHistoryEntry {
  shift_id: number;
  shift_master_name?: string;
  user_id: number;
  user_name?: string;
  shift_start_timestamp: string;
  shift_end_timestamp?: string;
  active_shift: boolean;
  initial_cash_amount?: number;
  /** The URL of the summary. */
  pdf_link?: string;
}
/** The number of notes or coins of one value. */
export interface CashDenomination {
  currency_code: string;
  denomination: number;
  count: number;
}
/** The amount received through one payment method. */
export interface ShiftDeclaration {
  method: string;
  method_id: number;
  amount: number;
}
export interface ShiftDenominationRequest extends Versioned {
  shift_id: number;
  garage_id: number;
  user_id: number;
  /** The cash, in the garage's currency. */
  total_amount: number;
  declarations: ShiftDeclaration[];
  denomination: CashDenomination[];
}
export interface ShiftDenomination extends ShiftDenominationRequest {
  shift_denomination_id: number;
}

/** Bays, and the shifts of the staff. */
export abstract class Bays extends BackendService {
  getAllBays(garage_id: number, { busy, includeToken, status }: BayFilter = {}) {
    return this.get<Bay[]>(BAYS, { garage_id, busy, includeToken, status });
  }
  createBay(bay: BayRequest) {
    return this.post<Bay>(BAYS, bay);
  }
  updateBay(bay: BayRequest, bayId: number) {
    return this.putRow<Bay>(`${BAYS}/${bayId}`, bay);
  }
  manualAssignBay(bayId: number, orderId: number, jobCardNumber: JobCardNumber) {
    return this.post<object>(`${BAYS}/assign/${bayId}/${orderId}/${pathSegment(jobCardNumber)}`, {});
  }
  switchBay(change: BaySwitchRequest) {
    return this.post<object>(`${BAYS}/switch`, change);
  }
  /** Returns the bays that an order is in now, or all that it has ever been in. */
  getBayByOrderId(order_id: number, active: boolean) {
    return this.get<OrderBay[]>(`${BAYS}/order`, { order_id, active });
  }
  bayUsageHistory(bay_id: number, page_number: number) {
    return this.get<Page<BayUsage>>('token/bay_usage_history', { bay_id, page_number });
  }
  /** Returns the token of an order that waits for a free bay. */
  getBayToken(garage_id: number, order_id: number) {
    return this.get<Page<{ token_id: number }>>('token/token', { garage_id, page: 0, order_id });
  }

  getAllShiftMaster(garageId: number) {
    return this.get<ShiftMaster[]>(SHIFT_MASTERS, { garageId });
  }
  getTodayShifts(garageId: number) {
    return this.get<ShiftMaster[]>(`${SHIFT_MASTERS}/today`, { garageId });
  }
  createShiftMaster(master: ShiftMasterRequest) {
    return this.post<ShiftMaster>(SHIFT_MASTERS, master);
  }
  updateShiftMaster(master: ShiftMasterRequest, masterId: number) {
    return this.putRow<ShiftMaster>(`${SHIFT_MASTERS}/${masterId}`, master);
  }
  getShiftStatus(garageId: number, userId: number) {
    return this.get<ShiftStatus>(SHIFTS, { garageId, userId });
  }
  startShift(request: ShiftStartRequest) {
    return this.post<ShiftStatus>(SHIFTS, request);
  }
  endShift(shiftId: number) {
    return this.put<object>(`${SHIFTS}/${shiftId}`, {});
  }
  getShiftHistory(garageId: number, pageNumber: number, userId?: number) {
    return this.get<Page<ShiftHistoryEntry>>(`${SHIFTS}/history`, { garageId, pageNumber, userId: whenSet(userId) });
  }
  createShiftDenomination(declared: ShiftDenominationRequest) {
    return this.post<ShiftDenomination>(DENOMINATIONS, declared);
  }
  /** Returns an empty object if nothing was declared. */
  getExistingShiftDenominations(ShiftId: number) {
    return this.get<Partial<ShiftDenomination>>(DENOMINATIONS, { ShiftId });
  }
  updateShiftDenomination(declared: ShiftDenominationRequest, denominationId: number) {
    return this.put<ShiftDenomination>(`${DENOMINATIONS}/${denominationId}`, declared);
  }
}

@Injectable({ providedIn: 'root' })
export class BayService extends mixin(Bays) {}
