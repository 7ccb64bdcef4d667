import type { Page } from '@playwright/test';
import type { TaxCategory } from '#backend/lists';
import type { Garage } from '#core/session/records';
import type { Person } from '../local-backend/sample/people';
import { expect, failNext, lastCode, loseAnswer, people, requestCode, send, signIn, test, waitForDraft } from './support/test';

const newcomer = (mobile_number: string, country_phone_code: string): Person => ({
  display_name: 'Newcomer',
  mobile_number,
  country_phone_code,
  garages: [],
});
const noor = newcomer('509998877', '966');
const meera = newcomer('9900112233', '91');

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/** Counts the requests that create a garage. */
function countCreations(page: Page): { count: number } {
  const creations = { count: 0 };
  page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().endsWith('/customer/garage/')) creations.count++;
  });
  return creations;
}

test('a Saudi garage is registered only once, even after failures, and opens after the next sign-in', async ({ page, pageErrors }) => {
  test.slow();
  const creations = countCreations(page);
  await page.goto('/');
  await press(page, 'Get started');
  await page.getByLabel('Mobile number').fill('0509998877');
  await press(page, 'Next');
  await expect(page.getByText('Please select country')).toBeVisible();
  await expect(page.getByLabel('Mobile number')).toHaveValue(noor.mobile_number);
  await requestCode(page, noor);
  const code = await lastCode(page.request, noor);
  await page.getByLabel('Enter verification code').fill(code === '1234' ? '4321' : '1234');
  await press(page, 'Submit');
  await expect(page.getByText('Invalid OTP, please enter a valid OTP')).toBeVisible();
  await page.getByLabel('Enter verification code').fill(code);
  await press(page, 'Submit');

  const next = page.getByRole('button', { name: 'Next' });
  await page.getByRole('radio', { name: 'Car' }).click();
  await page.getByLabel('Garage name').fill('Al Waha Workshop');
  await expect(next).toBeDisabled();
  await page.getByLabel('Owner name').fill('Noor Al Harbi');
  await next.click();
  await expect(page.getByText('Fields marked * are mandatory. Please fill all mandatory fields.')).toBeVisible();
  const address = ['Street *', 'Building number', 'Additional number', 'City', 'Postal code', 'Province/State', 'District/Neighborhood'];
  for (const label of address) await page.getByLabel(label).fill('12');
  await next.click();

  await page.getByLabel('Email').fill('noor@alwaha');
  await expect(next).toBeDisabled();
  await page.getByLabel('Email').blur();
  await expect(page.getByText('Please enter a valid email')).toBeVisible();
  await page.getByLabel('Email').fill('noor@alwaha.sa');
  await page.reload();
  await expect(page.getByLabel('Email')).toHaveValue('noor@alwaha.sa');
  await next.click();
  await expect(page.getByRole('switch', { name: 'Tax applicable' })).toBeChecked();

  await failNext(page, { method: 'POST', path: 'user_token/sign_up', status: 500 });
  await page.getByRole('button', { name: 'Set up tax' }).dblclick();
  await expect(page.getByText('Your garage is registered,')).toBeVisible();
  await page.reload();
  await press(page, 'Set up tax');

  await press(page, 'Save & continue');
  await expect(page.getByText('Please enter tax registration number')).toBeVisible();
  expect(creations.count).toBe(1);
  await page.getByLabel('Tax registration number').fill('300x');
  await waitForDraft(page, '300X');
  await page.reload();
  await expect(page.getByLabel('Tax registration number')).toHaveValue('300X');
  await press(page, 'Delete component');
  await Promise.all([expect(page.getByText('Component deleted successfully')).toBeVisible(), press(page, 'Yes')]);
  await press(page, 'Save & continue');
  await expect(page.getByText('Please add tax component')).toBeVisible();
  await press(page, 'Add component');
  await page.getByPlaceholder('Name*').fill('VAT');
  await page.getByPlaceholder('Tax % value*').fill('1500');
  await press(page, 'Add');
  await expect(page.getByText('Tax should be a number from 0 to 100')).toBeVisible();
  await expect(page.getByPlaceholder('Name*')).toHaveValue('VAT');
  await page.getByPlaceholder('Tax % value*').fill('15');
  await press(page, 'Add');
  await expect(page.getByText('Tax component created successfully')).toBeVisible();
  await press(page, 'Edit component');
  await page.getByPlaceholder('Name*').fill('Value added tax');
  await press(page, 'Add');
  await expect(page.getByText('Tax component updated successfully')).toBeVisible();
  await loseAnswer(page, '**/component');
  await press(page, 'Add component');
  await page.getByPlaceholder('Name*').fill('Levy');
  await page.getByPlaceholder('Tax % value*').fill('2');
  await press(page, 'Add');
  await expect(page.getByText('2 %')).toBeVisible();
  pageErrors.splice(0);
  await press(page, 'Save & continue');

  await answerQuestions(page);
  await expect(page.getByText('Al Waha Workshop')).toBeVisible();
  for (const tab of ['Home', 'Inventory', 'Accounts', 'More']) await expect(page.getByRole('tab', { name: tab })).toBeVisible();

  await page.getByRole('tab', { name: 'More' }).click();
  await page.locator('ion-item', { hasText: 'Log out' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Log out' }).click();
  await expect(page.getByLabel('Mobile number')).toBeVisible();
  await signIn(page, noor);
  await expect(page.getByText('Al Waha Workshop')).toBeVisible();
});

/** Answers the three questions about the garage, and expects that the answers are sent. */
async function answerQuestions(page: Page): Promise<void> {
  await page.getByRole('radio', { name: 'Mobile mechanic' }).click();
  await press(page, 'Next');
  await page.getByRole('radio', { name: 'Less than 50' }).click();
  await page.getByRole('radio', { name: 'Above 300' }).click();
  await press(page, 'Next');
  await page.getByRole('checkbox', { name: 'Digital vehicle inspection' }).click();
  await page.getByRole('checkbox', { name: 'Customer text' }).click();
  await page.getByRole('checkbox', { name: 'Ease of business' }).click();
  await page.getByRole('checkbox', { name: 'Customer text' }).click();
  const sent = page.waitForRequest('**/extra_information');
  await press(page, 'Finish');
  expect((await sent).postDataJSON()).toMatchObject({
    question_one: 'Mobile mechanic',
    question_two: 'Above 300 Vehicles/Month',
    question_three: 'Digital vehicle inspection,Ease of business management',
  });
}

test('a garage without tax continues with the questions, even if the response to its registration is lost', async ({
  page,
  pageErrors,
}) => {
  await failNext(page, { method: 'GET', path: 'time_zone', status: 500 });
  await signIn(page, meera);
  await page.getByRole('radio', { name: 'Bike' }).click();
  await page.getByLabel('Garage name').fill('Lakeview Bikes');
  await page.getByLabel('Owner name').fill('Meera Iyer');
  await press(page, 'Next');
  await page.getByLabel('Email').fill('Meera+bikes@lakeview.garage');
  await page.goBack();
  await expect(page.getByLabel('Garage name')).toHaveValue('Lakeview Bikes');
  await press(page, 'Next');
  await expect(page.getByText('Asia/Kolkata')).toBeVisible();
  await page.getByRole('button', { name: 'Select timezone' }).click();
  await expect(page.getByRole('radio', { name: 'Asia/Kolkata' })).toBeChecked();
  await page.getByRole('searchbox').fill('COLOMBO');
  await page.getByRole('radio', { name: 'Asia/Colombo' }).click();
  await expect(page.getByRole('button', { name: 'Select timezone Asia/Colombo' })).toBeVisible();
  await press(page, 'Next');
  await expect(page.getByText('invoices are created without tax')).toBeVisible();

  let created = 0;
  await loseAnswer<Garage>(page, '**/api/customer/garage/', ({ garage_id }) => (created = garage_id));
  await press(page, 'Finish');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  const answer = page.waitForResponse('**/api/customer/garage/');
  await press(page, 'Finish');
  expect(await (await answer).json()).toMatchObject({ garage_id: created, garage_name: 'Lakeview Bikes', currency_code: 'INR' });

  // after reopening the app, the user continues with the questions
  await page.getByRole('radio', { name: 'Mobile mechanic' }).click();
  await expect(page.getByRole('button', { name: 'Next' })).toBeEnabled();
  await page.goto('/');
  await expect(page.getByRole('radio', { name: 'Mobile mechanic' })).toBeChecked();
  await answerQuestions(page);
  await expect(page.getByText('Lakeview Bikes')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Inspections' })).toBeVisible();

  // an empty list links to adding its first part
  await page.getByRole('tab', { name: 'Inventory' }).click();
  await press(page, 'Add part to inventory');
  await expect(page.getByRole('radio', { name: 'Brake pads' })).toBeVisible();
});

test('in a country without a standard tax rate, a new garage has to enter its own', async ({ page, browser, pageErrors }) => {
  const rui = newcomer('912345678', '351');
  await signIn(page, rui);
  await page.getByRole('radio', { name: 'Car' }).click();
  await page.getByLabel('Garage name').fill('Oficina do Porto');
  await page.getByLabel('Owner name').fill('Rui Costa');
  await press(page, 'Next');
  await page.getByLabel('Email').fill('rui@oficina.pt');
  await press(page, 'Next');
  await page.getByRole('switch', { name: 'Tax applicable' }).click();
  await press(page, 'Set up tax');

  await page.getByLabel('Tax registration number').fill('PT501');
  const rate = page.getByLabel('Tax %');
  await press(page, 'Save & continue');
  await expect(page.getByText('Please add tax component')).toBeVisible();
  await expect(rate).toBeFocused();
  await rate.fill('22,5');
  await page.reload();
  await expect(rate).toHaveValue('22.5');
  // the step isn't skipped after reopening the app or on another device
  await page.goto('/');
  await expect(rate).toHaveValue('22.5');
  await expect(page.getByLabel('Tax registration number')).toHaveValue('PT501');
  const other = await (await browser.newContext()).newPage();
  await signIn(other, rui);
  await expect(other.getByLabel('Tax registration number')).toHaveValue('');
  await other.context().close();
  await loseAnswer(page, '**/component');
  await press(page, 'Save & continue');
  await expect(page.getByText('22.5 %')).toBeVisible();
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Save & continue' }).dblclick();
  await expect(page.getByRole('radio', { name: 'Mobile mechanic' })).toBeVisible();
  const taxes = await send<TaxCategory[]>(page, 'GET', 'oms/tax_category');
  expect(taxes).toMatchObject([{ tax_name: 'IVA', total_value: 22.5, tax_component_list: [{ tax_component_name: 'IVA' }] }]);
});

test("pages that need a garage don't open before one is registered", async ({ page }) => {
  await signIn(page, meera);
  await expect(page.getByLabel('Garage name')).toBeVisible();
  await page.goto('/tax-set-up');
  await expect(page.getByLabel('Garage name')).toBeVisible();
});

test('the owner of several garages chooses one, and can change it later', async ({ page }) => {
  await failNext(page, { method: 'GET', path: 'customer/garage/:g', status: 500 });
  await signIn(page, people.rajesh);
  await press(page, 'Try again');
  await expect(page.getByText('Shree Ganesh Motors')).toHaveCount(3);
  await page.goto('/');
  await page.getByText('Shree Ganesh Motors Whitefield').click();
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible();
  await page.getByRole('tab', { name: 'More' }).click();
  await expect(page.getByText('Whitefield, Bengaluru')).toBeVisible();
  await press(page, 'Change garage');
  await page.getByText('Indiranagar').click();
  await page.getByRole('tab', { name: 'More' }).click();
  await expect(page.getByText('Indiranagar, Bengaluru')).toBeVisible();
});
