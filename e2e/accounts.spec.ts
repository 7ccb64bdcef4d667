/*
 * Checks the money side of a garage through the user interface: defining the cash and bank
 * ledgers, moving and correcting balances, and comparing totals with payments and expenses posted
 * straight to the backend. The first test registers its own garage, so its balances start
 * undefined, and each step builds on the balance left by the one before. The second test works on
 * existing data and therefore compares differences. Failed requests and lost responses are
 * injected along the way to check that nothing is stored twice.
 */
import type { Page } from '@playwright/test';
import type { Person } from '../local-backend/sample/people';
import { findOrders } from './support/orders';
import { registerGarage } from './support/session';
import { dialog, expect, failNext, loseAnswer, openAs, people, press, says, seen, segment, send, test } from './support/test';

const rows = (page: Page) => seen(page, '.vm-card, tbody > tr');
const openTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).filter({ visible: true }).click();

test('a new garage defines its ledgers, moves cash to the bank and corrects the cash balance after a count', async ({
  page,
  pageErrors,
}) => {
  const owner: Person = { display_name: 'Meera', mobile_number: '9900112299', garages: [] };
  await registerGarage(page.context(), 'Meera Motors', owner);
  await openAs(page, owner);
  await openTab(page, 'Accounts');
  await says(page, 'No expenses in this period');
  await press(page, 'Account book');

  // Fills the open form and confirms it with a double click, so that an entry stored twice would
  // show in the balances and row counts checked later.
  const type = async (amount: string, comment: string, confirm: string) => {
    await page.getByPlaceholder('Amount').fill(amount);
    await page.getByPlaceholder('Comment').fill(comment);
    await page.getByRole('alertdialog').getByRole('button', { name: confirm }).dblclick();
  };
  // A locator searches again at each use, so these two cards keep showing the current balance.
  const card = (title: string) => seen(page, 'ion-card').filter({ hasText: title });
  const [cash, bank] = [card('Cash in hand'), card('Amount in bank')];
  await cash.getByRole('button', { name: 'Define' }).click();
  await type('', 'Till', 'Add');
  await says(page, 'Amount should not be empty');
  await expect(page.getByPlaceholder('Comment')).toHaveValue('Till');
  await type('500', 'Till', 'Add');
  await expect(cash).toContainText('500');
  await failNext(page, { method: 'POST', path: 'oms/ledger', status: 500 });
  await bank.getByRole('button', { name: 'Define' }).click();
  await type('1000', '', 'Add');
  // After a failed request the form stays open and keeps the amount.
  await expect(page.getByPlaceholder('Amount')).toHaveValue('1000');
  // a garage has only one such ledger: when the first attempt was stored without a response, the next one corrects it
  await loseAnswer(page, '**/api/oms/ledger');
  await type('100', 'Account', 'Add');
  await says(page, 'Check your internet connection');
  // Empties the array in place, because it belongs to the fixture and a new array wouldn't reach
  // it. The errors up to here come from the response that was lost on purpose.
  pageErrors.splice(0);
  // This attempt doesn't overwrite the stored 100. The user first has to look at the saved amount,
  // and only the next attempt changes it to 1,000.
  await type('1000', 'Account', 'Add');
  await press(page, 'Show what was saved');
  await expect(bank).toContainText('100');
  await type('1000', 'Account', 'Add');
  await expect(bank).toContainText('1,000');

  await cash.getByRole('button', { name: 'Contra entry' }).click();
  await expect(page.getByPlaceholder('Comment')).toHaveValue('CASH TO BANK');
  // The two amounts fall outside either end of the accepted range: 0.001 gets the message for
  // amounts that aren't above 0, and the 20-digit number exceeds the upper limit.
  for (const [amount, error] of [
    ['0.001', 'Please enter an amount above 0'],
    ['20000000000000000000', 'At most 99,999,999,999.99'],
  ] as const) {
    await type(amount, 'Paid in', 'Update');
    await says(page, error);
  }
  // the transfer is stored, but its response is lost
  await loseAnswer(page, '**/oms/ledger_transaction/contra');
  await type('200', 'Paid in', 'Update');
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  // While the outcome is unknown, the first Cancel only brings up a warning. The second one
  // dismisses the warning and returns to the form, which still holds 200.
  await press(page, 'Cancel');
  await says(page, 'This may have been saved');
  await press(page, 'Cancel');
  await expect(page.getByPlaceholder('Amount')).toHaveValue('200');
  // Changing the amount to 210 must not create a second transfer, because the one of 200 was
  // stored.
  await type('210', 'Paid in', 'Update');
  await says(page, 'Your first attempt was saved after all');
  await press(page, 'Cancel');
  await expect(page.getByPlaceholder('Amount')).toHaveValue('210');
  await press(page, 'Cancel');
  // Only the first transfer counts: 500 - 200 = 300 in cash and 1,000 + 200 = 1,200 in the bank.
  // With the 210 added, cash would have dropped to 90.
  await expect(cash).toContainText('300');
  await expect(bank).toContainText('1,200');
  await expect(rows(page).filter({ hasText: 'Paid in' })).toHaveCount(1);
  await segment(page, 'Cash').click();
  await expect(rows(page).filter({ hasText: 'Paid in' })).toContainText('Debit');
  // after checking the balance, the user moves the same amount again
  await cash.getByRole('button', { name: 'Contra entry' }).click();
  await type('200', 'Paid in', 'Update');
  // An intended repetition with the same amount and comment is stored: 300 - 200 = 100.
  await expect(cash).toContainText('100');

  await cash.getByRole('button', { name: 'Manual entry' }).click();
  await type('350', '', 'Update');
  await says(page, 'Please enter comment');
  // A manual entry states the counted balance, not a difference: cash goes from 100 to 350, not to
  // 450.
  await type('350', 'Counted', 'Update');
  await expect(cash).toContainText('350');
  await expect(rows(page)).toHaveCount(4);

  await press(page, 'Filter');
  // The lower-case text has to find the comment "Counted", so the filter ignores case.
  await page.getByLabel('By comment').fill('counted');
  await press(page, 'Apply');
  await expect(rows(page)).toHaveCount(1);
  await expect(rows(page)).toContainText('50');
});

test('the monthly totals match the orders and expenses, with days in the time zone of the garage', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/finance');
  const sums = async () => {
    const amounts = seen(page, 'ion-footer .vm-amount');
    await expect(amounts).toHaveCount(4);
    const texts = await amounts.allInnerTexts();
    // Strips the currency sign and thousands separators and converts to whole hundredths, so that
    // "₹1,234.50" becomes 123450. Rounding removes floating-point remainders such as 1.1 * 100 =
    // 110.00000000000001, which would break the exact comparison of differences.
    return texts.map((text) => Math.round(Number(text.replace(/[^\d.-]/g, '')) * 100));
  };
  const before = await sums();

  const orders = await findOrders(page, 'statuses=PAYMENT_DUE');
  const order = orders[0]!;
  // The Swedish locale formats a date as YYYY-MM-DD, which the code below can slice and join with
  // a time.
  const today = new Date().toLocaleDateString('sv', { timeZone: 'Asia/Kolkata' });
  // Converts a local time of the garage to UTC and cuts off the milliseconds and the Z. For
  // example, 02:00 on 1 March becomes 20:30 on the last day of February.
  const utc = (day: string, time: string) => new Date(`${day}T${time}+05:30`).toISOString().slice(0, 19);
  // in UTC, this is still the previous month
  const transaction_date = utc(`${today.slice(0, 8)}01`, '02:00');
  const payment = { order_id: order.order_id, user_id: order.customer_id, amount: 10.1, payment_channel: 'CASH', uuid: 'first-of-month' };
  await send(page, 'POST', 'oms/payment/v2', [{ ...payment, transaction_date, transaction_status: 'SUCCESS' }]);
  // Ten past midnight at the garage is 18:40 of the previous day in UTC, so grouping by UTC days
  // would misplace this expense too.
  const expense = { garage_id: 1, expense_head: 'TOWING', expense_date: utc(today, '00:10') };
  const details = { ro_external_order_id: order.external_order_id, payment_mode: 'CASH' };
  await send(page, 'POST', 'oms/expense', { ...expense, ...details, amount: 118, paid_amount: 100 });
  await send(page, 'POST', 'oms/expense', { ...expense, expense_head: 'TOLL', payment_mode: 'CASH', amount: 5, paid_amount: 5 });

  await failNext(page, { method: 'GET', path: 'oms/expense/summary', status: 500 });
  // Leaving the tab and returning requests the totals again, and this request is the one that
  // fails.
  await openTab(page, 'Home');
  await openTab(page, 'Accounts');
  await press(page, 'Try again');
  // The differences in hundredths are 10.10 of income, 100 + 5 = 105.00 paid for expenses, 118 -
  // 100 = 18.00 still on credit, and 10.10 - 105.00 = -94.90 as the balance. Polling allows for
  // totals that are still loading after the retry.
  await expect.poll(async () => (await sums()).map((sum, index) => sum - before[index]!)).toEqual([1010, 10500, 1800, -9490]);
  await expect(rows(page).filter({ hasText: 'TOWING' })).toContainText(/Credit.*118\.00.*100\.00.*18\.00/s);

  await segment(page, 'Income').click();
  const paid = rows(page).filter({ hasText: String(order.external_order_id) });
  await paid.getByRole('button', { name: 'View payment' }).click();
  await expect(dialog(page)).toContainText('10.10');
  await press(page, 'Close');
  // Clicks near the top left corner of the row instead of its centre, which is the default target.
  await paid.click({ position: { x: 20, y: 10 } });
  await press(page, 'Expenses');
  await says(page, 'Order expense');
  await expect(rows(page).filter({ hasText: 'TOWING' })).toHaveCount(1);
  await press(page, 'Back');
  await press(page, 'Back');

  const choose = async (list: string, name: string) => {
    await seen(page, 'ion-select').filter({ hasText: list }).click();
    await page.getByRole('radio', { name }).click();
  };
  // the totals below a list are those of the listed rows
  await segment(page, 'Expense').click();
  const listed = seen(page, 'app-expense-totals');
  // Rules out that the total was zero before filtering, so that the zero below is an effect of the
  // filter: paid expenses leave nothing on credit.
  await expect(listed).not.toContainText('₹0.00');
  await press(page, 'Filter');
  await choose('Expense status', 'Paid');
  await press(page, 'Apply');
  await expect(listed).toContainText('₹0.00');

  // Five days before the first of this month always lies in the previous month, as no month is
  // shorter than 28 days.
  const expense_date = new Date(Date.parse(`${today.slice(0, 8)}01`) - 5 * 86_400_000).toISOString().slice(0, 19);
  const purchase = { garage_id: 1, expense_head: 'PART PURCHASE', expense_date, amount: 70 };
  await send(page, 'POST', 'oms/expense', purchase);
  // The same purchase again, but fully paid. The filter for credit has to leave it out.
  await send(page, 'POST', 'oms/expense', { ...purchase, paid_amount: 70, payment_mode: 'CASH' });
  await segment(page, 'Part purchase').click();
  await press(page, 'Filter');
  await choose('Period', 'Last month');
  await choose('Expense status', 'On credit');
  await press(page, 'Apply');
  await says(page, 'On credit');
  // Requires at least one row, because the count of zero below would also hold for an empty list.
  await expect(rows(page).first()).toContainText('Credit');
  await expect(rows(page).filter({ hasNotText: 'Credit' })).toHaveCount(0);
});
