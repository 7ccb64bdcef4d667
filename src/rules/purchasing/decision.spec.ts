import { expect, it } from 'vitest';
import type { PurchaseOrder } from '#backend/purchase-orders';
import { decisionOn } from './decision';

const order: PurchaseOrder = {
  purchase_order_id: 12,
  purchase_reference_number: 'PO-1012',
  garage_id: 1,
  vendor_id: 3,
  garage_vendor: { garage_vendor_id: 3, garage_id: 1, vendor_name: 'Acme' },
  total_amount: 0,
  items: [],
  date: '2026-12-24T08:00:00',
  status: 'CREATED',
  approval_comment: 'As agreed',
  currency: '$',
  conversion_rate: 80,
};
const anita = { user_id: 7, display_name: 'Anita' };

it('sends a decision with the order, without changing the order in the list', () => {
  const before = structuredClone(order);
  expect(decisionOn(order, { status: 'REJECTED', comment: ' too dear ', is_notification_required: false }, anita)).toEqual({
    garage_id: 1,
    vendor_id: 3,
    total_amount: 0,
    items: [],
    date: '2026-12-24T08:00:00',
    status: 'REJECTED',
    approved_by: 7,
    approved_by_name: 'Anita',
    approval_comment: 'too dear',
  });
  expect(order).toEqual(before);
});

it('keeps the earlier comment if the new one is empty', () =>
  expect(decisionOn(order, { status: 'APPROVED', comment: ' ', is_notification_required: false }, anita).approval_comment).toBe(
    'As agreed',
  ));
