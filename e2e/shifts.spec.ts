/*
 * Runs a cash drawer through a shift: it is opened, counted by denomination and currency, closed
 * and corrected later. The pages are operated through `cell`, while `history` and `countOf` read
 * what the backend stored. Lost and failed requests are put between the steps, so the retries have
 * to end with one closed shift and the latest count. The second test lets two windows edit the
 * same count and checks how their rows are merged.
 */
import type { Page } from '@playwright/test';
import type { ShiftDenomination, ShiftHistoryEntry } from '#backend/bays';
import type { Page as Rows } from '#backend/paging';
import { dialog, expect, failNext, loseAnswer, openAs, people, press, reload, says, send, test } from './support/test';

/**
 * `row` counts from 0 among the visible fields with this label, so fields on hidden pages don't
 * shift the index.
 */
const cell = (page: Page, label: string, row = 0) => page.getByLabel(label, { exact: true }).filter({ visible: true }).nth(row);
const history = (page: Page) => send<Rows<ShiftHistoryEntry>>(page, 'GET', 'oms/shift/module/history?garageId=1&pageNumber=0');
const countOf = (page: Page, { shift_id }: ShiftHistoryEntry) =>
  send<ShiftDenomination>(page, 'GET', `oms/shift/denomination?ShiftId=${shift_id}`);

/** Presses the button and confirms. */
async function confirm(page: Page, button: string) {
  await press(page, button);
  await press(page, 'Yes');
}

test('a cash drawer is counted in two currencies and closed despite failures, and the owner corrects the count', async ({
  page,
  pageErrors,
}) => {
  test.slow();
  const expectLostResponse = async () => {
    await says(page, 'Check your internet connection');
    // Waits until the message is gone, so that a later check can't be met by this old one.
    await expect(page.getByText('Check your internet connection')).toBeHidden();
    pageErrors.splice(0);
  };
  await openAs(page, people.anita, '/preferences');
  // At 0.5 USD for one rupee, 100 USD count as 100 / 0.5 = 200 INR.
  await send(page, 'POST', 'oms/currency/exchange/1', { currency_code: 'USD', currency_symbol: '$', exchange_value: 0.5 });
  await page.getByText('Shifts', { exact: true }).click();
  await press(page, 'Add');
  await cell(page, 'Shift name *').fill('All day');
  // The shift covers the whole day and, below, all seven days, so it applies whenever the test
  // runs.
  await cell(page, 'Start time').fill('00:00');
  await cell(page, 'End time').fill('23:59');
  await press(page, 'Save');
  await says(page, 'Please select working days to continue');
  for (const day of ['SUN', 'MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT']) await press(page, day);
  await dialog(page).getByRole('button', { name: 'Save' }).dblclick();
  await says(page, 'Shift created successfully');
  await expect(page.getByRole('heading', { name: 'All day' })).toHaveCount(1);

  await openAs(page, people.lakshmi, '/tabs/menu-screen');
  await press(page, 'Start shift');
  await cell(page, 'Initial cash (₹)').fill('-1');
  await press(page, 'Start shift');
  await says(page, 'Initial cash declaration cannot be negative');
  await cell(page, 'Initial cash (₹)').fill('500');
  await loseAnswer(page, '**/api/oms/shift/module');
  await confirm(page, 'Start shift');
  // The start has to be reported as successful although the answer to its request was lost.
  await says(page, 'Shift started successfully');
  await expectLostResponse();

  await page.getByRole('tab', { name: 'More' }).click();
  await press(page, 'Stop shift');
  await cell(page, 'Denomination').fill('50');
  await press(page, 'Save & close shift');
  await says(page, 'One or more denominations have count 0');
  await cell(page, 'Count').fill('10');
  await press(page, 'Add denomination');
  await expect(cell(page, 'Denomination', 1)).toBeFocused();
  await cell(page, 'Denomination', 1).fill('100');
  await cell(page, 'Count', 1).fill('1');
  await press(page, 'Back');
  await press(page, 'Stop shift');
  await page.getByRole('button', { name: 'Currency' }).nth(1).click();
  await dialog(page).getByText('$ USD').click();
  await press(page, 'Apply');
  await says(page, '(USD 100.00)');
  await page.reload();
  await says(page, '(USD 100.00)');
  // 10 × 50 INR and 100 USD worth 200 INR make 700.
  await expect(page.locator('.vm-sum')).toContainText('700');

  await failNext(page, { method: 'PUT', path: 'oms/shift/module/:id', status: 500 });
  await confirm(page, 'Save & close shift');
  await says(page, 'Something went wrong');
  // The count changes between two attempts to close, and the last value has to win: 12 × 50 + 200
  // = 800.
  await cell(page, 'Count').fill('12');
  await loseAnswer(page, '**/api/oms/shift/module/*');
  await confirm(page, 'Save & close shift');
  await expectLostResponse();
  // The previous attempt may already have closed the shift on the server, so closing it again has
  // to succeed as well.
  await confirm(page, 'Save & close shift');
  await expect(page).toHaveURL(/dashboard/);
  const [closed] = (await history(page)).content;
  expect(closed).toMatchObject({ active_shift: false, initial_cash_amount: 500, shift_master_name: expect.any(String) });
  expect(await countOf(page, closed!)).toMatchObject({ total_amount: 800, denomination: [{ count: 12 }, { currency_code: 'USD' }] });

  await openAs(page, people.anita, '/tabs/menu-screen');
  await press(page, 'Shift history');
  await expect(page.locator('app-shift-history ion-card').nth(1)).toContainText('Lakshmi');
  await page.getByRole('button', { name: 'Edit' }).first().click();
  await cell(page, 'Count').fill('11');
  await press(page, 'Back');
  await press(page, 'Cancel');
  await confirm(page, 'Update shift');
  await says(page, 'Shift data updated successfully');
  await expect(page.getByRole('button', { name: 'Summary' }).first()).toBeVisible();
  // Anita makes the correction, but the count stays with the person whose shift it was. The total
  // becomes 11 × 50 + 200 = 750, and the declared cash follows it.
  const { user_id, total_amount, declarations } = await countOf(page, closed!);
  expect({ user_id, total_amount }).toEqual({ user_id: closed!.user_id, total_amount: 750 });
  expect(declarations).toEqual([expect.objectContaining({ method: 'CASH', amount: 750 })]);
});

test('when two supervisors correct a cash count, the rows of both are kept, with a question where both changed the same row', async ({
  page,
  context,
}) => {
  await openAs(page, people.anita, '/tabs/menu-screen');
  // the menu shows the history only on days with shifts
  await send(page, 'POST', 'oms/master/shift', { garage_id: 1, shift_name: 'Sunday', days: ['SUNDAY'] });
  const shift = await send<ShiftHistoryEntry>(page, 'POST', 'oms/shift/module', { garage_id: 1, user_id: 1, initial_cash_amount: 0 });
  const rows = [50, 20, 10].map((denomination) => ({ currency_code: 'INR', denomination, count: 1 }));
  const counted = { garage_id: 1, shift_id: shift.shift_id, total_amount: 80, declarations: [], denomination: rows };
  await send(page, 'POST', 'oms/shift/denomination', counted);
  await send(page, 'PUT', `oms/shift/module/${shift.shift_id}`, {});
  const counts = async () => (await countOf(page, shift)).denomination.map(({ count }) => count);
  const other = await context.newPage();
  const open = async () => {
    // Both windows load the same saved counts before either changes them; waiting for the third
    // row makes sure that the rows have arrived.
    for (const window of [page, other]) {
      await window.goto('/tabs/menu-screen');
      await press(window, 'Shift history');
      await window.locator('app-shift-history').getByRole('button', { name: 'Edit' }).first().click();
      await expect(cell(window, 'Count', 2)).toBeVisible();
    }
  };
  const confirmUpdate = async (window: Page) => {
    await press(window, 'Yes');
    await says(window, 'Shift data updated successfully');
  };

  // `first` saves 2 and 5 in the first two rows, while `second` enters 3 and 7 in the first and
  // third. Both changed the first row, so the question is about that one: 'Keep mine' leaves 3,
  // 'Use theirs' 2. The second round swaps the windows.
  for (const [first, second, answer, stays] of [
    [page, other, 'Keep mine', 3],
    [other, page, 'Use theirs', 2],
  ] as const) {
    await open();
    await cell(first, 'Count', 0).fill('2');
    await cell(first, 'Count', 1).fill('5');
    await cell(second, 'Count', 0).fill('3');
    await cell(second, 'Count', 2).fill('7');
    // the phone unloads the page meanwhile
    await reload(second, '"7"');
    // `second` was reloaded with its input before this save, so it must still know the counts it
    // started from to tell its own changes from those of the other window.
    await press(first, 'Update shift');
    await confirmUpdate(first);
    await press(second, 'Update shift');
    await says(second, 'Saved now: 2 (50 INR)');
    await press(second, answer);
    await confirmUpdate(second);
    expect(await counts()).toEqual([stays, 5, 7]);
    // The other rows give 5 × 20 + 7 × 10 = 170, so the total is 320 in the first round and 270 in
    // the second.
    expect((await countOf(page, shift)).total_amount).toBe(stays * 50 + 170);
    // Puts all counts back to 1, which the next round starts from.
    await send(page, 'PUT', `oms/shift/denomination/${(await countOf(page, shift)).shift_denomination_id}`, counted);
  }
});
