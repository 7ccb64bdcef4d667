import type { Conflict } from '#core/typed/describe-conflicts';
import type { FormVersions } from '#core/typed/edited-lists';
import type { Merged } from '#core/typed/edited-record';
import { mergeList, type KeyedRows, keyRows } from '#core/typed/merge-rows';
import { text } from '#core/words/text';
import type { CashDenomination, ShiftDeclaration, ShiftDenomination, ShiftDenominationRequest } from '#backend/bays';
import type { PaymentMethod } from '#backend/payments';
import type { Currencies } from '#rules/money/currencies';
import { toNumber } from '#rules/money/rounding';

/** Notes or coins of one value. The numbers are kept as the user typed them. */
export type CashRow = Record<keyof CashDenomination, string>;
/** Payments received with a payment method other than cash. */
export type TakingRow = Omit<ShiftDeclaration, 'amount'> & { amount: string };
/** What a user counts at the end of a shift. */
export interface Drawer {
  cash: readonly CashRow[];
  takings: readonly TakingRow[];
}
const CASH = 'CASH';

export const newCash = (currency_code: string): CashRow => ({ currency_code, denomination: '', count: '' });

/** The sum in the currency of the row. */
export const sumOf = ({ denomination, count }: CashRow) => toNumber(denomination) * toNumber(count);

/** The value in the garage's currency. Undefined if there is no exchange rate; then the row can't be stored. */
export function valueOf(row: CashRow, currencies: Currencies): number | undefined {
  const rate = currencies.get(row.currency_code)?.exchange_value;
  return rate && sumOf(row) / rate;
}

export const cashTotal = ({ cash }: Drawer, currencies: Currencies) => cash.reduce((sum, row) => sum + (valueOf(row, currencies) ?? 0), 0);

const isNumber = (typed: string) => typed.trim() !== '' && Number.isFinite(Number(typed));

export const NO_RATE = text('This currency has no exchange rate');

/** The first error that prevents the count from being stored. */
export function drawerError({ cash, takings }: Drawer, currencies: Currencies): string | undefined {
  if (!cash.length) return text('Please add denomination to continue');
  for (const row of cash) {
    if (!isNumber(row.count)) return text('One or more denominations have count 0, please enter count greater than 0');
    if (!isNumber(row.denomination)) return text('Please enter the denomination');
    const value = valueOf(row, currencies);
    if (value === undefined) return NO_RATE;
    if (value < 0) return text('One or more denominations have amount less than 0');
  }
  if (!takings.every(({ amount }) => isNumber(amount))) return text('One or more declarations are empty. Please fill them in to proceed.');
  return undefined;
}

type Shift = Pick<ShiftDenominationRequest, 'garage_id' | 'user_id' | 'shift_id'>;

/** The request that stores the count. Its cash is also sent as one of the payment methods. */
export function toDeclaration(
  drawer: Drawer,
  { garage_id, user_id, shift_id }: Shift,
  currencies: Currencies,
  methods: readonly PaymentMethod[],
): ShiftDenominationRequest {
  const total_amount = cashTotal(drawer, currencies);
  const cash = methods.find(({ method_name }) => method_name === CASH);
  return {
    garage_id,
    user_id,
    total_amount,
    declarations: [
      ...drawer.takings.map(({ method, method_id, amount }) => ({ method, method_id, amount: Number(amount) })),
      ...(cash ? [{ method: cash.method_name, method_id: cash.method_id!, amount: total_amount }] : []),
    ],
    denomination: drawer.cash.map(({ currency_code, denomination, count }) => ({
      currency_code,
      denomination: Number(denomination),
      count: Number(count),
    })),
    shift_id,
  };
}

/** Leaves out the payment method for cash, because its amount is calculated from the rows. */
export const toDrawer = ({ declarations = [], denomination = [] }: Partial<ShiftDenomination>): Drawer => ({
  cash: denomination.map(({ currency_code, denomination, count }) => ({
    currency_code,
    denomination: String(denomination),
    count: String(count),
  })),
  takings: declarations
    .filter(({ method }) => method !== CASH)
    .map(({ method, method_id, amount }) => ({ method, method_id, amount: String(amount) })),
});

const contentOf = ({ declarations = [], denomination = [] }: Partial<ShiftDenominationRequest>) =>
  JSON.stringify([
    declarations.map(({ method_id, amount }) => [method_id, amount]),
    denomination.map(({ currency_code, denomination, count }) => [currency_code, denomination, count]),
  ]);
export const isSameCount = (count: Partial<ShiftDenominationRequest>, other: Partial<ShiftDenominationRequest>) =>
  contentOf(count) === contentOf(other);

const keyCash = ({ cash }: Drawer, previous?: KeyedRows<Drawer['cash'][number]>) =>
  keyRows(
    cash,
    ({ currency_code, denomination }) => `${currency_code} ${toNumber(denomination)}`,
    ({ count }) => toNumber(count),
    previous,
  );
const keyTakings = ({ takings }: Drawer, previous?: KeyedRows<Drawer['takings'][number]>) =>
  keyRows(
    takings,
    ({ method_id }) => method_id,
    ({ amount }) => toNumber(amount),
    previous,
  );

/** A conflict in a row that two users have counted. `now` is the stored value, unless the form already shows it. */
const rowConflict = <T>(row: T, formRows: readonly T[], name: string, storedCount: string): Conflict => ({
  name,
  now: formRows.includes(row) ? undefined : storedCount,
});

/**
 * Merges the user's count with what colleagues have stored for the same drawer. `nameOf` returns the name of a payment method on the
 * screen.
 */
export function mergeDrawers(forms: FormVersions<Drawer>, nameOf: (method: string) => string): Merged<Drawer> {
  const [cash, takings] = [mergeList(forms, keyCash), mergeList(forms, keyTakings)];
  return {
    typed: { cash: cash.rows, takings: takings.rows },
    replaced: { cash: cash.replaced, takings: takings.replaced },
    conflicts: [
      ...cash.conflicts.map((row) => rowConflict(row, cash.rows, `${row.denomination} ${row.currency_code}`, row.count)),
      ...takings.conflicts.map((row) => rowConflict(row, takings.rows, nameOf(row.method), row.amount)),
    ],
    theirs: { cash: cash.theirs, takings: takings.theirs },
  };
}
