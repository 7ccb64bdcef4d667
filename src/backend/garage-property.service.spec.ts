import { beforeEach, expect, it } from 'vitest';
import { garage, request } from './testing';

const { GaragePropertyService } = await import('./garage-property.service');

beforeEach(() => {
  garage.garage_id = 3;
  request.mockReset().mockResolvedValue([{ property_name: 'isGatepass', property_value: 'true' }]);
});

it('asks once for all readers, and anew after a failure, for fresh ones and in another garage', async () => {
  const service = new GaragePropertyService();
  request.mockRejectedValueOnce(new Error('refused'));
  await expect(service.getGarageProperties()).rejects.toThrow('refused');
  const [one, other] = await Promise.all([service.getGarageProperties(), service.getGarageProperties()]);
  expect([one.gatepass, request.mock.calls.length]).toEqual([true, 2]);
  one.gatepass = false;
  expect(other.gatepass).toBe(true);
  await service.getGarageProperties(true);
  garage.garage_id = 4;
  await service.getGarageProperties();
  expect(request.mock.calls.slice(2).map(([, address]) => String(address).split('/property')[0])).toEqual([
    'customer/garage/3',
    'customer/garage/4',
  ]);
});

it('knows what it has saved', async () => {
  const service = new GaragePropertyService();
  const stored = await service.getGarageProperties();
  const saved = await service.saveGarageProperties(stored, { ...stored, gatepass: false });
  expect(await service.getGarageProperties()).toEqual(saved);
  expect(request).toHaveBeenCalledTimes(2);
  expect(service.latest).toEqual(saved);
  garage.garage_id = 4;
  expect(service.latest).toBeUndefined();
});
