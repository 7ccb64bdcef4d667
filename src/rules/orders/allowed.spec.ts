import { expect, it } from 'vitest';
import { EDIT_INVOICE, EDIT_ORDER, GARAGE_OWNER, PARTS_APPROVAL, PAYMENT, VIEW_ORDER } from '#core/session/roles';
import type { OrderStatus, OrderType } from '#backend/value-types';
import {
  awaitsParts,
  hasIssuedParts,
  isInIssuance,
  listActions,
  nextStep,
  orderActions,
  statusChoices,
  type OrderSituation,
} from './allowed';

const situation = (
  order_status: OrderStatus,
  order_type: OrderType = 'REPAIR_ORDER',
  roles: string | undefined = GARAGE_OWNER,
  more: Partial<Omit<OrderSituation, 'order'>> & { order?: Partial<OrderSituation['order']> } = {},
): OrderSituation => ({ garage: {}, user: { user_id: 1, roles }, ...more, order: { order_status, order_type, ...more.order } });

it('offers the actions that the order, the user and the garage allow', () => {
  expect(orderActions(situation('CREATED'))).toEqual([
    'editOrder',
    'editHealthCard',
    'downloadTechnicianCopy',
    'createPurchaseOrder',
    'editInternalNotes',
    'createInspection',
    'showActivityLog',
    'showEditHistory',
    'addExpense',
    'addAdvancePayment',
    'cancelOrder',
  ]);
  expect(orderActions(situation('PAYMENT_DUE', 'REPAIR_ORDER', EDIT_INVOICE, { order: { invoice_id: 7 } }))).toEqual([
    'editInvoice',
    'editHealthCard',
    'editInternalNotes',
    'showActivityLog',
    'downloadServiceSticker',
    'showServiceSticker',
    'showEditHistory',
    'addExpense',
    'createGatePass',
    'addAdvancePayment',
    'regenerateInvoice',
    'requestFeedback',
  ]);
  expect(
    orderActions(situation('CANCELLED', 'REPAIR_ORDER', GARAGE_OWNER, { refundable: 50, garage: { part_issuance_enabled: true } })),
  ).toEqual(['editInternalNotes', 'showActivityLog', 'addAdvancePayment', 'returnAdvancePayment']);
});

it.each([
  [PARTS_APPROVAL, true],
  [EDIT_ORDER, false],
])('lets %s buy parts for an order: %s', (roles, mayBuy) =>
  expect(orderActions(situation('CREATED', 'REPAIR_ORDER', roles)).includes('createPurchaseOrder')).toBe(mayBuy),
);

it('does not offer to return a contract, or a health card and gate pass for a counter sale', () => {
  const contract = orderActions(situation('PAYMENT_DONE', 'AMC', GARAGE_OWNER, { order: { amc_invoice: true, invoice_id: 7 } }));
  expect(contract).toContain('editHealthCard');
  expect(contract).not.toContain('returnItems');
  const sale = orderActions(situation('COMPLETED', 'COUNTER_SALE', GARAGE_OWNER, { order: { invoice_id: 7 } }));
  expect(sale).toContain('returnItems');
  expect(sale.filter((action) => ['editHealthCard', 'createGatePass'].includes(action))).toEqual([]);
});

it('distinguishes a running inspection from a rejected one', () => {
  const inspecting = (status: 'CREATED' | 'REJECTED') =>
    orderActions(situation('CREATED', 'REPAIR_ORDER', GARAGE_OWNER, { inspection: { inspection_id: 3, status } })).filter((action) =>
      action.endsWith('Inspection'),
    );
  expect(inspecting('CREATED')).toEqual(['editInspection']);
  expect(inspecting('REJECTED')).toEqual([]);
});

it('offers no list action that would do nothing', () => {
  expect(listActions(situation('IN_PROGRESS', 'COUNTER_SALE'))).toEqual(['addPartPayment', 'showActivityLog', 'addNote']);
  const paid = { order: { invoice_id: 7 } };
  expect(listActions(situation('PAYMENT_DONE', 'REPAIR_ORDER', PAYMENT, paid))).toEqual(['showActivityLog', 'addNote']);
  expect(listActions(situation('PAYMENT_DONE', 'REPAIR_ORDER', GARAGE_OWNER, paid))).toEqual([
    'createGatePass',
    'showActivityLog',
    'addNote',
  ]);
});

it.each<[string, OrderStatus, Partial<OrderSituation>, [menu: boolean, next: string | undefined]]>([
  ['an advance on a bill', 'PAYMENT_DUE', { refundable: 50, due: 50 }, [true, 'addPayment']],
  ['too much on a bill', 'PAYMENT_DUE', { refundable: 50, overpaid: 20 }, [true, 'returnAdvancePayment']],
  ['too much from one side, while the other owes', 'PAYMENT_DUE', { refundable: 50, due: 10, overpaid: 20 }, [true, 'addPayment']],
  ['too much from one side, once the other has paid', 'PAYMENT_DONE', { refundable: 60, due: 0, overpaid: 20 }, [true, undefined]],
  ['all that was due', 'PAYMENT_DONE', { refundable: 50, due: 0, overpaid: 0 }, [false, undefined]],
])('offers a refund after the customer has paid %s', (_, status, paid, [menu, next]) => {
  const input = situation(status, 'REPAIR_ORDER', GARAGE_OWNER, paid);
  expect([orderActions(input).includes('returnAdvancePayment'), nextStep(input)]).toEqual([menu, next]);
  const paying = listActions(input).filter((action) => ['addPayment', 'returnAdvancePayment'].includes(action));
  expect(paying).toEqual(next ? [next] : []);
});

const OPEN = ['CREATED', 'IN_PROGRESS', 'VEHICLE_READY'];
it.each<[OrderType, OrderStatus, string | undefined, boolean, string[]]>([
  ['REPAIR_ORDER', 'VEHICLE_READY', EDIT_ORDER, false, OPEN],
  ['REPAIR_ORDER', 'VEHICLE_READY', VIEW_ORDER, false, []],
  ['REPAIR_ORDER', 'PAYMENT_DUE', EDIT_ORDER, false, []],
  ['REPAIR_ORDER', 'CANCELLED', GARAGE_OWNER, false, OPEN],
  ['REPAIR_ORDER', 'PAYMENT_DONE', GARAGE_OWNER, false, [...OPEN, 'PAYMENT_DUE']],
  // accounts without roles are old ones and belong to owners
  ['REPAIR_ORDER', 'PAYMENT_DONE', '', false, [...OPEN, 'PAYMENT_DUE']],
  ['REPAIR_ORDER', 'IN_PROGRESS', GARAGE_OWNER, false, []],
  ['AMC', 'PAYMENT_DONE', GARAGE_OWNER, false, ['PAYMENT_DUE']],
  ['AMC', 'COMPLETED', GARAGE_OWNER, false, []],
  ['COUNTER_SALE', 'PAYMENT_DUE', GARAGE_OWNER, true, ['CREATED']],
  ['COUNTER_SALE', 'PAYMENT_DUE', GARAGE_OWNER, false, []],
  ['COUNTER_SALE', 'PAYMENT_DONE', GARAGE_OWNER, false, ['PAYMENT_DUE']],
])(
  'a %s in status %s can be changed by users with the roles "%s" (part issuance: %s) to %j',
  (type, status, roles, part_issuance_enabled, choices) =>
    expect(statusChoices(situation(status, type, roles, { garage: { part_issuance_enabled } }))).toEqual(choices),
);

it('names the next step', () => {
  const steps = (['CREATED', 'IN_PROGRESS', 'VEHICLE_READY', 'PAYMENT_DUE', 'PAYMENT_DONE', 'ON_HOLD'] as const).map((status) =>
    nextStep(situation(status)),
  );
  expect(steps).toEqual(['changeWorkState', 'changeWorkState', 'prepareInvoice', 'addPayment', undefined, undefined]);
});

it('considers parts that were issued for the order', () => {
  const garage = { part_issuance_enabled: true, part_issuance_enabled_date: '2024-03-01T00:00:00' };
  const parts = (created_at: string, ...statuses: ('ISSUED' | 'RESERVED')[]) => ({
    order: {
      ...situation('VEHICLE_READY').order,
      created_at,
      parts_break_up: statuses.map((part_stock_status) => ({ part_stock_status })),
    },
    garage,
  });
  expect(awaitsParts(parts('2024-03-02T10:00:00', 'ISSUED', 'RESERVED'))).toBe(true);
  expect(awaitsParts(parts('2024-03-02T10:00:00', 'ISSUED'))).toBe(false);
  expect(awaitsParts(parts('2024-02-02T10:00:00', 'RESERVED'))).toBe(false);
  expect(awaitsParts(parts('2024-03-02T10:00:00'))).toBe(false);
  expect(hasIssuedParts(parts('2024-03-02T10:00:00', 'ISSUED', 'RESERVED'))).toBe(true);
  expect(hasIssuedParts({ ...parts('2024-03-02T10:00:00', 'ISSUED'), garage: {} })).toBe(false);
  expect(hasIssuedParts(parts('2024-02-02T10:00:00', 'ISSUED'))).toBe(false);
  expect(
    ([undefined, 'REQUESTED', 'RESERVED', 'PROCURED', 'ISSUED'] as const).map((part_stock_status) =>
      isInIssuance({ part_stock_status }, garage),
    ),
  ).toEqual([false, false, false, true, true]);
});
