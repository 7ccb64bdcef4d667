import { expect, test } from 'vitest';
import { startReports } from './testing';

const { send, made, addAsha } = await startReports('2031-03-05T10:00:00Z');

test("a report has the language and number format of its garage, but doesn't translate what users typed", async () => {
  await send('PUT customer/garage/1', { language_code: 'sp', country_code: 'ES' });
  const polish = { service_name: 'Polish', quantity: 1, unit_price: 1000 };
  const sale = { order_type: 'COUNTER_SALE', total_invoice_amount: 1000, services_break_up: [polish] };
  const { order_id } = await send('POST oms/order/order', { ...sale, customer_id: await addAsha() });
  await send('POST oms/payment/v2', [
    { order_id, amount: 900.5, payment_channel: 'DEBIT_CARD' },
    { order_id, amount: 99.5, payment_channel: 'Credit' },
  ]);
  const { csv = '', pdf } = await made('PAYMENT', { from: '2031-03-05T00:00:00', to: '2031-03-05T23:59:59' });
  const [head, ...rows] = csv.trim().split('\r\n');
  expect(head).toContain('"Fecha";"Orden";"Cliente";"Vehículo";"Forma de pago"');
  expect(rows.map((row) => row.split(';').filter((_, column) => [0, 4, 6].includes(column)))).toEqual([
    ['"2031-03-05"', '"Tarjeta de débito"', '"900,50"'],
    ['"2031-03-05"', '"Credit"', '"99,50"'],
    ['"Total"', '""', '"1000,00"'],
  ]);
  expect(pdf.slice(0, 2)).toEqual(['Shree Ganesh Motors: Informe de pagos', 'Del 2031-03-05 al 2031-03-05']);
});
