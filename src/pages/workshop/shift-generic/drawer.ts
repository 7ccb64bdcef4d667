import type { Conflict } from '#core/typed/both-changed';
import type { Forms } from '#core/typed/edited-lists';
import type { Merged } from '#core/typed/edited-record';
import { mergedList, type Rows, rowsBy } from '#core/typed/joined-rows';
import { text } from '#core/words/text';
import type { CashDenomination, ShiftDeclaration, ShiftDenomination, ShiftDenominationRequest } from '#backend/bays';
import type { PaymentMethod } from '#backend/payments';
import type { Currencies } from '#rules/money/currencies';
import { toNumber } from '#rules/money/rounding';

/** Notes or coins of one value; the numbers as typed. */
export type CashRow = Record<keyof CashDenomination, string>;
/** What came in by a way other than cash. */
export type TakingRow = Omit<ShiftDeclaration, 'amount'> & { amount: string };
/** What somebody counts at the end of a shift. */
export interface Drawer {
  cash: readonly CashRow[];
  takings: readonly TakingRow[];
}
const CASH = 'CASH';

export const newCash = (currency_code: string): CashRow => ({ currency_code, denomination: '', count: '' });

/** In the row's own currency. */
export const countedIn = ({ denomination, count }: CashRow) => toNumber(denomination) * toNumber(count);

/** In the garage's currency. Nothing without a rate: such a row can't be stored. */
export function valueOf(row: CashRow, currencies: Currencies): number | undefined {
  const rate = currencies.get(row.currency_code)?.exchange_value;
  return rate && countedIn(row) / rate;
}

export const cashTotal = ({ cash }: Drawer, currencies: Currencies) => cash.reduce((sum, row) => sum + (valueOf(row, currencies) ?? 0), 0);

const isNumber = (typed: string) => typed.trim() !== '' && Number.isFinite(Number(typed));

export const NO_RATE = text('This currency has no exchange rate');

/** The first thing that keeps the count from being stored. */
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

/** Whose shift it was, and in which garage. */
type Shift = Pick<ShiftDenominationRequest, 'garage_id' | 'user_id' | 'shift_id'>;

/** What is stored of a drawer: its cash is one of the payment methods, too. */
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

/** The line for cash is left out: it follows from the rows. */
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
export const isSameCount = (one: Partial<ShiftDenominationRequest>, other: Partial<ShiftDenominationRequest>) =>
  contentOf(one) === contentOf(other);

const cashBy = ({ cash }: Drawer, previous?: Rows<Drawer['cash'][number]>) =>
  rowsBy(
    cash,
    ({ currency_code, denomination }) => `${currency_code} ${toNumber(denomination)}`,
    ({ count }) => toNumber(count),
    previous,
  );
const takingsBy = ({ takings }: Drawer, previous?: Rows<Drawer['takings'][number]>) =>
  rowsBy(
    takings,
    ({ method_id }) => method_id,
    ({ amount }) => toNumber(amount),
    previous,
  );

/** A row that two have counted, with what is stored of it unless it is what stands here. */
const rowConflict = <T>(row: T, own: readonly T[], name: string, counted: string): Conflict => ({
  name,
  now: own.includes(row) ? undefined : counted,
});

/** What was counted here, among what others have stored of the same drawer meanwhile. `wordsOf` says how the screen calls a payment method. */
export function mergedDrawer(forms: Forms<Drawer>, wordsOf: (method: string) => string): Merged<Drawer> {
  const [cash, takings] = [mergedList(forms, cashBy), mergedList(forms, takingsBy)];
  return {
    typed: { cash: cash.rows, takings: takings.rows },
    replaced: { cash: cash.replaced, takings: takings.replaced },
    conflicts: [
      ...cash.conflicts.map((row) => rowConflict(row, cash.rows, `${row.denomination} ${row.currency_code}`, row.count)),
      ...takings.conflicts.map((row) => rowConflict(row, takings.rows, wordsOf(row.method), row.amount)),
    ],
    theirs: { cash: cash.theirs, takings: takings.theirs },
  };
}
