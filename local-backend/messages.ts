import { formatAmount } from '#rules/money/rounding';
import { garageOf, type Call } from './engine/call';
import { checkLinks } from './engine/links';
import { utcToLocal } from './engine/times';
import { appointment } from './records/appointments';
import { customer } from './records/customers';
import { inspection } from './records/inspections';
import { amountsOf } from './records/order-view';
import { order } from './records/orders';
import { purchaseOrder } from './records/purchases';
import { userCar } from './records/vehicles';
import { vendor } from './records/vendors';

const TEXTS: Record<string, string> = {
  CREATED: 'we have opened order {number} for your {vehicle}.\nEstimate: {estimate}',
  IN_PROGRESS: 'we are working on your {vehicle} (order {number}).',
  VEHICLE_READY: 'your {vehicle} is ready: you can pick it up.',
  PAYMENT_DUE: 'the work on your {vehicle} is billed. To be paid: {due}',
  PAYMENT_DONE: 'we have received your payment for order {number}.',
  COMPLETED: 'we hope that your {vehicle} runs well. See you at the next service!',
  REQUESTED: 'we have received your request for an appointment on {time}.',
  CONFIRMED: 'your appointment on {time} is confirmed.',
  CANCELLED: 'your appointment on {time} is cancelled. Please call us for another one.',
  INSPECTION: 'we have inspected your {vehicle}. Please look at the findings: {inspection}',
  PURCHASE_ORDER: 'please send us the parts of order {purchase}: {list}',
  SERVICE_REMINDER: 'your {vehicle} is due for a service. Please call us for an appointment.',
};

/** What a message is about, by id; without one of them, its words stay empty. */
interface Subject {
  customer_id?: number;
  vehicle_id?: number;
  order_id?: number;
  inspection_id?: number;
  appointment_id?: number;
  purchase_id?: number;
}

/** A message as the customer reads it. */
export function messageText(call: Call, name: string, subject: Subject): string {
  checkLinks(call, subject);
  const { customer_id = 0, vehicle_id = 0, order_id = 0, inspection_id = 0, appointment_id = 0, purchase_id = 0 } = subject;
  const { store } = call;
  const { garage_name = '', currency_code = '', time_zone = 'UTC' } = garageOf(call);
  const about = store.get(order, order_id);
  const time = store.get(appointment, appointment_id)?.scheduled_date;
  const car = store.get(userCar, vehicle_id || about?.user_car_id || 0);
  const purchase = store.get(purchaseOrder, purchase_id);
  const words: Record<string, string | number | undefined> = {
    number: about?.external_order_id,
    vehicle: car ? `${car.display_name} ${car.reg_number}` : 'vehicle',
    estimate: about?.estimate_invoice_link,
    due: about && `${currency_code} ${formatAmount(amountsOf(about, call).due_amount)}`,
    time: time && utcToLocal(time, time_zone).slice(0, 16).replace('T', ', '),
    purchase: purchase?.purchase_reference_number,
    list: purchase?.vendor_invoice_link,
    inspection: store.get(inspection, inspection_id)?.inspection_pdf,
  };
  const text = (TEXTS[name] ?? '').replace(/\{(\w+)\}/g, (_, word: string) => String(words[word] ?? ''));
  const seller = purchase?.vendor_id && store.get(vendor, purchase.vendor_id)?.vendor_name;
  const { display_name = 'customer' } = store.get(customer, customer_id || about?.customer_id || 0) ?? {};
  return `Dear ${seller || display_name},\n${text}\n\nThanks & regards,\n${garage_name}`;
}
