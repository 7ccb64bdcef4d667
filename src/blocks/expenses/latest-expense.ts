import { toLocalTimeInStandardFormat } from '#core/words/dates';
import type { Garage } from '#core/session/records';
import type { ExpenseEntry, FinanceService } from '#backend/ledgers';
import { isPartPurchase } from '#rules/expenses/expenses';

/** Loads the latest version of an expense. Older backends can't search by id, so it is searched for among the expenses of its day. */
export async function latestExpense(
  backend: Pick<FinanceService, 'getGarageExpensesV3'>,
  { garage_id, time_zone }: Garage,
  expense: ExpenseEntry,
): Promise<ExpenseEntry | undefined> {
  const isSame = ({ expense_id }: ExpenseEntry) => expense_id === expense.expense_id;
  const found = (await backend.getGarageExpensesV3(garage_id, { expense_id: expense.expense_id })).expenses.find(isSame);
  if (found) return found;
  const day = toLocalTimeInStandardFormat(expense.expense_date, time_zone)!.slice(0, 10);
  const filter = { date_from: day, date_to: day, part_purchase: isPartPurchase(expense) };
  for (let page_number = 0; ; page_number++) {
    const { expenses, last } = await backend.getGarageExpensesV3(garage_id, { ...filter, page_number });
    const latest = expenses.find(isSame);
    if (latest || last || !expenses.length) return latest;
  }
}
