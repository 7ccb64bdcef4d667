/*
 * Checks how the settings are cached, by counting the calls of a mocked `request`. The cache holds
 * one garage at a time. A forced load, a save or another garage replaces it, and a failed load
 * empties it.
 */
import { beforeEach, expect, it } from 'vitest';
import { garage, request } from './testing';

const { GaragePropertyService } = await import('./garage-property.service');

beforeEach(() => {
  garage.garage_id = 3;
  request.mockReset().mockResolvedValue([{ property_name: 'isGatepass', property_value: 'true' }]);
});

it('loads the settings once for all pages, but again after a failure, if requested, and in another garage', async () => {
  const service = new GaragePropertyService();
  request.mockRejectedValueOnce(new Error('refused'));
  await expect(service.getGarageProperties()).rejects.toThrow('refused');
  const [first, second] = await Promise.all([service.getGarageProperties(), service.getGarageProperties()]);
  // The failed request, and one that both parallel calls share.
  expect([first.gatepass, request.mock.calls.length]).toEqual([true, 2]);
  first.gatepass = false;
  expect(second.gatepass).toBe(true);
  await service.getGarageProperties(true);
  garage.garage_id = 4;
  await service.getGarageProperties();
  // Skips those two, which leaves the forced load and the one for garage 4.
  expect(request.mock.calls.slice(2).map(([, address]) => String(address).split('/property')[0])).toEqual([
    'customer/garage/3',
    'customer/garage/4',
  ]);
});

it('returns saved settings without loading them again', async () => {
  const service = new GaragePropertyService();
  const stored = await service.getGarageProperties();
  const saved = await service.saveGarageProperties(stored, { ...stored, gatepass: false });
  expect(await service.getGarageProperties()).toEqual(saved);
  // The load and the save. Reading after the save needs no third request.
  expect(request).toHaveBeenCalledTimes(2);
  expect(service.latest).toEqual(saved);
  // `latest` compares garage ids, so the old settings disappear before any new request.
  garage.garage_id = 4;
  expect(service.latest).toBeUndefined();
});
