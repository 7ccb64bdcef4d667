import { openWith } from '../../e2e/support/session';
import { median, openPage, slowDown, type Bench, type Measure, type Result } from './measure';
import { measureNewTotal, ROWS } from './new-total';

const SCANS = 10;

const part = (part_id: number) => ({
  part_id: 1_000_000 + part_id,
  part_name: `Part ${part_id}`,
  quantity: 2,
  purchase_price: 100 + part_id,
  purchase_tax_category_id: 1,
  mrp: 200 + part_id,
  tax_category_id: 1,
});
const delivery = {
  address: '/tabs/private/inventory-stock-in',
  params: {
    purchaseOrder: {
      purchase_order_id: 1,
      items: Array.from({ length: ROWS }, (_, id) => part(id)),
      garage_vendor: { garage_vendor_id: 1, vendor_name: 'Vendor' },
    },
  },
};

/** Returns the time from the response with the scanned part until its line is visible. */
const waitForLine = async (count: number) => {
  performance.clearResourceTimings();
  const lines = document.getElementsByTagName('app-part-row');
  while (lines.length < count) await new Promise(requestAnimationFrame);
  // the browser renders the frame before the next timer
  await new Promise((resolve) => setTimeout(resolve));
  const response = performance.getEntriesByType('resource').find(({ name }) => name.includes('oms/part/v3'));
  return performance.now() - (response as PerformanceResourceTiming).responseEnd;
};

async function scan(bench: Bench): Promise<Result> {
  const page = await openPage(bench);
  let found = ROWS;
  await page.route('**/api/oms/part/v3?*', (route) => route.fulfill({ json: { part_response_list: [part(found++)] } }));
  await openWith(page, delivery.address, delivery.params);
  await page.getByRole('button', { name: 'Next' }).click();
  await page.locator('app-part-row').last().waitFor();
  await slowDown(page);
  const times: number[] = [];
  for (let count = ROWS + 1; count <= ROWS + SCANS; count++) {
    await page.getByRole('button', { name: 'Scan barcode' }).click();
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: 'Choose picture' }).click();
    const time = page.evaluate(waitForLine, count);
    await (await chooser).setFiles('e2e/support/vin-code.png');
    times.push(await time);
    await page.waitForTimeout(500);
  }
  await page.context().close();
  return { name: `Code scanned, its line among ${ROWS}, median`, value: median(times), limit: 200, unit: 'ms' };
}

const total = measureNewTotal({
  name: 'Delivery',
  ...delivery,
  openRows: (page) => page.getByRole('button', { name: 'Next' }).click(),
  row: 'app-part-row',
  price: 'Purchase price (without tax) (₹)',
  total: 'ion-footer .vm-total',
});
const measure: Measure = async (bench) => [...(await total(bench)), await scan(bench)];
export default measure;
