import { text } from '#core/words/text';
import type { InspectionStatus, OrderStatus } from '#backend/value-types';
import type { Checkpoint } from './sheet';

/** "filling": the user enters findings. "deciding": the user records the customer's decision on each item. "reading": neither. */
export type Phase = 'filling' | 'deciding' | 'reading';

export interface Situation {
  /** The stored status. Undefined until the inspection is stored. */
  status?: InspectionStatus;
  /** Whether the user has reopened or finished the inspection during this visit. */
  step?: 'edited' | 'finished';
  /** The inspection belongs to a repair order. */
  hasOrder: boolean;
  /** The status of that order. Undefined until it is loaded. */
  orderStatus?: OrderStatus;
  /** The sheet was opened from the order. */
  isOpenedFromOrder?: boolean;
  /** Whether the page that opened the sheet allows editing it, or adding its items to the order. */
  offersEdit?: boolean;
  offersItems?: boolean;
  /** Every item is approved or rejected. */
  isDecided: boolean;
}

const CLOSED: (OrderStatus | undefined)[] = ['COMPLETED', 'PAYMENT_DONE', 'PAYMENT_DUE'];

/** Approved items can't be added to such an order. */
const isClosed = ({ orderStatus }: Situation) => orderStatus === 'CANCELLED' || CLOSED.includes(orderStatus);
const isCancelled = ({ status }: Situation) => status === 'CANCELLED' || status === 'REJECTED';

export function phaseOf(situation: Situation): Phase {
  const { status, step, isOpenedFromOrder } = situation;
  if (isCancelled(situation)) return 'reading';
  if (step === 'edited') return 'filling';
  if (!status || status === 'DRAFT') return isOpenedFromOrder ? 'reading' : 'filling';
  if (isClosed(situation)) return 'reading';
  // the customer can approve items while the work is in progress
  return status !== 'CONVERTED' || step || isOpenedFromOrder ? 'deciding' : 'reading';
}

/** Whether the inspection can be reopened for editing. */
export const mayEdit = (situation: Situation) =>
  !!situation.offersEdit && !isCancelled(situation) && phaseOf(situation) !== 'filling' && !CLOSED.includes(situation.orderStatus);

const SHEET_ACTIONS = {
  saveDraft: (situation: Situation) =>
    phaseOf(situation) === 'filling' && situation.status !== 'CREATED' && situation.status !== 'CONVERTED',
  finish: (situation: Situation) => phaseOf(situation) === 'filling',
  convert: (situation: Situation) => phaseOf(situation) === 'deciding' && !situation.hasOrder,
  addToOrder: (situation: Situation) => {
    if (!situation.hasOrder || situation.status === 'DRAFT' || isCancelled(situation)) return false;
    if (situation.step === 'edited') return situation.status === 'CONVERTED';
    if (situation.step === 'finished') return phaseOf(situation) === 'deciding';
    if (situation.isOpenedFromOrder) return situation.isDecided && (!!situation.offersItems || phaseOf(situation) === 'deciding');
    return phaseOf(situation) === 'deciding' || (phaseOf(situation) === 'reading' && situation.isDecided);
  },
  skip: (situation: Situation) => situation.step === 'finished',
};
export type SheetAction = keyof typeof SHEET_ACTIONS;

/** The buttons in the footer of the sheet. */
export const sheetActions = (situation: Situation) =>
  (Object.keys(SHEET_ACTIONS) as SheetAction[]).filter((action) => SHEET_ACTIONS[action](situation));

/** Whether the items can be added to the order as soon as the last one is decided. */
export const awaitsDecisions = (situation: Situation) =>
  phaseOf(situation) === 'deciding' && !SHEET_ACTIONS.addToOrder(situation) && SHEET_ACTIONS.addToOrder({ ...situation, isDecided: true });

/**
 * The status that a save stores. A finished inspection waits for the customer, unless it belongs to an order. An approved inspection stays
 * approved when it is finished again, and a converted one always stays converted.
 */
export function statusToStore(requested: 'DRAFT' | 'CREATED', { status, hasOrder, isOpenedFromOrder }: Situation): InspectionStatus {
  if (status === 'CONVERTED') return status;
  if (requested === 'DRAFT') return requested;
  if (!isOpenedFromOrder && (status === 'CREATED' || status === 'APPROVED')) return status;
  return hasOrder ? 'CONVERTED' : requested;
}

/** Describes what has happened to an inspection since the user loaded it. */
export function newsOf(status: InspectionStatus): string {
  if (status === 'APPROVED') return text('The customer has just approved this inspection.');
  if (status === 'CONVERTED') return text('A colleague has already created a repair order from this inspection.');
  if (status === 'CANCELLED' || status === 'REJECTED') return text('This inspection has been cancelled.');
  return text('A colleague has worked on this inspection.');
}

/** Whether services and parts can be proposed for a checkpoint. */
export const needsWork = ({ data_type, value }: Checkpoint) => (data_type === 'color' ? value === 'yellow' || value === 'red' : !!value);
