import { expect, it } from 'vitest';
import { garage, request, state } from '#backend/testing';

const { TotalDueService } = await import('./total-due.service');

it('loads the total once, then only on request, after a change or in another garage, and keeps the previous total if that fails', async () => {
  let total_due = 0;
  request.mockImplementation(() => Promise.resolve({ total_due: ++total_due }));
  const service = new TotalDueService();
  const due = async (fresh?: boolean) => (await service.getTotalDue(fresh)).total_due;
  expect([await due(), await due(), await due(true), await due()]).toEqual([1, 1, 2, 2]);

  request.mockRejectedValueOnce(new Error('refused'));
  await expect(due(true)).rejects.toThrow('refused');
  expect(await due()).toBe(2);

  state.now = 'paid';
  expect([await due(), await due()]).toEqual([3, 3]);

  garage.garage_id = 4;
  expect(await due()).toBe(4);
});
