import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();

test('a property has one value, whoever writes it and whether the id is known or not', async () => {
  const { headers } = await signIn('anita', 'properties');
  const item = (property_name: string, property_value: unknown) => ({ garage_id: 1, property_name, property_value });
  const { body: first } = await ask('POST customer/garage/1/property/v1', item('workingDays', '[MONDAY]'), headers);
  await ask('POST customer/garage/1/property/v1', { ...item('workingDays', '[MONDAY,TUESDAY]'), id: first['id'] }, headers);
  const several = { garage_id: 1, garage_property_request_v1: [item('isGatepass', true), item('workingDays', '[FRIDAY]')] };
  expect((await ask<unknown[]>('POST customer/garage/1/property/v1/bulk', several, headers)).body).toHaveLength(2);
  const read = await ask(
    'GET customer/garage/1/property/v1/names?property_names=workingDays,isGatepass,isTagMandatory',
    undefined,
    headers,
  );
  expect(read.body).toMatchObject([{ id: first['id'], ...item('workingDays', '[FRIDAY]') }, item('isGatepass', 'true')]);
  expect((await ask('GET customer/garage/1/property/v1/name?property_name=isTagMandatory', undefined, headers)).body).toEqual({});
});

test('staff may only tell where the garage is and which language it speaks', async () => {
  const { headers } = await signIn('imran', 'staff');
  const { body: stored } = await ask('GET customer/garage/1', undefined, headers);
  expect(
    (await ask('PUT customer/garage/1', { ...stored, geo_coordinates: '12.97,77.64', language_code: 'ar' }, headers)).body,
  ).toMatchObject({
    language_code: 'ar',
    garage_name: stored['garage_name'],
  });
  expect((await ask('PUT customer/garage/1', { ...stored, garage_name: 'Mine' }, headers)).status).toBe(400);
});

test('a tax is the sum of its components', async () => {
  const { headers } = await signIn('anita', 'tax');
  const tax_components = [{ tax_component_name: 'IGST', value: '12' }];
  const { body: tax } = await ask('POST oms/tax_category', { garage_id: 1, tax_name: 'Import', tax_components }, headers);
  const address = `oms/tax_category/${tax['tax_category_id'] as number}`;
  const { body: cess } = await ask(`POST ${address}/component`, { tax_component_name: 'Cess', value: 1.5 }, headers);
  expect((await ask(`PUT ${address}/component/${cess['tax_component_id'] as number}`, { value: -1 }, headers)).status).toBe(400);
  const { body: taxes } = await ask<unknown[]>('GET oms/tax_category?garage_id=1&all=false', undefined, headers);
  expect(taxes).toContainEqual(expect.objectContaining({ tax_name: 'Import', total_value: 13.5 }));
  await ask(`PUT ${address}`, { active: false }, headers);
  expect((await ask<unknown[]>('GET oms/tax_category?garage_id=1&all=false', undefined, headers)).body).toHaveLength(taxes.length - 1);
});
