import { keyRows } from '#core/typed/merge-rows';
import type { Invoice } from '#backend/invoices';
import type { OrderRequest } from '#backend/orders';
import { itemId, lineFields, rowsFromLines } from '#rules/orders/cart';
import { mergeAll, mergeLines } from '#rules/orders/merged-order';
import {
  INVOICE_FIELDS,
  type OrderConflict,
  ownDiscountOf,
  mergeValue,
  linesIn,
  DETAIL_FIELDS,
  type EditableOrder,
  pricingOf,
  TERM_NAMES,
  TERMS,
  type Versions,
} from '#rules/orders/order-fields';
import type { CartList, Row } from './cart';
import type { OrderForm } from './order-form';

type Bill = Partial<Invoice>;

/** A part of the order that a colleague may have changed. */
interface Difference {
  /** What the user has changed, too. */
  conflicts: readonly OrderConflict[];
  /** Takes over the stored version. With `keepsMine`, the user's version stays where both have changed the same. */
  apply: (keepsMine: boolean) => void;
}

const rowName = (row: Row) => ('part' in row ? row.part.part_display_name : row.service.service_display_name);

function lineDifference<R extends Row>([own, previous, latest]: CartList<R>[], sent: readonly R[][]): Difference {
  const terms = own!.cart.terms();
  const rows = { keyOf: itemId, contentOf: (row: R) => pricingOf(lineFields(row, terms)), nameOf: rowName };
  const versions: Versions<R[]> = [own!.rowsWithCommonPercent(), previous!.enteredRows(), latest!.enteredRows()];
  const [theirs, mine] = [false, true].map((keepsMine) => mergeLines(versions, rows, sent, keepsMine));
  return {
    conflicts: theirs!.conflicts,
    apply: (keepsMine) => {
      own!.discount.set(0);
      own!.setRows((keepsMine ? mine! : theirs!).value);
    },
  };
}

/** Merges what applies to the whole cart. Discounts and the split of the bill are merged together, since a split bill has no discounts. */
function termDifferences(
  [{ cart }, , stored]: Versions<OrderForm>,
  versions: Versions<OrderRequest>,
  sent: readonly OrderRequest[],
): Difference[] {
  const { discountOption, discountValue, code, contract, split } = stored.cart.draft();
  const isShared = versions.some((order) => order.split_bill_enabled);
  const percents = (order: OrderRequest) => keyRows(linesIn(order), ({ service_id, part_id }) => [service_id, part_id], ownDiscountOf);
  const before = percents(versions[1]);
  /** The discounts of rows that have changed since the order was opened. */
  const rowDiscounts = (order: OrderRequest) =>
    [...percents(order)]
      .filter(([key, { row, content }]) => ownDiscountOf(row) && content !== before.get(key)?.content)
      .map(([key, { content }]) => [key, content]);
  const takeDiscount = () => {
    // the code is calculated again, because the rows are now without its discount
    cart.restore({ ...cart.draft(), discountOption, discountValue, code: { ...code, answered: '' } });
    if (split?.isOn) cart.split.turnOn();
    else cart.split.isOn.set(false);
  };
  const termsToMerge: [names: string[], textOf: (order: OrderRequest) => string, takeStored: () => void][] = [
    [
      [TERM_NAMES.discount, ...(isShared ? [TERM_NAMES.shares] : [])],
      (order) => TERMS.discount(order) + TERMS.shares(order) + (isShared ? rowDiscounts(order).join() : ''),
      takeDiscount,
    ],
    [[TERM_NAMES.contract], TERMS.contract, () => cart.contract.restore(contract)],
  ];
  return termsToMerge.map(([names, textOf, takeStored]) => {
    const isTheirs = (keepsMine: boolean) => mergeValue(versions, textOf, sent, keepsMine).value === versions[2];
    const { hasConflict } = mergeValue(versions, textOf, sent);
    return { conflicts: hasConflict ? names.map((name) => ({ name })) : [], apply: (keepsMine) => isTheirs(keepsMine) && takeStored() };
  });
}

/** What a colleague has changed in an order since it was opened here. `sent` are the versions that this page may have stored itself. */
export function differences(forms: Versions<OrderForm>, sent: readonly OrderRequest[]): Difference[] {
  const [form] = forms;
  const written = forms.map((orderForm) => orderForm.requestWithPendingPictures()) as [OrderRequest, OrderRequest, OrderRequest];
  const sentRows = sent.map((order) => rowsFromLines(order, form.cart.terms()));
  const notes = [false, true].map((keepsMine) => mergeAll<EditableOrder>(DETAIL_FIELDS, written, sent, keepsMine));
  const bills = forms.map((orderForm) => orderForm.bill.toInvoice());
  const hasBills = forms.every(({ order }) => order?.invoice);
  const bill = hasBills ? [false, true].map((keepsMine) => mergeAll(INVOICE_FIELDS, bills as [Bill, Bill, Bill], [], keepsMine)) : [];
  return [
    lineDifference(
      forms.map(({ cart }) => cart.services),
      sentRows.map(({ services }) => services),
    ),
    lineDifference(
      forms.map(({ cart }) => cart.parts),
      sentRows.map(({ parts }) => parts),
    ),
    ...termDifferences(forms, written, sent),
    { conflicts: notes[0]!.conflicts, apply: (keepsMine) => form.showNotes(notes[Number(keepsMine)]!.changes) },
    { conflicts: bill[0]?.conflicts ?? [], apply: (keepsMine) => form.bill.show(bill[Number(keepsMine)]?.changes ?? {}) },
  ];
}
