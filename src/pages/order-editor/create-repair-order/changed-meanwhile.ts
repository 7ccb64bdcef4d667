import { rowsBy } from '#core/typed/joined-rows';
import type { Invoice } from '#backend/invoices';
import type { OrderRequest } from '#backend/orders';
import { itemId, lineFields, rowsFromLines } from '#rules/orders/cart';
import { mergeAll, mergedLines } from '#rules/orders/merged-order';
import {
  BILL,
  type BothChanged,
  givenIn,
  mergedValue,
  linesIn,
  NOTES,
  type OrderText,
  pricedAs,
  TERM_NAMES,
  TERMS,
  type Versions,
} from '#rules/orders/written';
import type { CartList, Row } from './cart';
import type { OrderForm } from './order-form';

type Bill = Partial<Invoice>;

/** A part of the order that somebody else has changed. */
interface Difference {
  /** What was changed here, too. */
  both: readonly BothChanged[];
  /** Takes over what is stored. Only what both have changed may stay as it is here. */
  take: (keepsMine: boolean) => void;
}

const rowName = (row: Row) => ('part' in row ? row.part.part_display_name : row.service.service_display_name);

function inLines<R extends Row>([own, previous, latest]: CartList<R>[], sent: readonly R[][]): Difference {
  const terms = own!.cart.terms();
  const rows = { keyOf: itemId, factsOf: (row: R) => pricedAs(lineFields(row, terms)), nameOf: rowName };
  const versions: Versions<R[]> = [own!.own(), previous!.given(), latest!.given()];
  const [theirs, mine] = [false, true].map((keepsMine) => mergedLines(versions, rows, sent, keepsMine));
  return {
    both: theirs!.both,
    take: (keepsMine) => {
      own!.discount.set(0);
      own!.setRows((keepsMine ? mine! : theirs!).value);
    },
  };
}

/** What holds for the whole cart is joined by itself, beside its rows. A shared bill takes no discounts: these two go together. */
function inTerms([{ cart }, , stored]: Versions<OrderForm>, versions: Versions<OrderRequest>, sent: readonly OrderRequest[]): Difference[] {
  const { discountOption, discountValue, code, contract, split } = stored.cart.draft();
  const isShared = versions.some((order) => order.split_bill_enabled);
  const percents = (order: OrderRequest) => rowsBy(linesIn(order), ({ service_id, part_id }) => [service_id, part_id], givenIn);
  const before = percents(versions[1]);
  /** The discounts that rows were given since. */
  const inRows = (order: OrderRequest) =>
    [...percents(order)]
      .filter(([key, { row, facts }]) => givenIn(row) && facts !== before.get(key)?.facts)
      .map(([key, { facts }]) => [key, facts]);
  const takeDiscount = () => {
    // the code is reckoned anew, since the rows are as they were without it
    cart.restore({ ...cart.draft(), discountOption, discountValue, code: { ...code, answered: '' } });
    if (split?.isOn) cart.split.turnOn();
    else cart.split.isOn.set(false);
  };
  const places: [names: string[], textOf: (order: OrderRequest) => string, take: () => void][] = [
    [
      [TERM_NAMES.discount, ...(isShared ? [TERM_NAMES.shares] : [])],
      (order) => TERMS.discount(order) + TERMS.shares(order) + (isShared ? inRows(order).join() : ''),
      takeDiscount,
    ],
    [[TERM_NAMES.contract], TERMS.contract, () => cart.contract.restore(contract)],
  ];
  return places.map(([names, textOf, take]) => {
    const isTheirs = (keepsMine: boolean) => mergedValue(versions, textOf, sent, keepsMine).value === versions[2];
    const { isBoth } = mergedValue(versions, textOf, sent);
    return { both: isBoth ? names.map((name) => ({ name })) : [], take: (keepsMine) => isTheirs(keepsMine) && take() };
  });
}

/** What somebody else has changed of an order since it was opened here. `sent`: what may be stored of this form itself. */
export function differences(forms: Versions<OrderForm>, sent: readonly OrderRequest[]): Difference[] {
  const [form] = forms;
  const written = forms.map((orderForm) => orderForm.written()) as [OrderRequest, OrderRequest, OrderRequest];
  const sentRows = sent.map((order) => rowsFromLines(order, form.cart.terms()));
  const notes = [false, true].map((keepsMine) => mergeAll<OrderText>(NOTES, written, sent, keepsMine));
  const bills = forms.map((orderForm) => orderForm.bill.written());
  const hasBills = forms.every(({ order }) => order?.invoice);
  const bill = hasBills ? [false, true].map((keepsMine) => mergeAll(BILL, bills as [Bill, Bill, Bill], [], keepsMine)) : [];
  return [
    inLines(
      forms.map(({ cart }) => cart.services),
      sentRows.map(({ services }) => services),
    ),
    inLines(
      forms.map(({ cart }) => cart.parts),
      sentRows.map(({ parts }) => parts),
    ),
    ...inTerms(forms, written, sent),
    { both: notes[0]!.both, take: (keepsMine) => form.showNotes(notes[Number(keepsMine)]!.changes) },
    { both: bill[0]?.both ?? [], take: (keepsMine) => form.bill.show(bill[Number(keepsMine)]?.changes ?? {}) },
  ];
}
