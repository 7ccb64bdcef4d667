import { text } from '#core/words/text';
import type { DueAmounts } from '#rules/money/due';
import { formatAmount } from '#rules/money/rounding';
import { garageOf, zoneOf, type Call } from './engine/call';
import { checkLinks } from './engine/links';
import { utcToLocal } from './engine/times';
import { languageOf } from './language';
import { hasPublicLinks } from './mail';
import { Appointment } from './records/appointments';
import { withNumber } from './records/catalogue';
import { Customer } from './records/customers';
import { Inspection } from './records/inspections';
import { Invoice } from './records/invoices';
import { amountsOfSide } from './records/order-view';
import { Order } from './records/orders';
import { PurchaseOrder } from './records/purchases';
import { UserCar } from './records/vehicles';
import { Vendor } from './records/vendors';

const TEXTS: Record<string, string> = {
  CREATED: text('We have opened order {{number}} for your {{vehicle}}.'),
  ESTIMATE: text('This is the current estimate for your {{vehicle}} (order {{number}}).'),
  IN_PROGRESS: text('We are working on your {{vehicle}} (order {{number}}).'),
  VEHICLE_READY: text('Your {{vehicle}} is ready: you can pick it up.'),
  PAYMENT_DUE: text('The work on your {{vehicle}} is billed. Amount due: {{due}}'),
  PAID: text('The work on your {{vehicle}} is billed and fully paid.'),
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

/** Texts for sales, which involve no work on the customer's vehicle. */
const SALES_TEXTS: Record<string, string | undefined> = {
  PAYMENT_DUE: text('Order {{number}} is billed. Amount due: {{due}}'),
  PAID: text('Order {{number}} is billed and fully paid.'),
  ORDER_CANCELLED: text('Order {{number}} is cancelled.'),
};

/** The records that a message refers to. The placeholders of missing ones stay empty. */
interface Subject {
  customer_id?: number;
  vehicle_id?: number;
  order_id?: number;
  inspection_id?: number;
  appointment_id?: number;
  purchase_id?: number;
  /** The refunded amount. */
  amount?: number;
  /** Links to the receipts of payments or refunds. */
  receipts?: string[];
  /** The day on which a service is due, in the garage's time zone. */
  day?: string;
}

/** A message as the recipient reads it. */
export interface ComposedMessage {
  text: string;
  /** The same text with links to its documents, for channels without attachments. */
  textWithLinks: string;
  /** Links to the documents. */
  papers: string[];
}

/** The name of the text that fits the order. Pages request `PAYMENT_DONE` for all orders whose status has no text of its own. */
function textNameOf(name: string, order: Order | undefined, { paid, due }: Pick<DueAmounts, 'paid' | 'due'>): string {
  const status = order?.order_status ?? '';
  if (order && name === 'CANCELLED') return 'ORDER_CANCELLED';
  if (name === 'PAYMENT_DONE' && status === 'CANCELLED') return 'ORDER_CANCELLED';
  if (name === 'PAYMENT_DONE' && status === 'ON_HOLD') return status;
  // an insurer may have paid everything
  const isPaidByInsurer = name === 'PAYMENT_DONE' && paid <= 0;
  return isPaidByInsurer || (name === 'PAYMENT_DUE' && due <= 0) ? 'PAID' : name;
}

export function composeMessage(call: Call, name: string, { amount = 0, receipts = [], day = '', ...subject }: Subject): ComposedMessage {
  checkLinks(call, subject);
  const { customer_id = 0, vehicle_id = 0, order_id = 0, inspection_id = 0, appointment_id = 0, purchase_id = 0 } = subject;
  const { store } = call;
  const { t, localDay } = languageOf(call);
  const { garage_name = '', mobile_number = '', currency_code = '' } = garageOf(call);
  const order = store.get(Order, order_id);
  const amounts = order ? amountsOfSide(call, order, 'CUSTOMER') : { paid: 0, due: 0 };
  const appointmentTime = store.get(Appointment, appointment_id)?.scheduled_date;
  const time = appointmentTime && utcToLocal(appointmentTime, zoneOf(call));
  const car = store.get(UserCar, vehicle_id || order?.user_car_id || 0);
  const purchase = store.get(PurchaseOrder, purchase_id);
  const words = {
    number: order?.external_order_id,
    vehicle: car ? `${car.display_name} ${car.reg_number}` : t('vehicle (unnamed)'),
    due: `${currency_code} ${formatAmount(amounts.due)}`,
    amount: `${currency_code} ${formatAmount(amount)}`,
    time: time && `${localDay(time)}, ${time.slice(11, 16)}`,
    day: day && localDay(day),
    purchase: purchase?.purchase_reference_number,
  };
  const billLink = store.get(Invoice, order?.invoice_id ?? 0)?.invoice_link;
  const links: Record<string, (string | undefined)[] | undefined> = {
    CREATED: [order?.estimate_invoice_link],
    ESTIMATE: [order?.estimate_invoice_link],
    PAYMENT_DUE: [billLink],
    PAID: [billLink],
    PAYMENT_DONE: receipts,
    PAID_BACK: receipts,
    INSPECTION: [store.get(Inspection, inspection_id)?.inspection_pdf],
    PURCHASE_ORDER: [purchase?.vendor_invoice_link],
    PURCHASE_PLANNED: [purchase?.vendor_invoice_link],
  };
  // a receipt is always confirmed, even if the work is on hold
  const status = receipts.length ? name : textNameOf(name, order, amounts);
  const papers = (links[status] ?? []).flatMap((link) => link ?? []);
  const saleText = order && order.order_type !== 'REPAIR_ORDER' ? SALES_TEXTS[status] : undefined;
  const purchasedItems =
    purchase?.items?.map(({ part_number, part_name, quantity }) => `${quantity} × ${withNumber(part_number, part_name)}`) ?? [];
  const vendorName = purchase?.vendor_id && store.get(Vendor, purchase.vendor_id)?.vendor_name;
  const { display_name = '' } = store.get(Customer, customer_id || order?.customer_id || 0) ?? {};
  const compose = (...more: string[]) => {
    const body = [t(saleText ?? TEXTS[status] ?? '', words), ...purchasedItems, ...more].join('\n');
    return `${t('Dear {{name}},', { name: vendorName || display_name || t('customer') })}\n${body}\n\n${t('Thanks & regards,')}\n${garage_name}\n${mobile_number}`.trim();
  };
  return { text: compose(), textWithLinks: compose(...(hasPublicLinks(store) ? papers : [])), papers };
}
