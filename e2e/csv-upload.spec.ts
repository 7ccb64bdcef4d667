import type { Page } from '@playwright/test';
import type { CsvUpload } from '../src/backend/catalogue-csv';
import { expect, failNext, openAs, people, press, send, test } from './support/test';

const uploads = async (page: Page) => (await send<{ content: CsvUpload[] }>(page, 'GET', 'oms/ho/csv?garage_id=1')).content;

async function upload(page: Page, name: string, text: string): Promise<void> {
  await page
    .getByLabel('File')
    .filter({ visible: true })
    .setInputFiles({ name, mimeType: 'text/csv', buffer: Buffer.from(text) });
  await press(page, 'Upload');
}

test('a table is uploaded once, its faults are told row by row, and what was exported comes back the same', async ({ page }) => {
  await openAs(page, people.anita, '/my-garage');
  const open = () => press(page, 'Bulk Inventory Update (CSV)');
  await open();
  await press(page, 'Upload');
  await expect(page.getByText('Please choose file to upload')).toBeVisible();
  await upload(page, 'stock.txt', 'Part name');
  await expect(page.getByText('Unsupported file format, Please upload CSV file')).toBeVisible();

  const stock = 'Part number;Part name;Current stock\nNEW-1;Headrest;4\nNEW-2;Armrest;some';
  await failNext(page, { method: 'POST', path: 'oms/ho/csv', status: 500 });
  await upload(page, 'stock.csv', stock);
  await press(page, 'Part and Battery');
  await expect(page.getByText('Something went wrong, csv format is not matching.')).toBeVisible();

  // the file is still chosen, the question comes again
  await failNext(page, { method: 'POST', path: 'oms/ho/csv', delay_ms: 500 });
  await page.getByRole('button', { name: 'Upload', exact: true }).filter({ visible: true }).dblclick();
  await press(page, 'Part and Battery');
  await expect(page.getByText('File uploaded successfully,please check after 15 minutes')).toBeVisible();
  await press(page, 'Ok');
  await expect(page).toHaveURL(/my-garage/);
  expect(await uploads(page)).toHaveLength(1);

  await open();
  const row = page.getByRole('row', { name: 'stock.csv' });
  await expect(row).toContainText('Completed');
  await expect(page.getByText('Row 3: Current stock is not a number')).toBeVisible();

  await press(page, 'More');
  await press(page, 'Download Inventory CSV');
  await expect(page.getByText('Request for Download Inventory CSV is successfull, Check Your Mail')).toBeVisible();
  const mails = (await (await page.request.get('/api/_test/outbox')).json()) as { type: string; data: string }[];
  const exported = await (await page.request.get(mails.find(({ type }) => type === 'CSV')!.data)).text();
  expect(exported).toContain('"NEW-1","Headrest"');
  await upload(page, 'exported.csv', exported);
  await press(page, 'Part and Battery');
  await press(page, 'Ok');
  await expect.poll(async () => (await uploads(page))[0]).toMatchObject({ file_name: 'exported.csv', status: 'COMPLETED', fault_count: 0 });
});
