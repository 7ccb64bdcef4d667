/*
 * Checks what `updateBay` does when a save is refused with status 412: it asks the user, and only
 * a yes sends the row again, with `updated_at` set to null. `request` and `confirm` are mocks, so
 * the tests script their answers and then read the bodies that were sent.
 */
import { beforeEach, expect, it } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { confirm, request } from './testing';

/**
 * Imported dynamically so that `./testing` has run before the service is loaded.
 */
const { BayService } = await import('./bays');

const bay = { garage_id: 3, name: 'Lift', status: true, busy: false };
const loaded = { ...bay, updated_at: '2024-03-05T10:00:00' };
const save = () => new BayService().updateBay(loaded, 4);
const sent = () => request.mock.calls.map(([, , body]) => JSON.parse(JSON.stringify(body)) as object);

beforeEach(() => {
  request.mockReset().mockResolvedValue({ ...loaded, bay_id: 4 });
  confirm.mockReset();
});

it('saves a row without a question if no colleague has changed it', async () => {
  expect(await save()).toMatchObject({ bay_id: 4 });
  expect(sent()).toEqual([loaded]);
  expect(confirm).not.toHaveBeenCalled();
});

it('overwrites a colleague’s change only if the user confirms it', async () => {
  const refused = new ReportedError('PUT', 412);
  // The first refusal ends the declined save. The second meets the confirmed one, whose repeat
  // then gets the default answer from `beforeEach`.
  request.mockRejectedValueOnce(refused).mockRejectedValueOnce(refused);
  confirm.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  await expect(save()).rejects.toBe(refused);
  expect(sent()).toEqual([loaded]);
  expect(await save()).toMatchObject({ bay_id: 4 });
  expect(sent()).toEqual([loaded, loaded, { ...bay, updated_at: null }]);
  expect(confirm).toHaveBeenCalledTimes(2);
});

it('asks no question if the request fails for another reason', async () => {
  request.mockRejectedValueOnce(new ReportedError('PUT', 400));
  await expect(save()).rejects.toThrow(ReportedError);
  expect(confirm).not.toHaveBeenCalled();
});
