import { text } from '#core/words/text';
import type { Invoice } from '#backend/invoices';
import type { OrderRequest } from '#backend/orders';
import { toNumber } from '#rules/money/rounding';
import { itemId, lineFields, rowsFromLines } from '#rules/orders/cart';
import { joinAll, joinedLines } from '#rules/orders/joined-order';
import { BILL, type BothChanged, joinedValue, NOTES, type OrderText, TERMS, type Versions, writtenAs } from '#rules/orders/written';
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

/** Rows as they are without what is given on the whole order. One percent for all of a kind is theirs. */
const ownRows = <R extends Row>(list: CartList<R>) => (toNumber(list.discount()) ? list.rows() : list.given());

function inLines<R extends Row>([own, former, latest]: CartList<R>[], sent: readonly R[][]): Difference {
  const terms = own!.cart.terms();
  const rows = {
    keyOf: itemId,
    factsOf: (row: R) => writtenAs(lineFields(row, terms)),
    told: (row: R) => ({ name: rowName(row), isTyped: true }),
  };
  const versions: Versions<R[]> = [ownRows(own!), former!.given(), latest!.given()];
  const [theirs, mine] = [false, true].map((keepsMine) => joinedLines(versions, rows, sent, keepsMine));
  return {
    both: theirs!.both,
    take: (keepsMine) => {
      own!.discount.set(0);
      own!.setRows((keepsMine ? mine! : theirs!).value);
    },
  };
}

/** What holds for the whole cart is joined by itself, beside its rows. */
function inTerms([{ cart }, , stored]: Versions<OrderForm>, versions: Versions<OrderRequest>, sent: readonly OrderRequest[]): Difference[] {
  const { discountOption, discountValue, code, contract, split } = stored.cart.draft();
  const places: [name: string, textOf: (order: OrderRequest) => string, take: () => void][] = [
    [text('Discount'), TERMS.discount, () => cart.restore({ ...cart.draft(), discountOption, discountValue, code })],
    [text('Insurance'), TERMS.shares, () => cart.split.isOn.set(!!split?.isOn)],
    [text('Maintenance contract'), TERMS.contract, () => cart.contract.restore(contract)],
  ];
  return places.map(([name, textOf, take]) => {
    const isTheirs = (keepsMine: boolean) => joinedValue(versions, textOf, sent, keepsMine).value === versions[2];
    const { isBoth } = joinedValue(versions, textOf, sent);
    return { both: isBoth ? [{ name }] : [], take: (keepsMine) => isTheirs(keepsMine) && take() };
  });
}

/** What somebody else has changed of an order since it was opened here. `sent`: what may be stored of this form itself. */
export function differences(forms: Versions<OrderForm>, sent: readonly OrderRequest[]): Difference[] {
  const [form] = forms;
  const written = forms.map((one) => one.written()) as [OrderRequest, OrderRequest, OrderRequest];
  const sentRows = sent.map((order) => rowsFromLines(order, form.cart.terms()));
  const notes = [false, true].map((keepsMine) => joinAll<OrderText>(NOTES, written, sent, keepsMine));
  const bills = forms.map((one) => one.bill.written());
  const hasBills = forms.every(({ order }) => order?.invoice);
  const bill = hasBills ? [false, true].map((keepsMine) => joinAll(BILL, bills as [Bill, Bill, Bill], [], keepsMine)) : [];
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
