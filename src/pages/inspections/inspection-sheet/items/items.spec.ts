import { expect, it } from 'vitest';
import type { ProposedItem, Section } from '../sheet';
import { asApproved, withStoredDecision, partRows, asRejected, serviceRows, totalOf, withPicked } from './items';

const item = (id: number, changes: Partial<ProposedItem> = {}): ProposedItem => ({
  id,
  type: 'SERVICE',
  name: `S${id}`,
  quantity: 1,
  cost: 100,
  isApproved: false,
  ...changes,
});
const sheet = (...items: ProposedItem[]) => [{ id: 1, name: '', checkpoints: [{ id: 1, items }] }] as unknown as Section[];
const why = { rejection_id: 5, reason: 'Too expensive' };

it('adds up the prices of all items that aren’t rejected', () => {
  const [wash, other, oil] = [item(1), item(1, { cost: 120 }), item(1, { type: 'PART', cost: 0.1, quantity: 2.5 })];
  expect(totalOf(sheet(wash, other, oil))).toBe(220.25);
  expect(totalOf(sheet(wash, asRejected(other, why), oil))).toBe(100.25);
  expect(totalOf(sheet(wash, asApproved(asRejected(other, why)), oil))).toBe(220.25);
});

it('has no total until every item has a price', () => {
  expect(totalOf(sheet())).toBeUndefined();
  expect(totalOf(sheet(item(1), item(2, { cost: undefined })))).toBeUndefined();
  expect(totalOf(sheet(item(1, { cost: 0 })))).toBe(0);
});

it('keeps the price, quantity and decision of existing items when the user picks more', () => {
  const existing = asApproved(item(1, { cost: 80, quantity: 2.5 }));
  const part = item(1, { type: 'PART' });
  const picked = [
    { ...serviceRows([existing])[0]!, quantity: 9 },
    { service: { service_id: 2, service_display_name: 'New' }, quantity: 3, discount: 0 },
  ];
  const items = withPicked([existing, part], 'SERVICE', picked);
  expect(items).toEqual([part, existing, item(2, { name: 'New', quantity: 3, cost: undefined })]);
  expect(withPicked(items, 'PART', partRows(items))).toEqual([existing, items[2], part]);
  expect(withPicked(items, 'SERVICE', [])).toEqual([part]);
});

it('resets the decision when quantity or price changes, and restores it when they are changed back', () => {
  const existing = [asApproved(item(1)), asRejected(item(2), why)];
  expect(withStoredDecision({ ...existing[0]!, quantity: 9 }, existing)).toEqual(item(1, { quantity: 9 }));
  expect(withStoredDecision({ ...existing[1]!, cost: 80 }, existing)).toEqual(item(2, { cost: 80 }));
  expect(withStoredDecision(item(2), existing)).toEqual(existing[1]);
});
