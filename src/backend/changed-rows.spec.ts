import { beforeEach, expect, it } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { confirm, request } from './testing';

const { BayService } = await import('./bays');

const bay = { garage_id: 3, name: 'Lift', status: true, busy: false };
const seen = { ...bay, updated_at: '2024-03-05T10:00:00' };
const save = () => new BayService().updateBay(seen, 4);
const sent = () => request.mock.calls.map(([, , body]) => JSON.parse(JSON.stringify(body)) as object);

beforeEach(() => {
  request.mockReset().mockResolvedValue({ ...seen, bay_id: 4 });
  confirm.mockReset();
});

it('names the row as it was read, and asks nothing while nobody else was faster', async () => {
  expect(await save()).toMatchObject({ bay_id: 4 });
  expect(sent()).toEqual([seen]);
  expect(confirm).not.toHaveBeenCalled();
});

it('takes the place of what somebody else stored only when the user says so', async () => {
  const refused = new ReportedError('PUT', 412);
  request.mockRejectedValueOnce(refused).mockRejectedValueOnce(refused);
  confirm.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  await expect(save()).rejects.toBe(refused);
  expect(sent()).toEqual([seen]);
  expect(await save()).toMatchObject({ bay_id: 4 });
  expect(sent()).toEqual([seen, seen, { ...bay, updated_at: null }]);
  expect(confirm).toHaveBeenCalledTimes(2);
});

it('asks nothing about another failure', async () => {
  request.mockRejectedValueOnce(new ReportedError('PUT', 400));
  await expect(save()).rejects.toThrow(ReportedError);
  expect(confirm).not.toHaveBeenCalled();
});
