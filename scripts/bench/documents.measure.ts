import { openWith, storeSession } from '../../e2e/support/session';
import { median, slowDown, type Bench, type Measure, type Result } from './measure';

const LINES = 100;
const OPENINGS = 15;

const tax_component_list = ['CGST', 'SGST'].map((tax_component_name) => ({ tax_component_name, value: 9 }));
const tax_category = { tax_category_id: 1, tax_name: 'GST 18%', total_value: 18, tax_component_list };
const parts_break_up = Array.from({ length: LINES }, (_, part_id) => ({
  part_id,
  part_name: `Front shock absorber, gas, ${part_id}`,
  hsn: '8708',
  unit: 'PCS',
  quantity: 2,
  unit_price: 100 + part_id,
  price: 0,
  discount: part_id % 3,
  tax_category,
}));
const input = { create_order_data: { order_type: 'REPAIR_ORDER', services_break_up: [], parts_break_up }, total_Estimate: 0 };

/** Measures the time from the tap on the editor's button until the document is visible. */
async function open({ browser, app }: Bench, name: string, path: string): Promise<Result> {
  const options = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, reducedMotion: 'reduce' } as const;
  const context = await browser.newContext({ baseURL: app, ...options });
  await storeSession(context);
  const page = await context.newPage();
  await openWith(page, path, input);
  await page.locator('app-order-document').waitFor();
  await slowDown(page);

  const times: number[] = [];
  for (let visit = 0; visit < OPENINGS; visit++) {
    // going forward to an entry that the app hasn't visited yet opens a new page, as a button would
    await page.evaluate((address) => {
      history.pushState(history.state, '', address);
      history.back();
    }, `${path}/${visit}`);
    await page.waitForTimeout(300);
    times.push(
      await page.evaluate(async () => {
        const documents = document.getElementsByTagName('app-order-document');
        const start = performance.now();
        history.forward();
        while (documents.length < 2 || documents[1]!.closest('.ion-page-invisible')) await new Promise(requestAnimationFrame);
        await new Promise((resolve) => setTimeout(resolve));
        return performance.now() - start;
      }),
    );
    await page.goBack();
    await page.waitForFunction(() => document.getElementsByTagName('app-order-document').length === 1);
  }
  await context.close();
  return { name: `${name} of ${LINES} lines, median`, value: median(times), limit: 300, unit: 'ms' };
}

const measure: Measure = async (bench) => [await open(bench, 'Estimate', '/estimate-preview'), await open(bench, 'Invoice', '/invoice')];
export default measure;
