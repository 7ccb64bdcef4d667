import { openWith, storeSession } from '../../e2e/support/session';
import { median, type Measure } from './measure';

const ROWS = 100;
const KEYS = 60;
const SLOWER = 4;

const tax_category = { tax_category_id: 1, tax_name: 'GST 18%', total_value: 18, tax_component_list: [] };
const lines = (member: 'service' | 'part') =>
  Array.from({ length: ROWS / 2 }, (_, id) => ({
    ...{ [`${member}_id`]: id, [`${member}_name`]: `Item ${id}` },
    ...{ quantity: 1, unit_price: 100 + id, price: 100 + id, discount: 0, tax_category, tax_inclusive: false },
  }));
const order = { order_id: 1, order_status: 'IN_PROGRESS', services_break_up: lines('service'), parts_break_up: lines('part') };
const given = { mode: 'EDIT', order, userInfo: { user_id: 1, display_name: 'Customer' }, vehicleInfo: { user_car_id: 1 } };

/** From a key press in a rate to the order's new total on the screen. */
const measure: Measure = async ({ browser, app }) => {
  const context = await browser.newContext({ baseURL: app, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  await storeSession(context);
  const page = await context.newPage();
  await openWith(page, '/create-repair-order', given);
  const rates = page.locator('app-cart-row').getByLabel('Rate', { exact: true });
  await rates.last().waitFor();
  await page.waitForLoadState('networkidle');
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWER });

  const times: number[] = [];
  for (let key = 0; key < KEYS; key++) {
    const field = rates.nth((key * 7) % ROWS);
    await field.focus();
    await page.waitForTimeout(100);
    times.push(
      await field.evaluate(
        async (input: HTMLInputElement, rate) => {
          const total = document.querySelector('ion-footer .vm-total')!;
          const former = total.textContent;
          const start = performance.now();
          input.value = rate;
          input.dispatchEvent(new InputEvent('input', { bubbles: true }));
          while (total.textContent === former) await new Promise(requestAnimationFrame);
          // the frame that shows it comes before the next timer
          await new Promise((resolve) => setTimeout(resolve));
          return performance.now() - start;
        },
        String(1000 + key),
      ),
    );
  }
  await context.close();
  return [
    { name: `New total of ${ROWS} rows, median`, value: median(times), limit: 50, unit: 'ms' },
    { name: 'The same, 95th percentile', value: times.sort((a, b) => a - b)[Math.floor(KEYS * 0.95)]!, limit: 100, unit: 'ms' },
  ];
};
export default measure;
