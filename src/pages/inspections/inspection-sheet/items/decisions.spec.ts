import { expect, it } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import type { ProposedItem } from '../sheet';
import { Decisions } from './decisions';
import { asApproved, isDecided } from './items';

const item = (id: number): ProposedItem => ({ id, type: 'SERVICE', name: '', quantity: 1, isApproved: false });

it('takes back a decision that can’t be stored, and still sends the next one', async () => {
  let items: readonly ProposedItem[] = [item(1), item(2)];
  const sent: number[] = [];
  const decisions = new Decisions({
    items: () => items,
    change: (_, changed) => (items = changed),
    send: (_, input) => {
      sent.push(input.id);
      return sent.length === 1 ? Promise.reject(new ReportedError()) : Promise.resolve();
    },
  });
  const [first, second] = items as [ProposedItem, ProposedItem];
  decisions.decide(7, first, asApproved(first));
  decisions.decide(7, second, asApproved(second));
  expect(items.map(isDecided)).toEqual([true, true]);
  // until the response arrives, a second tap changes nothing, whether or not the screen already shows the first one
  decisions.decide(7, first, asApproved(first));
  decisions.decide(7, items[0]!, first);
  expect(await decisions.waitForAll()).toBe(false);
  expect(sent).toEqual([1, 2]);
  expect(items.map(isDecided)).toEqual([false, true]);
  // the failure is reported only once
  expect(await decisions.waitForAll()).toBe(true);
});
