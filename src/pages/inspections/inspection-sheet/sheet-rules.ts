import type { InspectionStatus, OrderStatus } from '../../../backend/words';
import type { Checkpoint } from './sheet';

/** "filling": what was found is written down. "deciding": the customer's word on each item. "reading": neither. */
export type Phase = 'filling' | 'deciding' | 'reading';

export interface Situation {
  /** As stored; missing while the inspection isn't. */
  status?: InspectionStatus;
  /** The list that the sheet was opened from. */
  list?: InspectionStatus;
  /** What was done here last, beside filling in. */
  step?: 'edited' | 'finished';
  /** The inspection belongs to a repair order. */
  hasOrder: boolean;
  /** Of that order, once it is loaded. */
  orderStatus?: OrderStatus;
  /** Opened from the order, to be looked at. */
  isInOrder?: boolean;
  /** The door that it was opened by lets it be filled in again, or its items be added to the order. */
  offersEdit?: boolean;
  offersItems?: boolean;
  /** Each item is approved or rejected. */
  isDecided: boolean;
}

export function phaseOf({ status, step, isInOrder }: Situation): Phase {
  if (step) return step === 'edited' ? 'filling' : 'deciding';
  if (status === 'CREATED' || status === 'APPROVED') return 'deciding';
  return isInOrder ? 'reading' : 'filling';
}

const CLOSED: (OrderStatus | undefined)[] = ['COMPLETED', 'PAYMENT_DONE', 'PAYMENT_DUE'];

/** Whether it can be filled in once more. */
export const mayEdit = (one: Situation) =>
  !!one.offersEdit && one.step !== 'edited' && phaseOf(one) !== 'filling' && !CLOSED.includes(one.orderStatus);

const SHEET_ACTIONS = {
  saveDraft: (one: Situation) => phaseOf(one) === 'filling' && one.status !== 'CREATED' && one.status !== 'CONVERTED',
  finish: (one: Situation) => phaseOf(one) === 'filling',
  convert: (one: Situation) => phaseOf(one) === 'deciding' && !one.hasOrder,
  addToOrder: (one: Situation) => {
    if (!one.hasOrder) return false;
    if (one.step === 'edited') return one.status === 'CONVERTED';
    if (one.step === 'finished') return true;
    return one.isInOrder ? !!one.offersItems && one.isDecided : phaseOf(one) === 'deciding';
  },
  skip: (one: Situation) => one.step === 'finished',
};
export type SheetAction = keyof typeof SHEET_ACTIONS;

/** What the foot of the sheet offers. */
export const sheetActions = (situation: Situation) =>
  (Object.keys(SHEET_ACTIONS) as SheetAction[]).filter((action) => SHEET_ACTIONS[action](situation));

/** A finished inspection waits for the customer, unless it belongs to an order; what the customer approved stays so. */
export function statusToStore(asked: 'DRAFT' | 'CREATED', { list, hasOrder }: Pick<Situation, 'list' | 'hasOrder'>): InspectionStatus {
  if (asked === 'DRAFT' || list === 'CREATED') return asked;
  if (list === 'APPROVED') return list;
  return hasOrder ? 'CONVERTED' : asked;
}

/** Only then services and parts are proposed for it. */
export const needsWork = ({ data_type, value }: Checkpoint) => (data_type === 'color' ? value === 'yellow' || value === 'red' : !!value);
