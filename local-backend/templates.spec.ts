import { expect, test } from 'vitest';
import { drawnIn, startForTest } from './engine/testing';

const { app, ask, signIn } = startForTest();

test('a selected template changes the design of later documents of its type only', async () => {
  const { headers } = await signIn('anita');
  const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, headers)).body;
  const choose = (vm_template_id: number) =>
    ask('POST oms/template/custom?garage_id=1', { name: 'INVOICE', vm_template_id }, headers).then(({ status }) => status);
  const chosen = (name: string) => get<number | null>(`oms/template/custom?garage_id=1&name=${name}`);

  const templates = await get<{ vm_template_id: number; image_url: string; pdf: string }[]>('oms/vm/template?name=INVOICE');
  const [plain, coloured] = templates;
  // the sample contains the garage's letterhead, so its address can't be guessed; it stays the same for all requests
  expect(plain!.pdf).toMatch(/\/[\da-f-]{36}\/template-1\.pdf$/);
  expect(await get('oms/vm/template?name=INVOICE')).toEqual(templates);
  const read = async (address: string) => (await app.inject({ url: new URL(address).pathname, headers })).rawPayload;
  const colours = async (address: string) => /^[\d. ]+ scn\n[\d. ]+ re$/m.exec(drawnIn(await read(address)))?.[0].split(' scn')[0];
  expect(String(await read(plain!.image_url))).toContain('<svg');

  const [order] = (await get<{ orders: { order_id: number }[] }>('oms/invoice/search?garage_id=1&page=0')).orders;
  const printed = async () => {
    await get(`oms/invoice/generate?order_id=${order!.order_id}`);
    return colours((await get<{ invoice_link: string }>(`oms/invoice?order_id=${order!.order_id}`)).invoice_link);
  };
  // the first template is used until the garage chooses one
  expect(await chosen('INVOICE')).toBe(plain!.vm_template_id);
  expect(await printed()).toBe(await colours(plain!.pdf));
  expect([await choose(plain!.vm_template_id), await choose(coloured!.vm_template_id), await choose(99)]).toEqual([200, 200, 400]);
  expect([await chosen('INVOICE'), await chosen('ESTIMATE')]).toEqual([coloured!.vm_template_id, 4]);
  expect(await printed()).toBe(await colours(coloured!.pdf));
  expect(await colours(coloured!.pdf)).not.toBe(await colours(plain!.pdf));
});
