import { text } from '#core/words/text';
import type { DueAmounts } from '#rules/money/due';
import { formatAmount } from '#rules/money/rounding';
import { garageOf, zoneOf, type Call } from './engine/call';
import { checkLinks } from './engine/links';
import { utcToLocal } from './engine/times';
import { languageOf } from './language';
import { hasPublicLinks } from './mail';
import { Appointment } from './records/appointments';
import { numbered } from './records/catalogue';
import { Customer } from './records/customers';
import { Inspection } from './records/inspections';
import { Invoice } from './records/invoices';
import { sideOf } from './records/order-view';
import { Order } from './records/orders';
import { PurchaseOrder } from './records/purchases';
import { UserCar } from './records/vehicles';
import { Vendor } from './records/vendors';

const TEXTS: Record<string, string> = {
  CREATED: text('We have opened order {{number}} for your {{vehicle}}.'),
  IN_PROGRESS: text('We are working on your {{vehicle}} (order {{number}}).'),
  VEHICLE_READY: text('Your {{vehicle}} is ready: you can pick it up.'),
  PAYMENT_DUE: text('The work on your {{vehicle}} is billed. To be paid: {{due}}'),
  PAID: text('The work on your {{vehicle}} is billed, and nothing is left to be paid.'),
  PAYMENT_DONE: text('We have received your payment for order {{number}}.'),
  PAID_BACK: text('We have paid you back {{amount}} for order {{number}}.'),
  ON_HOLD: text('The work on your {{vehicle}} has to wait. We will get in touch with you.'),
  ORDER_CANCELLED: text('Order {{number}} for your {{vehicle}} is cancelled.'),
  COMPLETED: text('We hope that your {{vehicle}} runs well. See you at the next service!'),
  FEEDBACK: text('How satisfied are you with order {{number}}? Please tell us.'),
  REQUESTED: text('We have received your request for an appointment on {{time}}.'),
  CONFIRMED: text('Your appointment on {{time}} is confirmed.'),
  CANCELLED: text('Your appointment on {{time}} is cancelled. Please call us for another one.'),
  INSPECTION: text('We have inspected your {{vehicle}}.'),
  PURCHASE_ORDER: text('Please send us the parts of order {{purchase}}:'),
  PURCHASE_PLANNED: text('We plan to order these parts. Please wait until we confirm order {{purchase}}:'),
  PURCHASE_REJECTED: text("We don't need these parts. Please send nothing for order {{purchase}}:"),
  SERVICE_REMINDER: text('Your {{vehicle}} is due for a service. Please call us for an appointment.'),
  SERVICE_DUE: text('Your {{vehicle}} is due for a service on {{day}}. Please call us for an appointment.'),
};

/** Of a sale: nobody worked on the customer's vehicle. */
const OF_SALES: Record<string, string | undefined> = {
  PAYMENT_DUE: text('Order {{number}} is billed. To be paid: {{due}}'),
  PAID: text('Order {{number}} is billed, and nothing is left to be paid.'),
  ORDER_CANCELLED: text('Order {{number}} is cancelled.'),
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
  /** Of money that came or was paid back. */
  receipts?: string[];
  /** Of a service, by the garage's clock. */
  day?: string;
}

/** A message as its reader gets it. */
export interface Letter {
  text: string;
  /** The same with links to its papers, for those who get none of them along. */
  linked: string;
  /** Addresses of the documents that it is about. */
  papers: string[];
}

/** Which text holds. Pages ask for that of a payment for each order whose status has no text of its own. */
function trueName(name: string, details: Order | undefined, { paid, due }: Pick<DueAmounts, 'paid' | 'due'>): string {
  const status = details?.order_status ?? '';
  if (details && name === 'CANCELLED') return 'ORDER_CANCELLED';
  if (name === 'PAYMENT_DONE' && status === 'CANCELLED') return 'ORDER_CANCELLED';
  if (name === 'PAYMENT_DONE' && status === 'ON_HOLD') return status;
  // an insurer may have paid all of it
  const isOthers = name === 'PAYMENT_DONE' && paid <= 0;
  return isOthers || (name === 'PAYMENT_DUE' && due <= 0) ? 'PAID' : name;
}

export function letter(call: Call, name: string, { amount = 0, receipts = [], day = '', ...subject }: Subject): Letter {
  checkLinks(call, subject);
  const { customer_id = 0, vehicle_id = 0, order_id = 0, inspection_id = 0, appointment_id = 0, purchase_id = 0 } = subject;
  const { store } = call;
  const { t, localDay } = languageOf(call);
  const { garage_name = '', mobile_number = '', currency_code = '' } = garageOf(call);
  const details = store.get(Order, order_id);
  const amounts = details ? sideOf(call, details, 'CUSTOMER') : { paid: 0, due: 0 };
  const visit = store.get(Appointment, appointment_id)?.scheduled_date;
  const time = visit && utcToLocal(visit, zoneOf(call));
  const car = store.get(UserCar, vehicle_id || details?.user_car_id || 0);
  const purchase = store.get(PurchaseOrder, purchase_id);
  const words = {
    number: details?.external_order_id,
    vehicle: car ? `${car.display_name} ${car.reg_number}` : t('vehicle (unnamed)'),
    due: `${currency_code} ${formatAmount(amounts.due)}`,
    amount: `${currency_code} ${formatAmount(amount)}`,
    time: time && `${localDay(time)}, ${time.slice(11, 16)}`,
    day: day && localDay(day),
    purchase: purchase?.purchase_reference_number,
  };
  const bill = store.get(Invoice, details?.invoice_id ?? 0)?.invoice_link;
  const links: Record<string, (string | undefined)[] | undefined> = {
    CREATED: [details?.estimate_invoice_link],
    PAYMENT_DUE: [bill],
    PAID: [bill],
    PAYMENT_DONE: receipts,
    PAID_BACK: receipts,
    INSPECTION: [store.get(Inspection, inspection_id)?.inspection_pdf],
    PURCHASE_ORDER: [purchase?.vendor_invoice_link],
    PURCHASE_PLANNED: [purchase?.vendor_invoice_link],
  };
  // whoever has just paid hears of that, also while the work waits
  const status = receipts.length ? name : trueName(name, details, amounts);
  const papers = (links[status] ?? []).flatMap((link) => link ?? []);
  const ofSale = details && details.order_type !== 'REPAIR_ORDER' ? OF_SALES[status] : undefined;
  const bought = purchase?.items?.map(({ part_number, part_name, quantity }) => `${quantity} × ${numbered(part_number, part_name)}`) ?? [];
  const seller = purchase?.vendor_id && store.get(Vendor, purchase.vendor_id)?.vendor_name;
  const { display_name = '' } = store.get(Customer, customer_id || details?.customer_id || 0) ?? {};
  const written = (...more: string[]) => {
    const body = [t(ofSale ?? TEXTS[status] ?? '', words), ...bought, ...more].join('\n');
    return `${t('Dear {{name}},', { name: seller || display_name || t('customer') })}\n${body}\n\n${t('Thanks & regards,')}\n${garage_name}\n${mobile_number}`.trim();
  };
  return { text: written(), linked: written(...(hasPublicLinks(store) ? papers : [])), papers };
}
