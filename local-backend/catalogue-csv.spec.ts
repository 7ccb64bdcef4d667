import { readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { CsvUpload } from '#backend/catalogue-csv';
import { csv } from '#rules/files/csv';
import { startForTest } from './engine/testing';
import { readTable } from './csv/read-table';
import type { people } from './sample/people';

interface Item {
  part_id: number;
  service_id: number;
  part_name: string;
  service_name?: string;
  part_number?: string;
  hsn?: string;
  mrp?: number;
  purchase_price?: number;
  price?: number;
  stock_master?: { stock_master_id: number; running_stock: number };
}
const { app, ask, signIn } = startForTest();

/** Signs in with separate test data. */
async function signInFor(who: keyof typeof people, space: string) {
  const { headers } = await signIn(who, space);
  const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, headers)).body;
  const parts = async (query: string) =>
    (await get<{ part_response_list: Item[] }>(`oms/part/v3?garage_id=1&include_stock=true&part_name=${encodeURIComponent(query)}`))
      .part_response_list;
  const upload = async (csv_type: string, file: string | Buffer, recipient = {}) => {
    const file_to_upload = Buffer.from(file).toString('base64');
    const body = { file_to_upload, file_name: 'a.csv', garage_id: 1, garage_ids: [1], csv_type, ...recipient };
    return ask<CsvUpload & { message: string }>('POST oms/ho/csv', body, headers);
  };
  /** Waits until all uploads are processed, and returns them. */
  const results = async (): Promise<CsvUpload[]> => {
    const { content } = await get<{ content: CsvUpload[] }>('oms/ho/csv?garage_id=1');
    if (!content.some(({ status }) => status === 'PENDING')) return content;
    await wait(100);
    return results();
  };
  const file = async (link: string) => (await app.inject({ url: new URL(link).pathname, headers })).body;
  /** Downloads a table. Its link is in the response or sent by email. */
  const download = async (address: string) => {
    const answer = await get<{ link?: string }>(address);
    const mails = answer.link ? [] : await get<{ type: string; data: string }[]>('_test/outbox');
    return file(answer.link ?? mails.find(({ type }) => type === 'CSV')!.data);
  };
  return { headers, get, parts, upload, results, file, download };
}

test('an uploaded table changes existing parts, adds new ones and refuses only the invalid rows', async () => {
  const { headers, get, parts, upload, results } = await signInFor('anita', 'rows');
  const form = { part_name: 'Form filter', type: 'PART', is_generic: true, vehicles: [], active: true, garage_id: 1 };
  const created = (await ask<Item>('POST oms/part', { ...form, part_number: 'FF-1', mrp: 100, component_category: 'Filters' }, headers))
    .body;
  await ask('POST oms/part', { ...form, part_name: 'Nameless', mrp: 5 }, headers);
  await ask('POST oms/part', { ...form, part_name: 'Twin', part_number: 'TW-1' }, headers);
  await ask('POST oms/part', { ...form, part_name: 'Twin', part_number: 'TW-2' }, headers);

  const file = `Part number;Part name;Category;Selling price;Selling tax;Current stock
ff-1;;;120,50;;7
NL-1;Nameless;;6;;
TW-3;Twin;;7;;
;Twin;;8;;
CF-1;Csv filter;filters;100;18%;
;;Filters;1;;
CF-2;Bad price;;-1;;
CF-3;Worse;;much;Sales tax;
8.90123E+12;Barcode;;1;;
NONE-1;;;1;;`;
  expect(await upload('PART', file)).toMatchObject({ status: 200, body: { status: 'PENDING' } });
  const [done] = await results();
  expect(done).toMatchObject({ status: 'COMPLETED', fault_count: 6 });
  expect(done!.faults).toEqual([
    { row: 5, column: 'Part name', reason: 'SEVERAL' },
    { row: 7, column: 'Part name', reason: 'MISSING' },
    { row: 8, column: 'Selling price', reason: 'TOO_LOW' },
    { row: 9, column: 'Selling price', reason: 'NOT_A_NUMBER' },
    { row: 10, column: 'Part number', reason: 'SHORTENED' },
    { row: 11, column: 'Part number', reason: 'UNKNOWN' },
  ]);

  expect(await parts('FF-1')).toMatchObject([
    { part_id: created.part_id, part_name: 'Form filter', mrp: 120.5, stock_master: { running_stock: 7 } },
  ]);
  expect(await parts('Nameless')).toMatchObject([{ part_number: 'NL-1', mrp: 6 }]);
  expect((await parts('Twin')).map(({ part_number }) => part_number)).toEqual(['TW-3', 'TW-2', 'TW-1']);

  // a part is stored the same way from a file and from the form
  const [fromFile] = await parts('CF-1');
  const body = { ...form, part_name: 'Csv filter', part_number: 'CF-1', component_category: 'Filters', mrp: 100 };
  const { tax_category_id, hsn } = fromFile as unknown as { tax_category_id: number; hsn?: string };
  const fromForm = (await ask<Item>('POST oms/part', { ...body, tax_category_id, hsn }, headers)).body;
  const { part_id, created_at: _created, updated_at: _updated, ...rest } = fromForm as Item & { created_at: string; updated_at: string };
  expect(fromFile).toMatchObject(rest);
  const history = await get<object[]>(`activity/master_audit/GLOBAL?garage_id=1&type=PART&type_id=${fromFile!.part_id}`);
  expect(history).toHaveLength(1);
  expect(part_id).not.toBe(fromFile!.part_id);
});

test('a part is found by a number that a spreadsheet has shortened, and automatic changes of selling prices are reported', async () => {
  const { headers, parts, upload, results } = await signInFor('anita', 'shortened');
  const createPart = (part_name: string, part_number: string, more = {}) =>
    ask('POST oms/part', { type: 'PART', garage_id: 1, part_name, part_number, ...more }, headers);
  await createPart('Velvet wiper', '00123', { purchase_price: 100, margin: 10, mrp: 110, hsn: '0902' });
  await createPart('Velvet fuse', '0456', { purchase_price: 5 });
  await createPart('Velvet box', '456', { purchase_price: 50 });
  await upload(
    'PART',
    'Part number,Part name,Purchase price,HSN\r\n123,Velvet wiper,200,902\r\n123,Velvet horn,9,\r\n456,,60,\r\n456,Velvet fuse,7,',
  );
  await createPart('Velvet hose', '06.10', { purchase_price: 5 });
  await upload('PART', 'Part number;Part name;Purchase price\r\n6,1;Velvet hose;7,50');
  const [, done] = await results();
  // the fuse doesn't overwrite the box, whose number equals the fuse's shortened one
  expect(done!.faults).toEqual([{ row: 5, column: 'Part number', reason: 'SHORTENED' }]);
  expect(done).toMatchObject({ repriced: [{ row: 2, part_name: 'Velvet wiper', from: 110, to: 220 }], repriced_count: 1 });
  const found = (await parts('Velvet')).map((part) => [part.part_number, part.part_name, part.purchase_price, part.mrp, part.hsn]);
  expect(found.sort()).toEqual([
    ['00123', 'Velvet wiper', 200, 220, '0902'],
    ['0456', 'Velvet fuse', 5, undefined, undefined],
    ['06.10', 'Velvet hose', 7.5, undefined, undefined],
    ['123', 'Velvet horn', 9, undefined, undefined],
    ['456', 'Velvet box', 60, undefined, undefined],
  ]);
});

test("an exported table can be uploaded without changing anything, and spreadsheets don't run its texts as formulas", async () => {
  const { headers, get, parts, upload, results, file } = await signInFor('anita', 'export');
  const texts = { part_name: '=HYPERLINK("http://x.example")', description: '\'+1\r\n"two", lines ', part_number: '-5' };
  const { part_id } = (await ask<Item>('POST oms/part', { ...texts, type: 'PART', garage_id: 1, mrp: 0.125 }, headers)).body;
  const before = await parts('');

  await get('analytics/sample/csv/part?garage_id=1&including_non_inventory=true&part_type=PART');
  await get('analytics/sample/csv/part?garage_id=1&including_inventory=false');
  await get('analytics/sample/csv/service?garage_id=1');
  const mails = await get<{ type: string; data: string }[]>('_test/outbox');
  const [services, stock, masters] = await Promise.all(mails.filter(({ type }) => type === 'CSV').map(({ data }) => file(data)));
  expect(masters).toContain(`"'=HYPERLINK(""http://x.example"")"`);
  await upload('PART', masters!);
  await upload('PART', stock!);
  await upload('SERVICE', services!);
  expect(await results()).toMatchObject(Array(3).fill({ status: 'COMPLETED', fault_count: 0 }));
  expect(await parts('')).toEqual(before);
  expect(before.find((item) => item.part_id === part_id)).toMatchObject(texts);
  expect(await get(`activity/master_audit/GLOBAL?garage_id=1&type=PART&type_id=${part_id}`)).toHaveLength(1);
});

test("users who may not see purchase prices get a table without them, and uploading it doesn't change them", async () => {
  const owner = await signInFor('anita', 'hidden');
  const keeper = await signInFor('farida', 'hidden');
  const users = await owner.get<{ user_id: number; display_name: string; roles: string }[]>('customer/garage/user?garage_id=1');
  const { user_id, roles } = users.find(({ display_name }) => display_name === 'Farida Begum')!;
  const hide = { garage_id: 1, user_id, roles: `${roles},PRICE_VIEW_RESTRICTED` };
  expect((await ask('PUT customer/garage/user/update', hide, owner.headers)).status).toBe(200);

  const before = await owner.parts('');
  const table = async ({ get, file }: typeof keeper) => file((await get<{ link: string }>('oms/stock/sample?garage_id=1')).link);
  const [fullTable, restrictedTable] = [await table(owner), await table(keeper)];
  expect([fullTable, restrictedTable].map((text) => text.includes('Purchase price'))).toEqual([true, false]);
  expect(await keeper.upload('PART', restrictedTable)).toMatchObject({ status: 200 });
  expect(await keeper.results()).toMatchObject([{ status: 'COMPLETED', fault_count: 0 }]);
  expect(await owner.parts('')).toEqual(before);
});

test("an uploaded table changes stock only if it hasn't changed since the export", async () => {
  const { headers, get, parts, upload, results, file } = await signInFor('anita', 'old-export');
  const stockOf = async (name: string) => (await parts(name))[0]!.stock_master!.running_stock;
  const masters: Record<string, number> = {};
  for (const part_name of ['Kept', 'Sold', 'Both', 'Counted']) {
    const { part_id } = (await ask<Item>('POST oms/part', { part_name, type: 'PART', garage_id: 1 }, headers)).body;
    const entry = await ask<{ stock_master_id: number }>('POST oms/stock', { part_id, running_stock: 5, garage_id: 1 }, headers);
    masters[part_name] = entry.body.stock_master_id;
  }
  const exported = await file((await get<{ link: string }>('oms/stock/sample?garage_id=1')).link);
  for (const name of ['Sold', 'Both']) await ask(`PUT oms/stock/${masters[name]}`, { running_stock: 3 }, headers);
  const lines = exported.split('\r\n').map((line) => (/Both|Counted/.test(line) ? line.replace(',5,5', ',8,5') : line));
  // when the file is uploaded again, the new count is already stored
  for (const attempt of ['first', 'again']) {
    await upload('PART', lines.join('\r\n'));
    const [done] = await results();
    expect(done!.faults, attempt).toEqual([expect.objectContaining({ column: 'Current stock', reason: 'OUTDATED' })]);
    expect([await stockOf('Kept'), await stockOf('Sold'), await stockOf('Both'), await stockOf('Counted')]).toEqual([5, 3, 3, 8]);
  }
});

const PARTS = 'analytics/sample/csv/part?including_non_inventory=true&part_type=PART&';
const SERVICES = 'analytics/sample/csv/service?';
const STOCK = 'oms/stock/sample?';
type Recipient = Record<'customer_id' | 'vendor_id', number>;
type PriceChange = (id: number, price: number, recipient: Recipient) => [address: string, body: object];

test.concurrent.each<[type: string, from: string, column: string, change: PriceChange]>([
  ['PART', STOCK, 'Selling price', (id, mrp) => [`PUT oms/part/${id}`, { mrp }]],
  ['PART', STOCK, 'Purchase price', (id, purchase_price) => [`PUT oms/part/${id}`, { purchase_price }]],
  ['PART', PARTS, 'Selling price', (id, mrp) => [`PUT oms/part/${id}`, { mrp }]],
  ['SERVICE', SERVICES, 'Price', (id, price) => [`PUT oms/service/${id}`, { price }]],
  [
    'CUSTOMER_PART_PRICE',
    'oms/part_customer_price/csv?',
    'Customer price',
    (part_id, price, { customer_id }) => ['POST oms/part_customer_price', [{ garage_id: 1, customer_id, part_id, price }]],
  ],
  [
    'CUSTOMER_SERVICE_PRICE',
    'oms/service_customer_price/csv?',
    'Customer price',
    (service_id, price, { customer_id }) => ['POST oms/service_customer_price', [{ garage_id: 1, customer_id, service_id, price }]],
  ],
  [
    'VENDOR_PRICE',
    'oms/vendor_price/csv?',
    'Vendor price',
    (part_id, purchase_price, { vendor_id }) => [
      'POST oms/vendor_price',
      { garage_ids: [1], vendor_price_dto: [{ part_id, vendor_id, purchase_price }] },
    ],
  ],
])('an exported table of %s (%s) changes a %s only where the user has typed one', async (type, from, column, change) => {
  const { headers, get, parts, upload, results, download } = await signInFor('anita', type + from + column);
  const [{ user_id: customer_id }] = await get<[{ user_id: number }]>('customer/customer/all?garage_id=1');
  const [{ garage_vendor_id: vendor_id }] = await get<[{ garage_vendor_id: number }]>('oms/garage_vendor?garage_id=1');
  const recipient = { customer_id, vendor_id };
  const items = type.includes('SERVICE') ? await get<Item[]>('oms/service?garage_id=1') : await parts('');
  const priced = items.slice(0, 5).map((item) => ({ id: item.service_id ?? item.part_id, name: item.service_name ?? item.part_name }));
  const setAll = async (price: number) => {
    for (const { id } of priced) expect(await ask(...change(id, price, recipient), headers)).toMatchObject({ status: 200 });
  };
  const read = async () => {
    const text = await download(`${from}garage_id=1&customer_id=${customer_id}&vendor_id=${vendor_id}`);
    const { columns, rows } = readTable(Buffer.from(text), () => true);
    const found = priced.map(({ name }) => rows.find(({ cells }) => cells[1] === name)!.cells);
    return { columns, found, at: columns.indexOf(column) };
  };
  const prices = async () => {
    const { found, at } = await read();
    return found.map((cells) => Number(cells[at]));
  };

  await setAll(575);
  const { columns, found, at } = await read();
  await setAll(520);
  // unchanged, typed, formatted by a spreadsheet, emptied, and a part that appears twice
  const filled = ['575', '600', '575,00', '', '610'].map((price, index) => found[index]!.with(at, price));
  const table = [columns, ...filled, found[4]!];
  const send = (lines: string[][]) => upload(type, lines.map((cells) => cells.map((cell) => `"${cell}"`).join(';')).join('\n'), recipient);

  for (const attempt of ['first', 'again']) {
    await send(table);
    expect((await results())[0], attempt).toMatchObject({ status: 'COMPLETED', fault_count: 0 });
    expect(await prices(), attempt).toEqual([520, 600, 520, 520, 610]);
  }
  const kept = columns.flatMap((name, index) => (name.endsWith('when exported') ? [] : [index]));
  await send(table.map((cells) => kept.map((index) => cells[index]!)));
  expect((await results())[0]).toMatchObject({ status: 'COMPLETED', fault_count: 0 });
  expect(await prices()).toEqual([575, 600, 575, 520, 575]);
});

test('uploading a table keeps what a colleague has changed since the export, and a copied row creates a complete part', async () => {
  const { headers, get, parts, upload, results, download } = await signInFor('anita', 'meanwhile');
  const send = async (address: string, body: object) => expect(await ask(address, body, headers)).toMatchObject({ status: 200 });
  const garage = 'garage_id=1';
  const services = () => get<Item[]>(`oms/service?${garage}`);
  const [part] = await parts('');
  const [service] = await services();
  await send(`PUT oms/part/${part!.part_id}`, { hsn: '8421' });
  const [stock, masters, work] = [await download(STOCK + garage), await download(PARTS + garage), await download(SERVICES + garage)];

  const taxes = await get<{ tax_category_id: number; tax_name: string }[]>(`oms/tax_category?${garage}`);
  const other = taxes.find(({ tax_name }) => tax_name === 'GST 28%')!;
  const changed = { component_category: 'Filters', description: 'Synthetic', tax_category_id: other.tax_category_id };
  await send(`PUT oms/part/${part!.part_id}`, { ...changed, part_name: 'Renamed', unit: 'Can' });
  await send(`PUT oms/stock/${part!.stock_master!.stock_master_id}`, { rack_id: 'Z-99', alert_threshold: 7, capacity: 70 });
  await send(`PUT oms/service/${service!.service_id}`, { service_name: 'Renamed work', hours: 7, tax_category_id: other.tax_category_id });
  const now = [await parts(''), await services()];
  await upload('PART', stock);
  await upload('PART', masters);
  await upload('SERVICE', work);
  expect(await results()).toMatchObject(Array(3).fill({ status: 'COMPLETED', fault_count: 0 }));
  expect([await parts(''), await services()]).toEqual(now);

  const [header, first] = masters.split('\r\n');
  const copied = first!.replace(part!.part_number!, 'COPY-1').replace(part!.part_name, 'Copied');
  // a changed tax doesn't change the HSN code
  await upload('PART', [header, copied, first!.replace(/(GST 18%.*?)GST 18%/, '$1GST 5%')].join('\r\n'));
  expect((await results())[0]).toMatchObject({ status: 'COMPLETED', fault_count: 0 });
  expect(await parts('COPY-1')).toMatchObject([{ part_name: 'Copied', mrp: part!.mrp, purchase_price: part!.purchase_price, hsn: '8421' }]);
  expect(await parts('Renamed')).toMatchObject([{ selling_tax: 5, hsn: '8421' }]);
});

test.concurrent.each([
  ['PART', STOCK],
  ['PART', PARTS],
  ['SERVICE', SERVICES],
])('uploading a table of %s (%s) creates no duplicates of items that were renamed or deactivated since the export', async (type, from) => {
  const { headers, get, parts, upload, results, download } = await signInFor('anita', `twin${type}${from}`);
  const kind = type.toLowerCase();
  const all = () => (type === 'PART' ? parts('') : get<Item[]>('oms/service?garage_id=1'));
  const change = async (item: Item | undefined, body: object) =>
    expect(await ask(`PUT oms/${kind}/${item!.part_id ?? item!.service_id}`, body, headers)).toMatchObject({ status: 200 });
  const [renumbered, renamed, unused] = await all();
  await change(renumbered, { [`${kind}_number`]: 'QA-1' });
  await change(renamed, { [`${kind}_number`]: '' });
  const table = await download(`${from}garage_id=1`);
  await change(renumbered, { [`${kind}_number`]: 'QA-01' });
  await change(renamed, { [`${kind}_name`]: 'Renamed' });
  await change(unused, { active: false });
  const now = await all();

  await upload(type, table);
  expect((await results())[0]).toMatchObject({ status: 'COMPLETED', fault_count: 0 });
  const { columns, rows } = readTable(Buffer.from(table), () => true);
  const price = columns.indexOf(type === 'PART' ? 'Selling price' : 'Price');
  const { cells } = rows.find(({ cells: [number] }) => number === 'QA-1')!;
  await upload(type, csv([columns, cells.with(price, '77')]));
  expect((await results())[0]!.faults).toMatchObject([{ row: 2, reason: 'UNKNOWN' }]);
  expect(await all()).toEqual(now);
});

test('a selling price in an exported table is kept if the user only changes the purchase price', async () => {
  const { headers, parts, upload, results, download } = await signInFor('anita', 'cost');
  const created = { part_name: 'Raised', part_number: 'RA-1', type: 'PART', garage_id: 1, purchase_price: 100, margin: 20, mrp: 120 };
  const { part_id } = (await ask<Item>('POST oms/part', created, headers)).body;
  const typeCost = async (cells: string) => {
    const [header, ...lines] = (await download(`${PARTS}garage_id=1`)).split('\r\n');
    const line = lines.find((value) => value.includes('RA-1'))!;
    await upload('PART', [header, line.replace(/100,([^,]*),150/, cells)].join('\r\n'));
    expect((await results())[0]).toMatchObject({ status: 'COMPLETED', fault_count: 0 });
    return (await parts('RA-1'))[0];
  };
  await ask(`PUT oms/part/${part_id}`, { mrp: 150 }, headers);
  expect(await typeCost('110,$1,150')).toMatchObject({ purchase_price: 110, margin: 20, mrp: 150 });
  await ask(`PUT oms/part/${part_id}`, { purchase_price: 100 }, headers);
  // if the selling price is emptied, it is calculated from the margin
  expect(await typeCost('110,$1,')).toMatchObject({ purchase_price: 110, margin: 20, mrp: 132 });
});

test('tables with agreed prices, with the work of other workshops and the sample tables can be uploaded', async () => {
  const { headers, get, parts, upload, results, file } = await signInFor('anita', 'prices');
  const [{ part_id, part_number } = { part_id: 0 }] = await parts('');
  const [{ user_id: customer_id }] = await get<[{ user_id: number }]>('customer/customer/all?garage_id=1');
  const { garage_vendor_id: vendor_id } = (
    await ask<{ garage_vendor_id: number }>('POST oms/garage_vendor', { garage_id: 1, vendor_name: 'Metro' }, headers)
  ).body;
  await upload(
    'CUSTOMER_PART_PRICE',
    csv([
      ['Part number', 'Customer price'],
      [part_number, 77],
      ['none', 5],
      [part_number, 0],
      ['', 5],
    ]),
    { customer_id },
  );
  await upload(
    'VENDOR_PRICE',
    csv([
      ['Part number', 'Vendor price'],
      [part_number, 55],
    ]),
    { vendor_id },
  );
  for (const [type, name] of Object.entries({
    PART: 'parts',
    TYRE: 'tyres',
    SERVICE: 'services',
    OUTSOURCED_WORK_HISTORY: 'outsourced-work',
  }))
    expect((await upload(type, readFileSync(`src/assets/samples/${name}.csv`))).status, name).toBe(200);

  const all = await results();
  expect(all.filter(({ fault_count }) => fault_count)).toMatchObject([
    {
      csv_type: 'CUSTOMER_PART_PRICE',
      faults: [
        { row: 3, column: 'Part number', reason: 'UNKNOWN' },
        { row: 4, column: 'Customer price', reason: 'TOO_LOW' },
        { row: 5, column: 'Part number', reason: 'MISSING' },
      ],
    },
  ]);
  expect(all.filter(({ status }) => status !== 'COMPLETED')).toEqual([]);
  const uploadsFor = (recipient: string) => get<{ content: CsvUpload[] }>(`oms/ho/csv?garage_id=1&${recipient}`);
  expect((await uploadsFor(`customer_id=${customer_id}`)).content).toHaveLength(1);
  expect((await uploadsFor(`type=VENDOR_PRICE&vendor_id=${vendor_id + 1}`)).content).toEqual([]);
  expect(await get(`oms/part_customer_price?garage_id=1&customer_id=${customer_id}&page=0`)).toMatchObject({
    content: [{ part_id, price: 77 }],
  });
  expect(await get(`oms/vendor_price?garage_id=1&vendor_id=${vendor_id}`)).toMatchObject({ content: [{ part_id, purchase_price: 55 }] });
  expect(await get('oms/outsource_work?garage_id=1&reg_number=ka01%20ab1234')).toMatchObject([
    { item_list: 'Gearbox overhaul\nClutch plate' },
  ]);
  const { link } = await get<{ link: string }>(`oms/part_customer_price/csv?garage_id=1&customer_id=${customer_id}`);
  expect((await file(link)).split('\r\n')[1]).toMatch(/,77$/);
});

test.each([
  ['anita', 'PART', 'Part number,Seling price\nA,1', 'Seling price'],
  ['anita', 'PART', 'Oil,1\nFilter,2', 'first row'],
  ['anita', 'PART', 'Part name,part_name\nA,B', 'twice'],
  ['anita', 'PART', 'Part name,Selling price\n', 'no rows'],
  ['suresh', 'PART', 'Part name\nA', 'Access denied'],
  ['farida', 'OUTSOURCED_WORK_HISTORY', 'Registration number\nA', 'Access denied'],
] as const)("%s can't upload this table of %s, and the message says why: %s", async (who, type, file, reason) => {
  const { upload } = await signInFor(who, 'refused');
  expect(await upload(type, file)).toMatchObject({ status: 400, body: { message: expect.stringContaining(reason) as string } });
});
