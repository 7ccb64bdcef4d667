import { expect, test } from 'vitest';
import type { PurchaseOrder } from '#backend/purchase-orders';
import { requestsWithRoles, rolesFor } from './access';
import { requests } from './domains';
import { startForTest } from './engine/testing';
import type { people } from './sample/people';

const { ask, signIn } = startForTest();
type Person = keyof typeof people;
type ReportQuery = readonly [address: string, body: unknown];
const DENIED = { status: 400, body: { message: 'Access denied please contact your Garage owner' } };

test('lists roles only for requests that exist', () => {
  expect(requestsWithRoles.filter((address) => !(address in requests()))).toEqual([]);
});

test('an employee without rights can only change this', () => {
  const open = Object.keys(requests()).filter((address) => !address.startsWith('GET') && !rolesFor(address).length);
  expect(open.filter((address) => !/^POST (analytics|oms\/reports)/.test(address))).toMatchInlineSnapshot(`
    [
      "PUT customer/garage/user/update",
      "PUT customer/garage/user/roles/:user_id",
      "POST user_token/sign_up",
      "POST customer/garage",
      "PUT customer/garage/:g",
      "POST customer/customer/all",
      "POST customer/search",
      "POST admin/vehicle/model/:brand_id",
      "PUT admin/vehicle/model/:id",
      "POST activity/user_activity/GLOBAL",
      "POST activity/user_activity/list",
      "POST oms/payment/garage/:g",
      "POST oms/part/list/present",
      "POST user/part/list",
      "POST user/service/list",
      "POST oms/ho/csv",
      "POST oms/lost_sale",
      "POST coupon/discount_code/promotion/apply",
      "POST coupon/discount_code/promotion/suggest",
      "POST ledger/sms_purchase/initiate_stripe_payment",
      "POST document/image/upload",
      "POST oms/object/image/upload",
    ]
  `);
});

test('users can only send the requests that their roles allow', async () => {
  const { headers } = await signIn('anita', 'roles');
  const orderIn = async (status: string) => {
    const { body } = await ask<{ orders: { order_id: number }[] }>(
      `GET oms/order/search/v3?garage_id=1&statuses=${status}`,
      undefined,
      headers,
    );
    return body.orders[0]!.order_id;
  };
  const [open, billed] = [await orderIn('CREATED'), await orderIn('PAYMENT_DUE')];
  const { body: parts } = await ask<{ part_response_list: { part_id: number }[] }>('GET oms/part/v3?garage_id=1', undefined, headers);
  const price = [`PUT oms/part/${parts.part_response_list[0]!.part_id}`, { mrp: 1 }] as const;
  const cancel = [`PUT oms/order/${open}`, { status: 'CANCELLED' }] as const;
  const reopen = [`PUT oms/order/${billed}`, { status: 'IN_PROGRESS' }] as const;
  const voidInvoice = [`GET oms/invoice/void?order_id=${billed}&cancel_reason=x`, undefined] as const;
  const print = [`GET oms/invoice/generate?order_id=${billed}`, undefined] as const;
  const customer = ['POST customer/customer', { display_name: 'New', mobile_number: '919000000009' }] as const;
  const [tallyFiles, ledgers, vendorDues, expenses] = ['tally/history?type=SALES&', 'ledger?', 'expense/vendor/due?', 'expense/v3?'].map(
    (list) => [`GET oms/${list}garage_id=1`, undefined] as const,
  ) as [ReportQuery, ReportQuery, ReportQuery, ReportQuery];

  const { body: found } = await ask<{ customer_list: { user_id: number }[] }>(
    'GET customer/customer/search/v2?garage_id=1',
    undefined,
    headers,
  );
  const invoices = (customer_id?: number) => ['POST analytics/reports/customer/invoice', { customer_id }] as const;

  const { body: purchases } = await ask<PurchaseOrder[]>('GET oms/purchase_order/v2?garage_id=1', undefined, headers);
  const { purchase_order_id, garage_vendor } = purchases[0]!;
  const vendorPrices = [`GET oms/vendor_price/csv?garage_id=1&vendor_id=${garage_vendor!.garage_vendor_id}`, undefined] as const;
  const delivery = [`GET oms/stock_purchase/regenerate/${purchase_order_id}?garage_id=1`, undefined] as const;

  const cases: [Person, boolean, ReportQuery][] = [
    ['suresh', false, price],
    ['suresh', false, customer],
    ['suresh', false, cancel],
    ['suresh', false, voidInvoice],
    ['suresh', false, ['POST oms/payment/v2', []]],
    ['suresh', false, ['POST customer/garage/1/property/v1', { property_name: 'isPayment', property_value: 'false' }]],
    ['lakshmi', false, cancel],
    ['lakshmi', false, price],
    ['lakshmi', true, ['POST oms/payment/v2', []]],
    ['imran', true, ['PUT oms/payment/all', []]],
    ['imran', false, voidInvoice],
    ['imran', false, reopen],
    ['imran', true, customer],
    ['imran', true, cancel],
    ['lakshmi', false, ['POST oms/invoice', { order_id: open }]],
    ['lakshmi', false, ['POST oms/order/order', { order_type: 'COUNTER_SALE' }]],
    ['lakshmi', false, ['POST oms/order/order', { order_type: 'REPAIR_ORDER', amc_invoice: true }]],
    ['lakshmi', false, print],
    ['imran', true, print],
    ['farida', true, price],
    ['farida', false, reopen],
    ['anita', true, reopen],
    ['imran', false, tallyFiles],
    ['george', true, tallyFiles],
    ['suresh', false, ledgers],
    ['george', true, ledgers],
    ['lakshmi', false, vendorDues],
    ['farida', true, vendorDues],
    ['suresh', false, expenses],
    ['george', true, expenses],
    ['suresh', true, [`${expenses[0]}&ro_external_order_id=1`, undefined]],
    ['imran', false, vendorPrices],
    ['farida', true, vendorPrices],
    ['imran', false, delivery],
    ['george', true, delivery],
    ['kavitha', false, ['POST oms/order_return', {}]],
    ['suresh', false, ['POST analytics/revenue/reports/1', {}]],
    // a service adviser sees a customer's invoices on that customer's page, but may not read those of all customers
    ['imran', true, invoices(found.customer_list[0]!.user_id)],
    ['imran', false, invoices()],
    ['farida', true, ['GET analytics/stock_report/audit/1', undefined]],
    ['george', false, ['POST analytics/stats', { garage_ids: ['1'], income_statistics: true }]],
  ];
  for (const [person, isAllowed, [address, body]] of cases) {
    const { headers: personHeaders } = await signIn(person, 'roles');
    const answer = await ask(address, body, { ...personHeaders, 'x-garage-id': '1' });
    if (isAllowed) expect(answer, `${person} ${address}`).toMatchObject({ status: 200 });
    else expect(answer, `${person} ${address}`).toMatchObject(DENIED);
  }
});
