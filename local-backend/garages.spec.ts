import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, expect, test } from 'vitest';
import type { TaxCategory } from '#backend/lists';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();

test('a property has only one value, whether a request contains its id or not', async () => {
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

test("employees can only change the garage's location and language", async () => {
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

test.each<[country_code: string, name: string, rates: Record<string, number>, language_code?: string]>([
  ['SA', 'VAT 15%', { VAT: 15 }, 'en'],
  ['SA', 'ضريبة القيمة المضافة 15%', { 'ضريبة القيمة المضافة': 15 }, 'ar'],
  ['ES', 'IVA 21%', { IVA: 21 }],
  ['CH', 'MWST/TVA/IVA 8.1%', { 'MWST/TVA/IVA': 8.1 }],
  ['IN', 'GST 18%', { CGST: 9, SGST: 9 }],
  ['USA', 'Sales tax', {}],
  ['QA', 'Tax', {}],
])('a new garage in %s starts with the tax %s, also for its services', async (country_code, name, rates, language_code) => {
  const { headers, user_id } = await signIn({ mobile_number: '9900112233' }, country_code);
  const input = { garage_name: 'First', country_code, language_code, is_tax_applicable: true };
  const { garage_id } = (await ask<{ garage_id: number }>('POST customer/garage', input, headers)).body;
  await ask('POST user_token/sign_up', { garage_id, user_id }, headers);
  const read = async <T>(address: string) => (await ask<T[]>(`GET ${address}?garage_id=${garage_id}`, undefined, headers)).body[0]!;
  const { tax_category_id, tax_name, tax_component_list } = await read<TaxCategory>('oms/tax_category');
  const components = tax_component_list.map(({ tax_component_name, value }) => [tax_component_name, value]);
  expect([tax_name, Object.fromEntries(components)]).toEqual([name, rates]);
  expect(await read('oms/service')).toMatchObject({ tax_category_id });
});

describe('the features of a garage', () => {
  const MODULES =
    'isBayEnabled,loyalty,isAmcEnabled,isShiftModuleEnabled,isOrderSubStatusEnabled,isMechanicAssignmentEnabled,isTallyEnabled';
  const NAMES = [...MODULES.split(','), 'isInspectionEnabled', 'defaultPaymentMethodId'];
  const newcomer = { mobile_number: '9900112233' };

  /** Registers a garage whose owner has chosen these features. */
  async function register({ ask, signIn }: ReturnType<typeof startForTest>, uses: string) {
    const { headers } = await signIn(newcomer, '');
    const { body } = await ask('POST customer/garage', { uuid: uses, garage_name: uses, country_code: 'IN' }, headers);
    const garage_id = body['garage_id'] as number;
    await ask('POST user_token/sign_up', { garage_id }, headers);
    await ask(`POST customer/garage/${garage_id}/extra_information`, { question_three: uses }, headers);
    return { garage_id, headers };
  }
  async function propertiesOf({ ask }: ReturnType<typeof startForTest>, { garage_id, headers }: Awaited<ReturnType<typeof register>>) {
    const address = `GET customer/garage/${garage_id}/property/v1/names?property_names=${NAMES.join()}`;
    const { body } = await ask<{ id: number; property_name: string; property_value: string }[]>(address, undefined, headers);
    return body;
  }

  test('are on from the start, inspections only if the owner chose them, and missing ones are added when the service restarts', async () => {
    const dataFile = join(mkdtempSync(join(tmpdir(), 'velmora-')), 'test.db');
    const first = startForTest(undefined, dataFile);
    const plain = await register(first, 'Digital appointment booking ');
    const inspecting = await register(first, 'Ease of business management,Digital vehicle inspection');
    const stored = await propertiesOf(first, inspecting);
    expect(stored.map(({ property_name }) => property_name)).toEqual(NAMES);
    expect((await propertiesOf(first, plain)).map(({ property_name }) => property_name)).not.toContain('isInspectionEnabled');

    const off = { property_name: 'isBayEnabled', property_value: 'false' };
    await first.ask(`POST customer/garage/${inspecting.garage_id}/property/v1`, off, inspecting.headers);
    for (const { id, property_name } of stored)
      if (property_name !== off.property_name)
        await first.ask(`DELETE customer/garage/${inspecting.garage_id}/property/v1/${id}`, undefined, inspecting.headers);
    await first.app.close();

    const next = startForTest(undefined, dataFile);
    const found = Object.fromEntries(
      (await propertiesOf(next, inspecting)).map((property) => [property.property_name, property.property_value]),
    );
    // the default payment method isn't restored, because the garage may have removed it on purpose
    const others = Object.fromEntries([...MODULES.split(','), 'isInspectionEnabled'].map((name) => [name, 'true']));
    expect(found).toEqual({ ...others, isBayEnabled: 'false' });
    await next.app.close();
  });
});
