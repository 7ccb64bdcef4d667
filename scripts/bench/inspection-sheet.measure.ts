import { openWith, storeSession } from '../../e2e/support/session';
import { median, slowDown, type Measure } from './measure';

const SECTIONS = 10;
const CHECKPOINTS = 150;
const VISITS = 5;
const TAPS = 30;

/** Replaces the backend's response, since no sample garage has a checklist as long as a leasing company's. */
const checklist = {
  checklist_id: 1,
  garage_id: 1,
  check_list_type: 'Lease return',
  check_list_type_enum: 'INSPECTION',
  check_list_group_list: Array.from({ length: SECTIONS }, (_, id) => ({
    id,
    group_name: `Section ${id}`,
    check_list_task_list: Array.from({ length: CHECKPOINTS / SECTIONS }, (_, index) => {
      const number = id * (CHECKPOINTS / SECTIONS) + index;
      return { id: 1000 + number, task_desc: `Checkpoint ${number}`, data_type: 'color' };
    }),
  })),
};
const input = { userInfo: { user_id: 1, display_name: 'Customer' }, vehicleInfo: { user_car_id: 1 } };

/** Returns the time from the tap on the checklist until the sheet can be filled in. */
const open = async () => {
  const start = performance.now();
  [...document.querySelectorAll<HTMLElement>('.vm-go')].find(({ textContent }) => textContent.includes('Lease return'))!.click();
  const options = { opacityProperty: true, visibilityProperty: true };
  while (!document.querySelector('app-checkpoint-row')?.checkVisibility(options)) await new Promise(requestAnimationFrame);
  // the browser renders the frame before the next timer
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
};

/** Returns the time from the tap on a colour until it is shown as selected. */
const chooseColour = async (index: number) => {
  const button = document.querySelectorAll<HTMLElement>('app-checkpoint-row [data-light=red]')[index]!;
  button.scrollIntoView({ block: 'center' });
  await new Promise((resolve) => setTimeout(resolve, 400));
  const start = performance.now();
  button.click();
  while (button.ariaPressed !== 'true') await new Promise(requestAnimationFrame);
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
};

const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
  const page = await context.newPage();
  await page.route('**/api/oms/checklist/v2?*', (route) => route.fulfill({ json: [checklist] }));
  await openWith(page, '/choose-inspection', input);
  await page.locator('.vm-go').waitFor();
  await slowDown(page);

  const openings: number[] = [];
  for (let visit = 0; visit < VISITS; visit++) {
    openings.push(await page.evaluate(open));
    // waits for the rows below the screen, which are rendered later
    await page
      .locator('app-checkpoint-row')
      .nth(CHECKPOINTS - 1)
      .waitFor({ state: 'attached' });
    await page.waitForTimeout(500);
    if (visit === VISITS - 1) break;
    await page.goBack();
    await page.locator('app-checkpoint-row').first().waitFor({ state: 'detached' });
    await page.waitForTimeout(500);
  }
  const taps: number[] = [];
  for (let tap = 0; tap < TAPS; tap++) taps.push(await page.evaluate(chooseColour, (tap * 7) % CHECKPOINTS));
  await context.close();
  return [
    { name: `Sheet of ${CHECKPOINTS} checkpoints, first one`, value: openings[0]!, limit: 500, unit: 'ms' },
    { name: 'The next ones, median', value: median(openings), limit: 500, unit: 'ms' },
    { name: 'Colour tapped and shown, median', value: median(taps), limit: 50, unit: 'ms' },
  ];
};
export default measure;
