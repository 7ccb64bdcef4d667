import { addressLines, customerAddress, garageAddress, vendorAddress } from '#rules/addresses/address';
import { currencies } from '#rules/money/currency-list';
import { apportion, formatAmount, formatExact, printedRate } from '#rules/money/rounding';
import { statusLabel } from '#rules/orders/status';
import type { OrderStatus } from '#backend/value-types';
import { garageOf, type Call } from './engine/call';
import { plainText } from './engine/markup';
import { languageOf, type Language } from './language';
import { sum } from './money';
import type { Letterhead } from './pdf/letterhead';
import type { Notes, Sums } from './pdf/notes';
import type { Column, Section } from './pdf/table';
import { Customer } from './records/customers';
import { UserCar } from './records/vehicles';
import { Vendor } from './records/vendors';

type Party = Letterhead['parties'][number];
/** A heading with those lines below it that aren't empty. */
const party = (heading: string, ...lines: (string | undefined)[]): Party => [heading, ...lines.filter((line): line is string => !!line)];

interface LetterheadDetails {
  /** In UTC. */
  date?: string;
  customer_id?: number;
  user_car_id?: number;
  vendor_id?: number;
  odometer_reading?: number;
  /** The order number, if the title contains another number. */
  order?: number;
  /** The insurer, if it pays instead of the customer. */
  payer?: Party;
}

/** The head of a document: the garage, the customer or vendor, the vehicle and the date. */
export function letterhead(call: Call, details: LetterheadDetails): Letterhead {
  const { date, customer_id = 0, user_car_id = 0, vendor_id = 0, odometer_reading, order, payer } = details;
  const { t, day, isFromRight } = languageOf(call);
  const garage = garageOf(call);
  const { garage_name = '', mobile_number, email, tax_number, logo_url, country_code } = garage;
  const owner = call.store.get(Customer, customer_id);
  const customerLines = addressLines(
    { ...customerAddress.of(owner?.address ?? {}), additional_number: owner?.additional_number },
    country_code,
  );
  const car = call.store.get(UserCar, user_car_id);
  const seller = call.store.get(Vendor, vendor_id);
  const sellerAddress = addressLines(vendorAddress.of(seller ?? {}), country_code);
  const unit = country_code === 'USA' ? t('miles') : t('Km');
  const taxNumber = (number?: string) => number && `${t('Tax no.')} ${number}`;
  const contact = [mobile_number, email].filter(Boolean).join(' · ');
  return {
    garage: party(garage_name, ...addressLines(garageAddress.of(garage), country_code), contact, taxNumber(tax_number)),
    logo: logo_url ? { caption: '', address: logo_url } : undefined,
    parties: [
      ...(payer ? [payer] : []),
      ...(seller
        ? [party(t('Vendor'), seller.vendor_name, ...sellerAddress, taxNumber(seller.tax_number), seller.phone, seller.email)]
        : []),
      ...(owner
        ? [party(t('Customer'), owner.display_name, ...customerLines, taxNumber(owner.gst), owner.mobile_number, owner.email)]
        : []),
      ...(car ? [party(t('Vehicle'), car.display_name, car.reg_number, odometer_reading ? `${odometer_reading} ${unit}` : '')] : []),
      party(t('Date'), date ? day(date) : '', order ? `${t('Order')} ${isFromRight ? '\u200e' : ''}#${order}` : ''),
    ],
    isFromRight,
  };
}

/** Columns with text, followed by columns with numbers. */
export const columns = (texts: string[], figures: string[]): Column[] => [
  ...texts.map((name) => ({ name, isFigure: false })),
  ...figures.map((name) => ({ name, isFigure: true })),
];

/** An amount with the garage's currency symbol, or with the currency code if a document's font may lack the symbol. */
function priced(call: Call, amount: number): string {
  const { currency_code = '' } = garageOf(call);
  const { currency_symbol = '' } = currencies.find((currency) => currency.currency_code === currency_code) ?? {};
  return `${/^[\w$£¥€₹]+$/.test(currency_symbol) ? currency_symbol : currency_code} ${formatAmount(amount)}`.trim();
}

/** `rate`: the percentage, if the amount is a tax. */
export type Sum = [name: string, amount: number | undefined, rate?: number];
/** The totals below a table. The names are in English and are translated here. */
export function sums(call: Call, [name, amount = 0]: Sum, before: Sum[] = [], after: Sum[] = []): Sums {
  const { t } = languageOf(call);
  // many garages include the rate in the name of a tax, such as "IVA 10%"
  const saysRate = (value: string, rate: number) => Number(/([\d.,]+)\s*%/.exec(value)?.[1]?.replace(',', '.')) === rate;
  const nameWithRate = (value: string, rate?: number) => (rate && !saysRate(value, rate) ? `${t(value)} ${formatExact(rate)} %` : t(value));
  const rows = (all: Sum[]) => all.map(([value, part, rate]): [string, string] => [nameWithRate(value, rate), formatAmount(part ?? 0)]);
  return { sums: rows(before), total: [t(name), priced(call, amount)], after: rows(after) };
}

/** Texts below their headings, which are translated here. Empty texts are omitted. The terms have no heading. */
export function notes(call: Call, texts: [heading: string, text: string | undefined][], terms = ''): Notes {
  const { t } = languageOf(call);
  const all: typeof texts = [...texts, ['', plainText(terms)]];
  return { notes: all.flatMap(([heading, input]) => (input ? [[heading && t(heading), input]] : [])) };
}

interface PurchasedItem {
  name?: string;
  quantity?: number;
  /** For one piece. */
  price?: number;
}
export const costOf = (items: PurchasedItem[]) => sum(items.map(({ quantity = 0, price = 0 }) => quantity * price));

/** A table of parts that the garage buys from a vendor or returns. The amounts add up to `cost`. */
export function purchaseTable(call: Call, items: PurchasedItem[], cost = costOf(items)): Section {
  const { t } = languageOf(call);
  const amounts = apportion(
    cost,
    items.map((item) => costOf([item])),
  );
  return {
    columns: columns([t('Part')], [t('Qty'), t('Rate'), t('Amount')]),
    rows: items.map(({ name = '', quantity = 0, price = 0 }, index) => [
      name,
      formatExact(quantity),
      printedRate(price),
      formatAmount(amounts[index]),
    ]),
  };
}

/** The name of a payment method in the garage's language. Names that the garage entered itself stay unchanged. */
export const paymentMethodName = (call: Call, mode = '') => (/^[A-Z]+(_[A-Z]+)*$/.test(mode) ? languageOf(call).t(mode) : mode);

// codes that would be unclear if they were printed as words
const NAMES: Record<string, string | undefined> = { CREDIT_POINT: 'Vendor credit' };

/** Turns codes into words: "DEBIT_CARD" becomes "Debit card". "UPI" and texts that aren't codes stay unchanged. */
export const codesToWords = (codes = '') =>
  codes
    .split(',')
    .map((code) => NAMES[code] ?? (/^[A-Z][A-Z_ ]{3,}$/.test(code) ? code[0] + code.slice(1).toLowerCase().replaceAll('_', ' ') : code))
    .join(', ');

/** Turns codes into words of the garage's language, as the screens show them. */
export function codesIn({ t, isEnglish }: Language, codes = ''): string {
  if (isEnglish) return codesToWords(codes);
  const nameOf = (code: string) => (t(code) === code ? t(codesToWords(code)) : t(code));
  // a user typed names with lower-case letters, so they aren't translated
  return codes
    .split(',')
    .map((code) => (/[a-z]/.test(code) ? code : nameOf(code)))
    .join(', ');
}

/** The name of an order's status, as the app shows it. */
export const statusName = (status = '') => statusLabel(status as OrderStatus) ?? codesToWords(status);
