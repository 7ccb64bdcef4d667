/*
 * Takes expenses through their whole life in the browser, and checks each result in the amounts on
 * the page as well as in what the API returns. Small helpers ask the backend for the stored
 * expenses, the payments of one expense and the cash balance. In the long journey every step
 * builds on the payments before it, so a changed amount shifts all the numbers that follow.
 * Colleagues are played by requests sent straight to the API while a form is open, which leaves
 * the page with outdated data.
 */
import type { Page } from '@playwright/test';
import type { ExpenseEntry, OutgoingPayment } from '#backend/ledgers';
import type { GarageVendor } from '#backend/vendors';
import { openWith } from './support/session';
import { answer, dialog, expect, failNext, field, loseAnswer, openAs, people, press, reload, says, seen, send, test } from './support/test';
import { sendPartsBack } from './support/vendor-credit';

/** Expects these amounts for the total, the paid and the due amount. */
const expectAmounts = (page: Page, ...expected: string[]) =>
  expect(seen(page, 'app-expense-figures .vm-amount')).toHaveText(expected.map((value) => `₹${value}`));

/**
 * `filter` is a finished piece of the query, such as `part_purchase=false`. It is appended as it
 * is, so the caller has to encode special characters.
 */
const stored = async (page: Page, filter: string) =>
  (await send<{ expenses: ExpenseEntry[] }>(page, 'GET', `oms/expense/v3?garage_id=1&${filter}`)).expenses;
/**
 * Money that was taken back is listed as a payment of its own with a negative amount, so 30 and
 * -30 both appear instead of cancelling out.
 */
const paymentsOf = (page: Page, { expense_id }: ExpenseEntry) =>
  send<OutgoingPayment[]>(page, 'GET', `oms/outgoing_payment?expense_id=${expense_id}&user_id=1`);
/**
 * The `!` makes a garage without a CASH ledger fail right here, and not later in a comparison with
 * `undefined`.
 */
const balance = async (page: Page) =>
  (await send<{ ledger_type: string; available_credits: number }[]>(page, 'GET', 'oms/ledger?garage_id=1')).find(
    ({ ledger_type }) => ledger_type === 'CASH',
  )!.available_credits;

// The cash adds up like this: 50 is paid and 10 returned, which leaves the balance 40 lower, and
// the cancellation puts these 40 back. The colleague's 30 and 5 are each taken back before the
// balance is compared.
test('an expense is created, paid, refunded and cancelled, each only once, even if responses are lost', async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page, people.anita, '/add-new-expense');
  // Read before anything is paid. The later checks are relative to it, so they don't depend on the
  // test data or on earlier tests.
  const cash = await balance(page);
  await press(page, 'Save & add payment');
  await says(page, 'Please enter amount');
  await field(page, 'Total amount').fill('118');
  await press(page, 'Save & add payment');
  await says(page, 'Please select expense label');
  await page.getByRole('button', { name: 'Amount label' }).click();
  await dialog(page).getByRole('radio', { name: 'RENT' }).click();
  await page.getByRole('switch', { name: 'Tax applicable' }).click();
  await page.locator('app-tax-field ion-select').click();
  await page.getByRole('radio', { name: '(18%)' }).click();
  // The total includes the tax: 118 at 18% is 100 plus 18.
  await says(page, '18.00');
  await field(page, 'Comment').fill('Journey');
  // the phone unloads the page while the user is away
  await reload(page, 'Journey');
  await expect(field(page, 'Comment')).toHaveValue('Journey');

  await loseAnswer(page, '**/api/oms/expense');
  await press(page, 'Save & add payment');
  await says(page, 'Check your internet connection');
  // `splice` empties the fixture's own array. This drops the errors that the lost response has
  // caused, so that they don't count against the test.
  pageErrors.splice(0);
  await page.reload();
  // Nothing is typed again, so the form must have kept its input over the reload. With the lost
  // attempt and the two clicks, the expense could have been created three times.
  await page.getByRole('button', { name: 'Save & add payment' }).dblclick();
  await expectAmounts(page, '118.00', '0.00', '118.00');
  // `others` catches duplicates. The comment tells this expense apart from the ones that the
  // garage already has.
  const [expense, ...others] = (await stored(page, 'part_purchase=false')).filter(({ comment }) => comment === 'Journey');
  expect(others).toEqual([]);
  expect(expense).toMatchObject({ expense_head: 'RENT', amount: 118, tax_amount: 18, status: 'CREDIT' });

  const amount = field(page, 'Amount');
  // the field in the closing editor has a similar name
  await expect(field(page, 'Total amount')).toHaveCount(0);
  // 0.01 above the due 118.00 is the smallest amount that must be refused.
  await amount.fill('118.01');
  await press(page, 'Add payment');
  await says(page, 'Amount should not be greater than due amount');
  await amount.fill('50');
  // The typed 50 counts as unsaved, so Back asks first. After Cancel the page and its amount stay,
  // and the next steps need both.
  await press(page, 'Back');
  await answer(page, 'Cancel');
  await expect(page).toHaveURL(/outgoing-payment/);
  // a colleague adds a payment and then takes it back
  const payAsColleague = (amount: number) =>
    send(page, 'POST', 'oms/outgoing_payment/v2', [{ expense_id: expense!.expense_id, user_id: 99, payment_channel: 'CASH', amount }]);
  // The due amount changes behind the open page: 118 - 30 = 88, and then back to 118. The second
  // round shows that the comparison is made at every press, not just at the first.
  for (const [moved, paid, due] of [
    [30, '30.00', '88.00'],
    [-30, '0.00', '118.00'],
  ] as const) {
    // This press must not pay. It only refreshes the figures and keeps the typed 50, so that the
    // user can decide again.
    await payAsColleague(moved);
    await press(page, 'Add payment');
    await says(page, 'The amount due has changed. Please check it.');
    await expectAmounts(page, '118.00', paid, due);
    await expect(amount).toHaveValue('50.00');
  }
  await loseAnswer(page, '**/api/oms/outgoing_payment/v2');
  await press(page, 'Add payment');
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  await page.reload();
  // The payment was stored although its response was lost: 118 - 50 = 68.
  await expectAmounts(page, '118.00', '50.00', '68.00');
  // The 50 is already booked, so both clicks must lead to the message about that payment and not
  // to another one.
  await page.getByRole('button', { name: 'Add payment' }).filter({ visible: true }).dblclick();
  await says(page, 'Amount 50 is Paid via Cash');
  await expect(page).toHaveURL(/tabs\/finance/);
  // Sorted by number, so the order of the backend's list doesn't matter. A repeated payment would
  // show up as a second 50.
  expect((await paymentsOf(page, expense!)).map((payment) => payment.amount).sort((a, b) => a - b)).toEqual([-30, 30, 50]);

  // `expense` was read before the payments. The paid 50 therefore has to come from the backend,
  // not from the record that is passed in.
  await openWith(page, '/add-new-expense', { mode: 'EDIT', expense_data: expense });
  await expectAmounts(page, '118.00', '50.00', '68.00');
  // 49 is just below the 50 already paid, and the total must not fall below the paid amount.
  await field(page, 'Total amount').fill('49');
  await press(page, 'Update expense');
  await says(page, 'Amount paid against this expense is more than entered amount');
  await answer(page, 'OK');
  await press(page, 'Options');
  await press(page, 'Return payment');
  // confirms leaving the form without saving
  await answer(page, 'Yes');
  await field(page, 'Return amount').fill('10');
  // Also waits until the page knows 50 as the paid amount. The colleague's 5 must come after that,
  // or there would be no change to notice.
  await expectAmounts(page, '118.00', '50.00', '68.00');
  await payAsColleague(5);
  await press(page, 'Submit');
  await says(page, 'The amount due has changed. Please check it.');
  await expectAmounts(page, '118.00', '55.00', '63.00');
  // Taking the 5 back is a change again, from 55 to 50, so the next Submit only refreshes the
  // figures. The double click after it is the first to return money.
  await payAsColleague(-5);
  await press(page, 'Submit');
  await expectAmounts(page, '118.00', '50.00', '68.00');
  await page.getByRole('button', { name: 'Submit' }).dblclick();
  await expect(page).toHaveURL(/tabs\/finance/);
  // 50 - 10 = 40. If the double click had returned the 10 twice, the difference would be 30.
  expect(await balance(page)).toBe(cash - 40);

  await openWith(page, '/add-new-expense', { mode: 'EDIT', expense_data: expense });
  await expectAmounts(page, '118.00', '40.00', '78.00');
  await press(page, 'Options');
  await press(page, 'Cancel expense');
  // The first attempt to cancel fails on purpose. The form must stay usable, so that the same
  // steps can be repeated and then succeed.
  await failNext(page, { method: 'DELETE', path: 'oms/expense/:id', status: 500 });
  await answer(page, 'Yes');
  await says(page, 'Something went wrong');
  await press(page, 'Options');
  await press(page, 'Cancel expense');
  await answer(page, 'Yes');
  await expect(page).toHaveURL(/tabs\/finance/);
  expect(await balance(page)).toBe(cash);
});

test('leaving an expense form with unsaved input needs a confirmation', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/finance');
  await press(page, 'Add');
  await field(page, 'Total amount').fill('5');
  await page.goBack();
  await answer(page, 'Cancel');
  await expect(page).toHaveURL(/add-new-expense/);
  await expect(field(page, 'Total amount')).toHaveValue('5');
  await press(page, 'Back');
  await answer(page, 'Yes');
  await expect(page).toHaveURL(/tabs\/finance/);
  // Discarded input must not come back as a draft, unlike input that was interrupted by a reload.
  await press(page, 'Add');
  await expect(field(page, 'Total amount')).toHaveValue('');
});

test("parts are bought on credit and paid with the vendor's credit and in a foreign currency", async ({ page }) => {
  test.slow();
  await openAs(page, people.anita, '/vendor-due-amount');
  const { garage_vendor_id } = await send<GarageVendor>(page, 'POST', 'oms/garage_vendor', { garage_id: 1, vendor_name: 'Acme & Sons' });
  // The rate is the number of francs for one rupee, so 70 INR become 70 × 4 = 280 CHF.
  await send(page, 'POST', 'oms/currency/exchange/1', { garage_id: 1, currency_code: 'CHF', currency_symbol: 'Fr', exchange_value: 4 });
  await page.goto('/add-part-expense');
  await field(page, 'Amount').fill('100');
  await press(page, 'Save & close');
  await says(page, 'Please select vendor');
  await page.getByRole('button', { name: 'Vendor *' }).click();
  await dialog(page).getByRole('radio', { name: 'Acme & Sons' }).click();
  await press(page, 'Save & add payment');
  await expectAmounts(page, '100.00', '0.00', '100.00');
  // The credit arises while the payment page is already open, so the page is reloaded before the
  // checkbox is used.
  await sendPartsBack(page, garage_vendor_id, 30);
  await expect(page).toHaveURL(/outgoing-payment/);
  await page.reload();
  await page.getByRole('checkbox', { name: "Use the vendor's credit" }).check();
  // 100 - 30 of credit leaves 70 to pay.
  await expect(field(page, 'Amount')).toHaveValue('70.00');
  await page.locator('ion-select').filter({ hasText: 'INR' }).click();
  await page.getByRole('radio', { name: 'CHF' }).click();
  await says(page, '280.00 CHF = 70.00 INR');
  await press(page, 'Add payment');
  await says(page, 'Amount 70 is Paid via Cash');

  await page.goto('/my-vendors');
  await page.getByRole('button', { name: 'Acme & Sons', exact: true }).click();
  await seen(page, 'ion-segment-button[value=PAID]').click();
  await page.getByRole('button', { name: 'PART PURCHASE' }).filter({ visible: true }).click();
  await expectAmounts(page, '100.00', '100.00', '0.00');
  await press(page, 'Payment history');
  // The credit of 30 and the cash payment of 70 are two entries in the history.
  await expect(dialog(page).locator('ion-card-content')).toHaveCount(2);
  await says(page, '(280.00 CHF)');
});

test('the owner manages the expense labels', async ({ page }) => {
  await openAs(page, people.anita, '/preferences');
  await page.getByText('Expense labels').click();
  // The locator is looked up again at each use, so it serves the dialog for adding as well as the
  // one for editing.
  const name = page.getByRole('alertdialog').getByRole('textbox');
  await press(page, 'Add');
  // One character over the limit. The dialog must stay open with the text, so that it can be
  // shortened.
  await name.fill('x'.repeat(101));
  await answer(page, 'Add');
  await says(page, 'Maximum of 100 characters are allowed');
  await expect(name).toHaveValue('x'.repeat(101));
  await name.fill('  Towing ');
  await failNext(page, { method: 'POST', path: 'oms/expense/head', status: 500 });
  await answer(page, 'Add');
  await says(page, 'Something went wrong');
  await expect(name).toHaveValue('  Towing ');
  await answer(page, 'Add');
  await press(page, 'Edit Towing');
  await name.fill('Recovery');
  await answer(page, 'Save');
  await expect(page.getByRole('button', { name: 'Edit Recovery' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('button', { name: 'Edit Recovery' })).toBeVisible();
  await expect(page.getByText('PART PURCHASE')).toHaveCount(0);
  await press(page, 'Edit RENT');
  await says(page, "Generic labels can't be edited");
});

test("saving an expense keeps a colleague's changes, even if the backend can't search by expense id", async ({ page }) => {
  await openAs(page);
  const rent = { garage_id: 1, expense_head: 'RENT', amount: 100, expense_date: '2026-01-05T06:00:00' };
  const expense = await send<ExpenseEntry>(page, 'POST', 'oms/expense', rent);
  await openWith(page, '/add-new-expense', { mode: 'EDIT', expense_data: expense });
  await field(page, 'Comment').fill('January');
  // Changes the amount and the date after the form was opened with the old ones. Saving may
  // overwrite the comment, but not these two.
  await send(page, 'PUT', `oms/expense/${expense.expense_id}`, { amount: 111, expense_date: '2026-01-08T06:00:00' });
  await press(page, 'Update expense');
  await says(page, 'Expense updated successfully');
  const [latest] = await stored(page, `expense_id=${expense.expense_id}`);
  expect(latest).toMatchObject({ amount: 111, expense_date: '2026-01-08T06:00:00', comment: 'January' });

  // Gives the page an empty result for the search by id, so it has to find the expense in another
  // way. `stored` must not be caught by this route, because the last check needs the real record.
  await page.route('**/api/oms/expense/v3?*expense_id=*', (route) => route.fulfill({ json: { expenses: [], last: true } }));
  await openWith(page, '/add-new-expense', { mode: 'EDIT', expense_data: latest });
  await field(page, 'Comment').fill('February');
  await send(page, 'PUT', `oms/expense/${expense.expense_id}`, { amount: 122 });
  await press(page, 'Update expense');
  await says(page, 'Expense updated successfully');
  expect(await stored(page, `expense_id=${expense.expense_id}`)).toMatchObject([{ amount: 122, comment: 'February' }]);
});
