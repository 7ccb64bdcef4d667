import { text } from '#core/words/text';
import type { DueAmounts } from '#rules/money/due';
import { formatAmount } from '#rules/money/rounding';
import { garageOf, zoneOf, type Call } from './engine/call';
import { checkLinks } from './engine/links';
import { utcToLocal } from './engine/times';
import { languageOf } from './language';
import { appointment } from './records/appointments';
import { customer } from './records/customers';
import { inspection } from './records/inspections';
import { sideOf } from './records/order-view';
import { order, type Order } from './records/orders';
import { purchaseOrder } from './records/purchases';
import { userCar } from './records/vehicles';
import { vendor } from './records/vendors';

const TEXTS: Record<string, string> = {
  CREATED: text('we have opened order {{number}} for your {{vehicle}}. The estimate:'),
  IN_PROGRESS: text('we are working on your {{vehicle}} (order {{number}}).'),
  VEHICLE_READY: text('your {{vehicle}} is ready: you can pick it up.'),
  PAYMENT_DUE: text('the work on your {{vehicle}} is billed. To be paid: {{due}}'),
  PAID: text('the work on your {{vehicle}} is billed, and nothing is left to be paid.'),
  PAYMENT_DONE: text('we have received your payment for order {{number}}.'),
  PAID_BACK: text('we have paid you back {{amount}} for order {{number}}.'),
  ON_HOLD: text('the work on your {{vehicle}} has to wait. We will get in touch with you.'),
  ORDER_CANCELLED: text('order {{number}} for your {{vehicle}} is cancelled.'),
  COMPLETED: text('we hope that your {{vehicle}} runs well. See you at the next service!'),
  REQUESTED: text('we have received your request for an appointment on {{time}}.'),
  CONFIRMED: text('your appointment on {{time}} is confirmed.'),
  CANCELLED: text('your appointment on {{time}} is cancelled. Please call us for another one.'),
  INSPECTION: text('we have inspected your {{vehicle}}. Please look at the findings:'),
  PURCHASE_ORDER: text('please send us the parts of order {{purchase}}:'),
  SERVICE_REMINDER: text('your {{vehicle}} is due for a service. Please call us for an appointment.'),
};

/** Of a sale: nobody worked on the customer's vehicle. */
const OF_SALES: Record<string, string | undefined> = {
  PAYMENT_DUE: text('order {{number}} is billed. To be paid: {{due}}'),
  PAID: text('order {{number}} is billed, and nothing is left to be paid.'),
  ORDER_CANCELLED: text('order {{number}} is cancelled.'),
};

/** What a message is about, by id; without one of them, its words stay empty. */
interface Subject {
  customer_id?: number;
  vehicle_id?: number;
  order_id?: number;
  inspection_id?: number;
  appointment_id?: number;
  purchase_id?: number;
  /** Of money that was paid back. */
  amount?: number;
}

/** Which text holds. Pages ask for that of a payment for each order whose status has no text of its own. */
function trueName(name: string, about: Order | undefined, { paid, due }: Pick<DueAmounts, 'paid' | 'due'>): string {
  const status = about?.order_status ?? '';
  if (about && name === 'CANCELLED') return 'ORDER_CANCELLED';
  if (name === 'PAYMENT_DONE' && status === 'CANCELLED') return 'ORDER_CANCELLED';
  if (name === 'PAYMENT_DONE' && status === 'ON_HOLD') return status;
  // an insurer may have paid all of it
  const isOthers = name === 'PAYMENT_DONE' && paid <= 0;
  return isOthers || (name === 'PAYMENT_DUE' && due <= 0) ? 'PAID' : name;
}

/** A message as the customer reads it. */
export function messageText(call: Call, name: string, { amount = 0, ...subject }: Subject): string {
  checkLinks(call, subject);
  const { customer_id = 0, vehicle_id = 0, order_id = 0, inspection_id = 0, appointment_id = 0, purchase_id = 0 } = subject;
  const { store } = call;
  const { t, localDay } = languageOf(call);
  const { garage_name = '', currency_code = '' } = garageOf(call);
  const about = store.get(order, order_id);
  const amounts = about ? sideOf(call, about, 'CUSTOMER') : { paid: 0, due: 0 };
  const visit = store.get(appointment, appointment_id)?.scheduled_date;
  const time = visit && utcToLocal(visit, zoneOf(call));
  const car = store.get(userCar, vehicle_id || about?.user_car_id || 0);
  const purchase = store.get(purchaseOrder, purchase_id);
  const words = {
    number: about?.external_order_id,
    vehicle: car ? `${car.display_name} ${car.reg_number}` : t('vehicle (unnamed)'),
    due: `${currency_code} ${formatAmount(amounts.due)}`,
    amount: `${currency_code} ${formatAmount(amount)}`,
    time: time && `${localDay(time)}, ${time.slice(11, 16)}`,
    purchase: purchase?.purchase_reference_number,
  };
  const links: Record<string, string | undefined> = {
    CREATED: about?.estimate_invoice_link,
    INSPECTION: store.get(inspection, inspection_id)?.inspection_pdf,
    PURCHASE_ORDER: purchase?.vendor_invoice_link,
  };
  const status = trueName(name, about, amounts);
  const ofSale = about && about.order_type !== 'REPAIR_ORDER' ? OF_SALES[status] : undefined;
  const body = [t(ofSale ?? TEXTS[status] ?? '', words), links[name]].filter(Boolean).join('\n');
  const seller = purchase?.vendor_id && store.get(vendor, purchase.vendor_id)?.vendor_name;
  const { display_name = '' } = store.get(customer, customer_id || about?.customer_id || 0) ?? {};
  return `${t('Dear {{name}},', { name: seller || display_name || t('customer') })}\n${body}\n\n${t('Thanks & regards,')}\n${garage_name}`;
}
