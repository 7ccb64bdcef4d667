import { BackendService } from './backend-service';

export interface ShiftMaster {
  shift_master_id: number;
  shift_name: string;
}
/** The user's own shift; empty while none is open. */
export interface ShiftStatus {
  shift_id?: number;
  shift_master_name?: string;
  shift_start_timestamp?: string;
  active_shift?: boolean;
  /** Cash declared at the start. */
  initial_cash_amount?: number;
}

export abstract class Bays extends BackendService {
  getTodayShifts(garageId: number) {
    return this.get<ShiftMaster[]>('oms/master/shift/today', { garageId });
  }
  getShiftStatus(garageId: number, userId: number) {
    return this.get<ShiftStatus>('oms/shift/module', { garageId, userId });
  }
}
