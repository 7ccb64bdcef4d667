import { afterEach, expect, test, vi } from 'vitest';
import { round } from '#rules/money/rounding';
import { linesOfPdf, startForTest } from './engine/testing';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;

const { app, ask, signIn } = startForTest();
afterEach(() => void vi.useRealTimers());
const { headers } = await signIn('anita');
const send = async <T>(address: string, body?: unknown) => (await ask<T>(address, body, headers)).body;
/** The lines of text in a document. */
const read = async (address: string) => linesOfPdf((await app.inject({ url: new URL(address).pathname, headers })).rawPayload);

test('the documents of a split bill add up, and name the insurer on those that the insurer pays', async () => {
  const { orders } = await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1');
  const insured = orders.find(({ user_vehicle_info_response: car }) => car?.insurance_company && car.insurance_number)!;
  const { customer_id, user_car_id, user_vehicle_info_response: car } = insured;
  const gst = { total_value: 18, tax_component_list: ['CGST', 'SGST'].map((tax_component_name) => ({ tax_component_name, value: 9 })) };
  const line = { quantity: 1, tax_category: gst };
  const { order_id, external_order_id } = await send<Order>('POST oms/order/order', {
    garage_id: 1,
    customer_id,
    user_car_id,
    order_type: 'REPAIR_ORDER',
    total_invoice_amount: 1611.07,
    services_break_up: [
      { ...line, service_id: 1, service_name: 'Dent', unit_price: 482.657, discount: 7.5834, insurance_percentage: 33.33 },
      { ...line, service_id: 2, service_name: 'Polish', unit_price: 510.035, insurance_percentage: 66.67 },
    ],
    parts_break_up: [{ ...line, part_id: 1, part_name: 'Horn', unit_price: 409.215, insurance_percentage: 12.5 }],
  });
  await send('POST oms/invoice/split_bill?garage_id=1', { invoice_data: { order_id, garage_id: 1, uuid: 's', salvage_charge: 20.5 } });
  const bills = await send<{ invoice_id: number; invoice_number: number; invoice_type: string; invoice_link: string; total: number }[]>(
    `GET oms/invoice/v2?order_id=${order_id}&garage_id=1`,
  );
  expect(bills).toHaveLength(2);
  for (const { invoice_id, invoice_number, invoice_type, invoice_link, total } of bills) {
    const lines = await read(invoice_link);
    expect(lines).toContain(`${invoice_type === 'INSURANCE' ? 'Insurance invoice' : 'Invoice'} ${invoice_number}`);
    expect(lines).toContain(`Order #${external_order_id}`);
    const amountOf = (name: string) =>
      Number(
        lines
          .find((value) => value.trim().startsWith(name))!
          .split(' ')
          .at(-1)!
          .replace(',', ''),
      );
    expect(round(['Dent', 'Polish', 'Horn'].reduce((sum, name) => sum + amountOf(name), 0))).toBe(amountOf('Sub total'));
    expect(amountOf('Total')).toBe(total);
    const taxed = ['Sub total', 'CGST', 'SGST', 'Salvage'].reduce((sum, name) => sum + amountOf(name), 0);
    expect([amountOf('CGST'), Math.abs(taxed - total) < 0.02]).toEqual([amountOf('SGST'), true]);
    expect(lines.find((value) => value.startsWith('Dent'))).toContain(
      ` 482.657 7.58 % 18 % ${invoice_type === 'INSURANCE' ? '33.33' : '66.67'} `,
    );

    const [payment] = await send<{ payment_receipt_link: string }[]>('POST oms/payment/v2', [
      { order_id, invoice_id, amount: 1, payment_channel: 'CASH', uuid: invoice_type },
      { order_id, invoice_id, amount: round(total - 1), payment_channel: 'CASH', uuid: `rest ${invoice_type}` },
    ]);
    for (const paper of [lines, await read(payment!.payment_receipt_link)]) {
      const named = [car!.insurance_company!, `Policy number ${car!.insurance_number}`];
      expect(named.map((name) => paper.includes(name))).toEqual(named.map(() => invoice_type === 'INSURANCE'));
    }
  }

  const giveBack = (quantity: number, amounts: object) =>
    send<{ pdf_link: string }>('POST oms/order_return', {
      parent_order_id: order_id,
      parts_break_up: [{ ...line, part_id: 1, part_name: 'Horn', unit_price: 409.215, quantity, insurance_percentage: 12.5 }],
      payment_method: 'CASH',
      ...amounts,
    });
  const first = await giveBack(0.5, { parts_amount: 204.61, parts_tax_amount: 36.83, total_amount: 241.44 });
  const second = await giveBack(0.5, { parts_amount: 204.61, parts_tax_amount: 36.82, total_amount: 241.43 });
  const taxes = ['Amount without tax 204.61', 'CGST 9 % 18.41', 'SGST 9 % 18.41'];
  for (const [index, { pdf_link }] of [first, second].entries())
    expect(await read(pdf_link)).toEqual(expect.arrayContaining([`Credit note ${index + 1}`, `Order #${external_order_id}`, ...taxes]));
  expect(await read(second.pdf_link)).toEqual(expect.arrayContaining(['Paid back 241.43', 'Customer 211.25', 'Insurance 30.18']));
});

test('the estimate and the invoice show the same discounts before tax', async () => {
  const { orders } = await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id } = orders.find((item) => item.user_car_id)!;
  const gst = { total_value: 18, tax_component_list: ['CGST', 'SGST'].map((tax_component_name) => ({ tax_component_name, value: 9 })) };
  // a discount of 100 on a rate that was entered with tax
  const unit_price = 5698 / 1.18 + 100;
  const dent = { service_id: 1, service_name: 'Dent', quantity: 1, unit_price, discount: 10_000 / unit_price, tax_category: gst };
  const order = {
    garage_id: 1,
    customer_id,
    user_car_id,
    order_type: 'REPAIR_ORDER',
    total_invoice_amount: 5698,
    services_break_up: [dent],
  };
  const { order_id, estimate_invoice_link } = await send<Order>('POST oms/order/order', order);
  const bill = { order_id, garage_id: 1, uuid: 'd', total: 5698, gst_amount: 869.19 };
  const { invoice_link } = await send<{ invoice_link: string }>('POST oms/invoice?garage_id=1', bill);
  for (const link of [estimate_invoice_link!, invoice_link]) {
    const lines = await read(link);
    const first = lines.findIndex((line) => line.startsWith('Before discount'));
    expect(lines.slice(first, first + 7)).toEqual([
      'Before discount 4,928.81',
      'Discount (before tax) -100.00',
      'Sub total 4,828.81',
      'CGST 9 % 434.59',
      'SGST 9 % 434.59',
      'Rounding 0.01',
      'Total 5,698.00',
    ]);
  }
});

test('documents show their own date, complete names and everything that was agreed', async () => {
  const { orders } = await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id, user_vehicle_info_response: car } = orders.find((order) => order.user_car_id)!;
  const gst = { total_value: 18, tax_component_list: ['CGST', 'SGST'].map((tax_component_name) => ({ tax_component_name, value: 9 })) };
  const bush = { part_id: 1, quantity: 1, unit_price: 100, tax_category: gst };
  const names = ['left', 'right'].map((side) => `Front suspension lower control arm bushes (${side})`);
  const parts_list = [
    ...names.map((part_name) => ({ ...bush, part_name })),
    { ...bush, part_name: 'Washer', quantity: 250, unit_price: 0.125 },
    { ...bush, part_name: 'Sticker', unit_price: 0, tax_category: { total_value: 8.875, tax_component_list: [] } },
  ];
  const { order_id } = await send<Order>('POST oms/order/order', {
    garage_id: 1,
    customer_id,
    user_car_id,
    order_type: 'REPAIR_ORDER',
    parts_break_up: parts_list,
    total_invoice_amount: 272.88,
  });
  const [warranty] = await send<{ warranty_id: number; warranty_description: string }[]>('GET oms/warranty?garage_id=1');
  const { invoice_id } = await send<{ invoice_id: number }>('POST oms/invoice?garage_id=1', {
    order_id,
    garage_id: 1,
    uuid: 'w',
    parts_list,
    total: 262.88,
    discount: 10,
    gst_amount: 41.63,
    invoice_date: '2024-03-05T06:00:00',
    warranty_id: warranty!.warranty_id,
    comments: 'Change the tyres\nCheck the lamps',
  });
  await send(`GET oms/invoice/generate?order_id=${order_id}`);
  const { invoice_link } = await send<{ invoice_link: string }>(`GET oms/invoice?order_id=${order_id}`);
  const lines = await read(invoice_link);
  for (const line of [
    '05 Mar 2024',
    warranty!.warranty_description,
    'Change the tyres',
    'Check the lamps',
    'Sub total 231.25',
    'Discount -10.00',
    'Total 262.88',
    'Washer 250 0.125 18 % 31.25',
    'Sticker 1 0.00 8.875 % 0.00',
  ])
    expect(lines).toContain(line);
  const shared = ['CGST', 'SGST', 'Rounding'].map((name) => Number(/-?[\d.]+$/.exec(lines.find((line) => line.startsWith(name)) ?? '0')));
  expect(round(shared.reduce((sum, amount) => sum + amount))).toBe(41.63);
  for (const name of names) expect(lines.join(' ')).toContain(name);

  const [payment] = await send<{ payment_receipt_link: string }[]>('POST oms/payment/v2', [
    { order_id, invoice_id, amount: 1, payment_channel: 'DEBIT_CARD', uuid: 'p', transaction_date: '2024-03-06T06:00:00' },
  ]);
  const receipt = await read(payment!.payment_receipt_link);
  expect(receipt).toEqual(expect.arrayContaining(['06 Mar 2024', 'Debit card', 'Received 1.00']));

  const photo = (name: string) => `https://garage.example/${name}.jpeg`;
  const tasks = [{ id: 1, task_desc: 'Brakes', value: 'Worn', remark: 'Soon', image_url: photo('brakes') }];
  const card = await send<{ health_card_link: string }>('POST oms/healthcard', {
    purchase_order_id: order_id,
    garage_id: 1,
    customer_id,
    user_vehicle_id: user_car_id,
    check_list: { groups: [{ id: 1, group_name: 'Wheels', tasks }] },
    image_urls: [photo('whole')],
  });
  const checked = await read(card.health_card_link);
  const pictures = [`Brakes: ${photo('brakes')}`, photo('whole')];
  expect(checked).toEqual(expect.arrayContaining([car!.reg_number, 'Wheels', 'Brakes Worn Soon', ...pictures]));
});

test('an invoice for a business shows its address, its tax number and advance payments', async () => {
  const { user_id: customer_id } = await send<{ user_id: number }>('POST customer/customer', {
    garage_id: 1,
    display_name: 'Guruprasad Travels',
    mobile_number: '919876500001',
    gst: '29AAGCG7788K1ZV',
    address: { address_line1: '14, Lalbagh Road', city: 'Bengaluru', pincode: '560027' },
  });
  const polish = { service_id: 1, service_name: 'Polish', quantity: 1, unit_price: 500 };
  const details = { garage_id: 1, customer_id, order_type: 'REPAIR_ORDER', total_invoice_amount: 500 };
  const { order_id } = await send<Order>('POST oms/order/order', { ...details, services_break_up: [polish] });
  await send('POST oms/payment/v2', [{ order_id, amount: 200, payment_channel: 'CASH', uuid: 'advance' }]);
  const bill = { order_id, garage_id: 1, uuid: 'b', total: 500 };
  const { invoice_link } = await send<{ invoice_link: string }>('POST oms/invoice?garage_id=1', bill);
  const expected = ['14, Lalbagh Road', 'Bengaluru 560027', 'Tax no. 29AAGCG7788K1ZV', 'Advance payment 200.00', 'Still to be paid 300.00'];
  expect(await read(invoice_link)).toEqual(expect.arrayContaining(expected));
});

test('an invoice that is billed again shows what was paid for the previous version, but no later payments', async () => {
  const customer = { garage_id: 1, display_name: 'Pia', mobile_number: '919876500002' };
  const { user_id: customer_id } = await send<{ user_id: number }>('POST customer/customer', customer);
  const service = (service_id: number, unit_price: number) => ({ service_id, service_name: 'Work', quantity: 1, unit_price });
  const details = { garage_id: 1, customer_id, order_type: 'REPAIR_ORDER' };
  const { order_id } = await send<Order>('POST oms/order/order', { ...details, services_break_up: [service(1, 500)] });
  const pay = (amount: number) => send('POST oms/payment/v2', [{ order_id, amount, payment_channel: 'CASH', uuid: `${amount}` }]);
  const passMinute = () => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  await send('POST oms/invoice?garage_id=1', { order_id, total: 500 });
  passMinute();
  await pay(500);
  await send(`PUT oms/order/${order_id}`, { status: 'IN_PROGRESS' });
  await send(`PUT oms/order/${order_id}`, { ...details, services_break_up: [service(1, 500), service(2, 120)] });
  await send('POST oms/invoice?garage_id=1', { order_id, total: 620 });
  passMinute();
  await pay(20);
  await send(`GET oms/invoice/generate?order_id=${order_id}`);
  const { invoice_link } = await send<{ invoice_link: string }>(`GET oms/invoice?order_id=${order_id}`);
  expect(await read(invoice_link)).toEqual(expect.arrayContaining(['Total 620.00', 'Advance payment 500.00', 'Still to be paid 120.00']));
});

test("the reminder sticker for the windscreen shows the garage's city", async () => {
  const { orders } = await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id: vehicle_id } = orders.find((order) => order.user_car_id)!;
  await send('POST customer/reminder', { garage_id: 1, customer_id, vehicle_id, next_schedule: '2099-01-06T11:00:00' });
  const { link } = await send<{ link: string }>(`GET oms/reminder_sticker?garage_id=1&vehicle_id=${vehicle_id}`);
  expect(await read(link)).toEqual(expect.arrayContaining(['12, 100 Feet Road, Indiranagar', 'Bengaluru, Karnataka 560038']));
});

test('a document shows the tax for each rate, even if two rates have the same name', async () => {
  const service = (tax_component_name: string, value: number) => ({
    service_id: 1,
    service_name: `${tax_component_name} ${value}`,
    quantity: 1,
    unit_price: 100,
    tax_category: { total_value: value, tax_component_list: [{ tax_component_name, value }] },
  });
  const { orders } = await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id } = orders.find((order) => order.user_car_id)!;
  const services_break_up = [service('IVA', 21), service('IVA', 10), service('Reducido 4%', 4), service('IVA 1,5 %', 1.5)];
  const { estimate_invoice_link } = await send<Order>('POST oms/order/order', {
    garage_id: 1,
    customer_id,
    user_car_id,
    order_type: 'REPAIR_ORDER',
    total_invoice_amount: 436.5,
    services_break_up,
  });
  const lines = await read(estimate_invoice_link!);
  const first = lines.indexOf('Sub total 400.00') + 1;
  expect(lines.slice(first, first + 5)).toEqual(['IVA 21 % 21.00', 'IVA 10 % 10.00', 'Reducido 4% 4.00', 'IVA 1,5 % 1.50', 'Total 436.50']);
});

test("the rows of a purchase order add up to its total, and the vendor's tax number is labelled", async () => {
  const vendor = await send<{ garage_vendor_id: number }>('POST oms/garage_vendor?garage_id=1', {
    garage_id: 1,
    vendor_name: 'Peenya Spares',
    address: '7, Tumkur Road',
    city: 'Bengaluru',
    pin: '560058',
    tax_number: '29AAPCP1234M1Z5',
  });
  const items = Array.from({ length: 55 }, () => ({ part_name: 'Horn', quantity: 1, purchase_price: 295.3125 }));
  const { vendor_invoice_link } = await send<{ vendor_invoice_link: string }>('POST oms/purchase_order?garage_id=1', {
    garage_id: 1,
    vendor_id: vendor.garage_vendor_id,
    items,
    comment: 'Please deliver before noon',
  });
  const lines = await read(vendor_invoice_link);
  const rows = lines.filter((line) => line.startsWith('Horn 1 295.3125 '));
  expect(rows).toHaveLength(55);
  expect(round(rows.reduce((sum, row) => sum + Number(row.split(' ').at(-1)), 0))).toBe(16242.19);
  const party = ['Peenya Spares', '7, Tumkur Road', 'Bengaluru 560058', 'Tax no. 29AAPCP1234M1Z5'];
  expect(lines).toEqual(expect.arrayContaining([...party, 'Total 16,242.19', 'Please deliver before noon']));
  expect(lines.some((line) => /^\d\d \w{3} \d{4}$/.test(line))).toBe(true);
});

test('an estimate shows the signature only until the order changes, and remarks as the user typed them', async () => {
  const { orders } = await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1');
  const { customer_id, user_car_id } = orders.find((order) => order.user_car_id)!;
  const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  const value = await send<string>('POST document/image/upload', { file_to_upload: pixel, extension: 'png' });
  const polish = { service_id: 1, service_name: 'Polish', quantity: 1, unit_price: 500 };
  const details = { garage_id: 1, customer_id, user_car_id, order_type: 'REPAIR_ORDER', comments: 'Noise, left side,Wipers' };
  const signed = { ...details, services_break_up: [polish], order_properties: [{ key: 'SIGNATURE', value }] };
  const { order_id } = await send<Order>('POST oms/order/order', signed);
  const estimate = async () => {
    const { estimate_invoice_link } = await send<Order>(`GET oms/order/data?order_id=${order_id}`);
    const { rawPayload } = await app.inject({ url: new URL(estimate_invoice_link!).pathname, headers });
    return { lines: linesOfPdf(rawPayload), isSigned: rawPayload.toString('latin1').includes('/Subtype /Image') };
  };
  const change = (quantity: number) =>
    send(`PUT oms/order/${order_id}`, { ...signed, comments: 'Horn', services_break_up: [{ ...polish, quantity }] });
  expect((await estimate()).lines).toEqual(expect.arrayContaining(['Noise, left side', 'Wipers']));
  await change(1);
  expect(await estimate()).toMatchObject({ isSigned: true });
  await change(3);
  expect(await estimate()).toMatchObject({ isSigned: false });
});
