import type { Garage, GarageUser } from '#core/session/records';
import {
  BUYERS,
  CANCEL_ORDER,
  CASHIERS,
  CREATE_INVOICE,
  EDIT_INVOICE,
  EDIT_ORDER,
  GARAGE_OWNER,
  mayOpen,
  ORDER_EDITORS,
  VOID_INVOICE,
} from '#core/session/roles';
import { text } from '#core/words/text';
import type { GarageProperties } from '#backend/garage-properties';
import type { Invoice } from '#backend/invoices';
import type { InspectionStatus, OrderMode, OrderStatus, OrderType, PartStockStatus } from '#backend/value-types';
import { BILLED, IN_WORK, OPEN, SETTLED } from './status';

/** What determines the actions that are possible on an order. Data that a page hasn't loaded yet counts as missing. */
export interface OrderSituation {
  order: {
    order_status: OrderStatus;
    order_type: OrderType;
    invoice_id?: number | null;
    /** The order is the sale of a maintenance contract. */
    amc_invoice?: boolean;
    created_at?: string;
    parts_break_up?: readonly { part_stock_status?: PartStockStatus }[];
  };
  garage: Pick<Garage, 'part_issuance_enabled' | 'part_issuance_enabled_date'>;
  user: GarageUser | null;
  properties?: Partial<Pick<GarageProperties, 'mechanic_assignment_enabled' | 'order_sub_status_enabled'>>;
  inspection?: { inspection_id?: number; status?: InspectionStatus } | null;
  /** The payments that remain after all refunds. */
  refundable?: number;
  /** The amounts due and overpaid. Each side of a split bill has its own. */
  due?: number;
  overpaid?: number;
}

/** All members of a rule must match. A list matches if one of its entries does. */
interface Rule {
  status?: readonly OrderStatus[];
  notStatus?: readonly OrderStatus[];
  type?: readonly OrderType[];
  roles?: readonly string[];
  when?: (situation: OrderSituation) => boolean;
}
const matches = ({ status, notStatus, type, roles, when }: Rule, situation: OrderSituation): boolean =>
  (!status || status.includes(situation.order.order_status)) &&
  !notStatus?.includes(situation.order.order_status) &&
  (!type || type.includes(situation.order.order_type)) &&
  (!roles || mayOpen(situation.user, roles)) &&
  (!when || when(situation));
const allowed = <A extends string>(rules: Record<A, Rule>, situation: OrderSituation): A[] =>
  (Object.keys(rules) as A[]).filter((action) => matches(rules[action], situation));

/** Nothing is due any more, but somebody gets a refund. */
const isOverpaid = ({ due = 0, overpaid = 0 }: OrderSituation) => due <= 0 && overpaid > 0;

/** The actions in an order's menu, in the order in which they are shown. */
const ORDER_ACTIONS = {
  editOrder: { status: OPEN },
  editInvoice: { status: ['PAYMENT_DUE'] },
  returnItems: { status: SETTLED, roles: CASHIERS, when: ({ order }) => !order.amc_invoice },
  editHealthCard: { notStatus: ['CANCELLED'], type: ['REPAIR_ORDER', 'AMC'] },
  downloadTechnicianCopy: { status: OPEN },
  createPurchaseOrder: { status: OPEN, roles: BUYERS },
  editInternalNotes: {},
  createInspection: { status: OPEN, when: ({ inspection }) => !inspection?.inspection_id || inspection.status === 'CANCELLED' },
  editInspection: {
    status: OPEN,
    when: ({ inspection }) => !!inspection?.inspection_id && inspection.status !== 'REJECTED' && inspection.status !== 'CANCELLED',
  },
  showActivityLog: {},
  showPartIssues: { notStatus: ['CANCELLED'], when: ({ garage }) => !!garage.part_issuance_enabled },
  downloadServiceSticker: { status: BILLED },
  showServiceSticker: { status: BILLED },
  voidInvoice: { status: ['PAYMENT_DUE'], roles: [GARAGE_OWNER, VOID_INVOICE] },
  showEditHistory: { status: [...OPEN, ...BILLED] },
  showTechnicianWorklog: { status: [...OPEN, ...BILLED], when: ({ properties }) => !!properties?.mechanic_assignment_enabled },
  addExpense: { status: [...OPEN, ...BILLED] },
  createGatePass: {
    notStatus: ['CANCELLED'],
    type: ['REPAIR_ORDER'],
    roles: [...ORDER_EDITORS, CREATE_INVOICE, EDIT_INVOICE],
    when: ({ order }) => !!order.invoice_id,
  },
  addAdvancePayment: { notStatus: SETTLED },
  returnAdvancePayment: {
    roles: CASHIERS,
    when: ({ order, refundable = 0, overpaid = 0 }) => refundable > 0 && (overpaid > 0 || !SETTLED.includes(order.order_status)),
  },
  regenerateInvoice: { status: BILLED, roles: [GARAGE_OWNER, EDIT_INVOICE] },
  cancelOrder: { status: OPEN, roles: [GARAGE_OWNER, CANCEL_ORDER] },
  requestFeedback: { status: ['VEHICLE_READY', ...BILLED] },
} satisfies Record<string, Rule>;
export type OrderAction = keyof typeof ORDER_ACTIONS;
export const orderActions = (situation: OrderSituation): OrderAction[] => allowed(ORDER_ACTIONS, situation);

const LIST_ACTIONS = {
  addPartPayment: { status: OPEN },
  addPayment: { status: ['PAYMENT_DUE'], when: (situation) => !isOverpaid(situation) },
  returnAdvancePayment: { status: ['PAYMENT_DUE'], roles: CASHIERS, when: isOverpaid },
  editHealthCard: { ...ORDER_ACTIONS.editHealthCard, status: OPEN },
  createGatePass: { ...ORDER_ACTIONS.createGatePass, status: ['PAYMENT_DUE', 'PAYMENT_DONE'] },
  showActivityLog: {},
  addNote: {},
} satisfies Record<string, Rule>;
export type ListAction = keyof typeof LIST_ACTIONS;
export const listActions = (situation: OrderSituation): ListAction[] => allowed(LIST_ACTIONS, situation);

/** The action offered as the next step. At most one applies. */
const NEXT_STEPS = {
  changeWorkState: { status: IN_WORK },
  prepareInvoice: { status: ['VEHICLE_READY'] },
  returnAdvancePayment: { status: ['PAYMENT_DUE'], when: isOverpaid },
  addPayment: { status: ['PAYMENT_DUE'] },
} satisfies Record<string, Rule>;
export type NextStep = keyof typeof NEXT_STEPS;
export const nextStep = (situation: OrderSituation): NextStep | undefined => allowed(NEXT_STEPS, situation)[0];

/** The statuses that a user can choose by hand, in addition to the next step. Without any, the control is hidden. */
const STATUS_CHOICES: (Rule & { offers: readonly OrderStatus[] })[] = [
  { type: ['REPAIR_ORDER'], status: ['VEHICLE_READY'], roles: [GARAGE_OWNER, EDIT_ORDER], offers: OPEN },
  { type: ['REPAIR_ORDER'], status: [...BILLED, 'CANCELLED'], roles: [GARAGE_OWNER], offers: OPEN },
  {
    type: ['COUNTER_SALE'],
    status: ['PAYMENT_DUE'],
    roles: [GARAGE_OWNER],
    when: ({ garage }) => !!garage.part_issuance_enabled,
    offers: ['CREATED'],
  },
  { status: ['PAYMENT_DONE'], roles: [GARAGE_OWNER], offers: ['PAYMENT_DUE'] },
];
export const statusChoices = (situation: OrderSituation): OrderStatus[] =>
  STATUS_CHOICES.filter((rule) => matches(rule, situation)).flatMap(({ offers }) => offers);

/** Other users can read an order, but change neither its status nor the progress of its work. */
export const mayChangeOrder = (user: GarageUser | null) => mayOpen(user, [GARAGE_OWNER, EDIT_ORDER]);

export const maySetSubStatus = ({ order, properties }: OrderSituation) =>
  order.order_status === 'IN_PROGRESS' && !!properties?.order_sub_status_enabled;

/** As long as nothing is paid, the author of a bill may correct it without the right to edit invoices. `paid` includes advances. */
export const isOwnDraft = (bill: Pick<Invoice, 'updated_by' | 'paid_before'> | undefined, paid: number, user_id: number | undefined) =>
  !!user_id && bill?.updated_by === user_id && paid <= (bill.paid_before ?? 0);

export const editMode = (status: OrderStatus): OrderMode => (status === 'PAYMENT_DUE' ? 'PREPARE_INVOICE' : 'EDIT');

/**
 * Why an order can't be saved any more: a colleague has changed it to this status since it was opened. After billing, only the invoice can
 * be changed, since the customer may already have it.
 */
export function closedMeanwhile(status?: OrderStatus): string | undefined {
  if (status === 'CANCELLED') return text('A colleague has cancelled this order. It can no longer be changed.');
  if (status && SETTLED.includes(status)) return text('This order has been billed and paid. It can no longer be changed.');
  return status === 'PAYMENT_DUE' ? text('A colleague has already billed this order. Please edit its invoice instead.') : undefined;
}

interface Issuance {
  order: { created_at?: string; parts_break_up?: readonly { part_stock_status?: string }[] };
  garage: OrderSituation['garage'];
}

/** Whether the parts of the order are issued one by one. Orders created before the garage enabled this are exempt. */
export const isIssued = ({ order, garage }: Issuance) =>
  !!garage.part_issuance_enabled && (garage.part_issuance_enabled_date ?? '') < (order.created_at ?? '');

/** An order with issued parts can't be cancelled, nor its invoice voided. */
export const hasIssuedParts = (issuance: Issuance) =>
  isIssued(issuance) && !!issuance.order.parts_break_up?.some(({ part_stock_status }) => part_stock_status === 'ISSUED');

/** An order can be invoiced only after all its parts are issued. */
export const awaitsParts = (issuance: Issuance) =>
  isIssued(issuance) && !!issuance.order.parts_break_up?.some(({ part_stock_status }) => part_stock_status !== 'ISSUED');

/** A part that is being issued or returned can't be removed, nor its tax changed. */
export const isInIssuance = (part: { part_stock_status?: PartStockStatus }, garage: OrderSituation['garage']) =>
  !!garage.part_issuance_enabled && !!part.part_stock_status && !['REQUESTED', 'RESERVED'].includes(part.part_stock_status);
export const IN_ISSUANCE = text(
  'Only the parts counter can change this part now. To remove it from the order, enter the quantity 0 there.',
);
