import { addressLines, customerAddress, garageAddress, vendorAddress } from '#rules/addresses/address';
import { currencies } from '#rules/money/currency-signs';
import { apportion, formatAmount, formatExact, printedRate } from '#rules/money/rounding';
import { statusLabel } from '#rules/orders/status';
import type { OrderStatus } from '#backend/words';
import { garageOf, type Call } from './engine/call';
import { plainText } from './engine/markup';
import { languageOf, type Language } from './language';
import { sum } from './money';
import type { Head } from './pdf/letterhead';
import type { Notes, Sums } from './pdf/notes';
import type { Column, Section } from './pdf/table';
import { Customer } from './records/customers';
import { UserCar } from './records/vehicles';
import { Vendor } from './records/vendors';

type Party = Head['parties'][number];
/** A heading with what is known to stand under it. */
const party = (heading: string, ...lines: (string | undefined)[]): Party => [heading, ...lines.filter((line): line is string => !!line)];

interface About {
  /** In UTC. */
  date?: string;
  customer_id?: number;
  user_car_id?: number;
  vendor_id?: number;
  odometer_reading?: number;
  /** The number of the order, where the title says another one. */
  order?: number;
  /** Who pays in the customer's place. */
  payer?: Party;
}

/** With what a document begins: whose it is, for whom, on what vehicle and of which day. */
export function letterhead(call: Call, details: About): Head {
  const { date, customer_id = 0, user_car_id = 0, vendor_id = 0, odometer_reading, order, payer } = details;
  const { t, day, isFromRight } = languageOf(call);
  const garage = garageOf(call);
  const { garage_name = '', mobile_number, email, tax_number, logo_url, country_code } = garage;
  const owner = call.store.get(Customer, customer_id);
  const home = addressLines({ ...customerAddress.of(owner?.address ?? {}), additional_number: owner?.additional_number }, country_code);
  const car = call.store.get(UserCar, user_car_id);
  const seller = call.store.get(Vendor, vendor_id);
  const sellerAddress = addressLines(vendorAddress.of(seller ?? {}), country_code);
  const unit = country_code === 'USA' ? t('miles') : t('Km');
  const taxNumber = (number?: string) => number && `${t('Tax no.')} ${number}`;
  const reached = [mobile_number, email].filter(Boolean).join(' · ');
  return {
    garage: party(garage_name, ...addressLines(garageAddress.of(garage), country_code), reached, taxNumber(tax_number)),
    logo: logo_url ? { caption: '', address: logo_url } : undefined,
    parties: [
      ...(payer ? [payer] : []),
      ...(seller
        ? [party(t('Vendor'), seller.vendor_name, ...sellerAddress, taxNumber(seller.tax_number), seller.phone, seller.email)]
        : []),
      ...(owner ? [party(t('Customer'), owner.display_name, ...home, taxNumber(owner.gst), owner.mobile_number, owner.email)] : []),
      ...(car ? [party(t('Vehicle'), car.display_name, car.reg_number, odometer_reading ? `${odometer_reading} ${unit}` : '')] : []),
      party(t('Date'), date ? day(date) : '', order ? `${t('Order')} ${isFromRight ? '\u200e' : ''}#${order}` : ''),
    ],
    isFromRight,
  };
}

/** Texts come first, then figures. */
export const columns = (texts: string[], figures: string[]): Column[] => [
  ...texts.map((name) => ({ name, isFigure: false })),
  ...figures.map((name) => ({ name, isFigure: true })),
];

/** An amount with the garage's currency: its sign, or its code where a paper may lack the sign. */
export function priced(call: Call, amount: number): string {
  const { currency_code = '' } = garageOf(call);
  const { currency_symbol = '' } = currencies.find((currency) => currency.currency_code === currency_code) ?? {};
  return `${/^[\w$£¥€₹]+$/.test(currency_symbol) ? currency_symbol : currency_code} ${formatAmount(amount)}`.trim();
}

/** `rate`: the percent that a tax is, where it is one. */
export type Sum = [name: string, amount: number | undefined, rate?: number];
/** Names, in English, with their amounts, as they stand below a table. */
export function sums(call: Call, [name, amount = 0]: Sum, before: Sum[] = [], after: Sum[] = []): Sums {
  const { t } = languageOf(call);
  // many garages call a tax "IVA 10%"
  const saysRate = (value: string, rate: number) => Number(/([\d.,]+)\s*%/.exec(value)?.[1]?.replace(',', '.')) === rate;
  const named = (value: string, rate?: number) => (rate && !saysRate(value, rate) ? `${t(value)} ${formatExact(rate)} %` : t(value));
  const rows = (all: Sum[]) => all.map(([value, part, rate]): [string, string] => [named(value, rate), formatAmount(part ?? 0)]);
  return { sums: rows(before), total: [t(name), priced(call, amount)], after: rows(after) };
}

/** Texts under their headings, in English; what nobody wrote is left out. The terms have no heading. */
export function notes(call: Call, written: [heading: string, text: string | undefined][], terms = ''): Notes {
  const { t } = languageOf(call);
  const all: typeof written = [...written, ['', plainText(terms)]];
  return { notes: all.flatMap(([heading, input]) => (input ? [[heading && t(heading), input]] : [])) };
}

interface Bought {
  name?: string;
  quantity?: number;
  /** The price of one piece. */
  price?: number;
}
export const costOf = (items: Bought[]) => sum(items.map(({ quantity = 0, price = 0 }) => quantity * price));

/** Parts between the garage and a vendor. The amounts add up to what all of them cost. */
export function boughtItems(call: Call, items: Bought[], cost = costOf(items)): Section {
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

/** How somebody pays, as the app calls it. A mode that the garage named itself stays as it was typed. */
export const modeIn = (call: Call, mode = '') => (/^[A-Z]+(_[A-Z]+)*$/.test(mode) ? languageOf(call).t(mode) : mode);

// codes whose own words wouldn't tell what they mean
const NAMES: Record<string, string | undefined> = { CREDIT_POINT: 'Vendor credit' };

/** "DEBIT_CARD" as "Debit card". "UPI" stays, and so does what isn't a code. */
export const inWords = (codes = '') =>
  codes
    .split(',')
    .map((code) => NAMES[code] ?? (/^[A-Z][A-Z_ ]{3,}$/.test(code) ? code[0] + code.slice(1).toLowerCase().replaceAll('_', ' ') : code))
    .join(', ');

/** The same in a garage's language, as its screens call them. */
export function codesIn({ t, isEnglish }: Language, codes = ''): string {
  if (isEnglish) return inWords(codes);
  const nameOf = (code: string) => (t(code) === code ? t(inWords(code)) : t(code));
  // what has small letters was typed
  return codes
    .split(',')
    .map((code) => (/[a-z]/.test(code) ? code : nameOf(code)))
    .join(', ');
}

/** An order's status as the app calls it. */
export const statusName = (status = '') => statusLabel(status as OrderStatus) ?? inWords(status);
