import type { WritableSignal } from '@angular/core';
import { readable } from '#core/typed/both-changed';
import { joinedRows, rowsBy } from '#core/typed/joined-rows';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { toNumber } from '#rules/money/rounding';
import { itemId, orderFromCart } from '#rules/orders/cart';
import type { Row } from './cart';
import type { OrderForm } from './order-form';

/** A stored order that two people change: as one of them has it, as it was before, and as it is stored now. */
type Three<T> = [mine: T, before: T, stored: T];
const each = <T, R>(three: Three<T>, get: (one: T) => R) => three.map(get) as Three<R>;

/** A part of the order that somebody else has changed. */
interface Difference {
  /** What was changed here, too, as the user reads it. */
  contested: string[];
  /** Takes over what is stored. Only what is contested may stay as it is here. */
  take: (keepsMine: boolean) => void;
}

interface Field<T> {
  name: string;
  of: (form: OrderForm) => WritableSignal<T>;
  /** What tells two values apart. */
  by?: (value: T) => unknown;
}
const field = <T>(name: string, of: Field<T>['of'], by?: Field<T>['by']) => ({ name, of, by }) as Field<unknown>;

const IN_ORDER = [
  field(text('Customer requests/complaints'), (form) => form.requests),
  field(text('Garage recommendations'), (form) => form.recommendation),
  field(text('Odometer'), (form) => form.odometer),
  field(text('More details'), (form) => form.fields),
  field(text('Estimated delivery time'), (form) => form.deliveryTime),
  field(text('Tags'), (form) => form.tags),
];
const IN_INVOICE = [
  field(text('Invoice date'), (form) => form.invoiceDate),
  field(
    text('Warranty'),
    (form) => form.warranty,
    (warranty) => warranty?.warranty_id,
  ),
  field(text('Adjustment'), (form) => form.adjustment, toNumber),
  field(text('Salvage'), (form) => form.cart.split.salvage, toNumber),
  field(text('Deductibles (as per policy)'), (form) => form.cart.split.deductibles, toNumber),
];

const contentOf = (value: unknown) => JSON.stringify((Array.isArray(value) ? value.filter(Boolean) : value) || null);

function inField(forms: Three<OrderForm>, { name, of, by = (value) => value }: Field<unknown>): Difference[] {
  const [field, , stored] = each(forms, of);
  const latest = stored();
  const [own, former, now] = each(forms, (form) => contentOf(by(of(form)())));
  if (now === former || now === own) return [];
  if (own === former) return [{ contested: [], take: () => field.set(latest) }];
  const written = typeof latest === 'object' ? '' : readable(latest as string | number | undefined, 'hh:mm A');
  return [{ contested: [written ? `${t(name)} (${written})` : t(name)], take: (keepsMine) => keepsMine || field.set(latest) }];
}

interface List<T> {
  rowsOf: (form: OrderForm) => readonly T[];
  idOf: (row: T) => unknown;
  /** What anybody can change in the rows, in their order. */
  factsOf: (form: OrderForm) => readonly unknown[];
  nameOf: (row: T) => string;
  set: (rows: T[]) => void;
}
function inList<T>(forms: Three<OrderForm>, { rowsOf, idOf, factsOf, nameOf, set }: List<T>): Difference {
  const lists = each(forms, (form) => {
    const facts = factsOf(form);
    return rowsBy(rowsOf(form), idOf, (_, index) => facts[index]);
  });
  return { contested: joinedRows(lists).contested.map(nameOf), take: (keepsMine) => set(joinedRows(lists, keepsMine).rows) };
}

const inPictures = (forms: Three<OrderForm>, member: 'before' | 'after') =>
  inList(forms, {
    rowsOf: (form) => form[member].sources(),
    idOf: String,
    factsOf: (form) => form[member].sources(),
    nameOf: String,
    set: (sources) => String(sources) === String(forms[0][member].sources()) || forms[0][member].load(sources),
  });

const linesOf = ({ cart }: OrderForm) => orderFromCart(cart.services.given(), cart.parts.given(), cart.terms());

/** What holds for the whole cart. On other terms the same row costs something else. */
function termsOf(form: OrderForm): string {
  const { whole_discount, discount_code_id, split_bill_enabled, customer_amc_package_id } = form.request();
  const { services, parts, terms } = form.cart;
  const discounts = [services, parts].map(({ discount }) => toNumber(discount()));
  return JSON.stringify([whole_discount, discount_code_id, split_bill_enabled, customer_amc_package_id, terms(), discounts]);
}

const rowName = (row: Row) => ('part' in row ? row.part.part_display_name : row.service.service_display_name);

/** Two carts on the same terms are joined row by row; else one of them stays as a whole. */
function inCart(forms: Three<OrderForm>): Difference[] {
  const [{ cart, packages }, , stored] = forms;
  const [own, former, now] = each(forms, (form) => JSON.stringify([linesOf(form), termsOf(form), form.packages()]));
  if (now === former || now === own) return [];
  const takeAll = () => {
    cart.restore({ ...stored.cart.draft(), split: { ...cart.split.draft(), isOn: stored.cart.split.isOn() } });
    packages.set(stored.packages());
  };
  if (own === former) return [{ contested: [], take: takeAll }];
  const [terms, , latestTerms] = each(forms, termsOf);
  if (terms !== latestTerms) {
    const given = each(forms, ({ cart: { code, whole } }) => JSON.stringify([code.mark()?.discount_code_id, whole()]));
    const names = [t('Services'), t('Parts')];
    if (given[0] !== given[2]) names.push(t('Discount'));
    return [{ contested: names, take: (keepsMine) => keepsMine || takeAll() }];
  }
  return [
    inList(forms, {
      rowsOf: (form) => form.cart.services.given(),
      idOf: itemId,
      factsOf: (form) => linesOf(form).services_break_up,
      nameOf: rowName,
      set: (rows) => cart.services.setRows(rows),
    }),
    inList(forms, {
      rowsOf: (form) => form.cart.parts.given(),
      idOf: itemId,
      factsOf: (form) => linesOf(form).parts_break_up,
      nameOf: rowName,
      set: (rows) => cart.parts.setRows(rows),
    }),
    inList(forms, {
      rowsOf: (form) => form.packages(),
      idOf: ({ package_id }) => package_id,
      factsOf: (form) => form.packages(),
      nameOf: ({ package_name }) => package_name,
      set: (rows) => packages.set(rows),
    }),
  ];
}

/** What somebody else has changed of an order since it was opened here. */
export const differences = (forms: Three<OrderForm>): Difference[] => [
  ...inCart(forms),
  inPictures(forms, 'before'),
  inPictures(forms, 'after'),
  ...IN_ORDER.flatMap((field) => inField(forms, field)),
  ...(forms.every(({ order }) => order?.invoice) ? IN_INVOICE.flatMap((field) => inField(forms, field)) : []),
];
