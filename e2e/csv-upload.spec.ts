/*
 * Drives the CSV upload of parts through the page, from refused input to a round trip in which the
 * app's own export is uploaded again. The steps build on each other: the failed upload leaves its
 * file selected for the next attempt, and the part created there is what the export must contain.
 * Messages are checked on the page, the stored uploads through the API.
 */
import type { Page } from '@playwright/test';
import type { CsvUpload } from '#backend/catalogue-csv';
import { chooseFile, expect, failNext, openAs, people, press, searchField, segment, send, test } from './support/test';

const uploads = async (page: Page) => (await send<{ content: CsvUpload[] }>(page, 'GET', 'oms/ho/csv?garage_id=1')).content;

async function open(page: Page): Promise<void> {
  await press(page, 'Options');
  await press(page, 'CSV upload');
}

async function upload(page: Page, name: string, text: string): Promise<void> {
  await chooseFile(page, 'Browse file', { name, mimeType: 'text/csv', buffer: Buffer.from(text) });
  await press(page, 'Upload');
}

test('a CSV file of parts is uploaded only once, its errors are listed by row, and an exported file can be uploaded again', async ({
  page,
}) => {
  await openAs(page, people.anita, '/tabs/private/garage-items-new');
  await segment(page, 'Parts').click();
  await open(page);
  await press(page, 'Upload');
  await expect(page.getByText('Please choose file to upload')).toBeVisible();
  // The MIME type stays text/csv here, so the refusal has to come from the file name.
  await upload(page, 'parts.txt', 'Part name');
  await expect(page.getByText('Unsupported file format. Please upload CSV file')).toBeVisible();

  await failNext(page, { method: 'POST', path: 'oms/ho/csv', status: 500 });
  await upload(page, 'parts.csv', 'Part number;Part name;Selling price\nNEW-1;Velvet headrest;1.234,50\nNEW-2;Armrest;some');
  await press(page, 'Part and battery');
  await expect(page.getByText("The columns of this file don't match the sample.")).toBeVisible();

  // the file is still selected, and the app asks for the type again
  await failNext(page, { method: 'POST', path: 'oms/ho/csv', delay_ms: 500 });
  // The delayed answer leaves time for the second click. The list of length 1 below shows that
  // neither this click nor the failed attempt stored another upload.
  await page.getByRole('button', { name: 'Upload', exact: true }).filter({ visible: true }).dblclick();
  await press(page, 'Part and battery');
  await expect(page.getByText('File uploaded successfully, please check after 15 minutes')).toBeVisible();
  await press(page, 'OK');
  expect(await uploads(page)).toHaveLength(1);
  // the list reloads automatically
  await expect(page.getByText('Velvet headrest')).toBeVisible();

  await open(page);
  await expect(page.getByRole('row', { name: 'parts.csv' })).toContainText('Completed');
  // The header counts as row 1, so NEW-1 is row 2 and NEW-2, with the price "some", is row 3.
  await expect(page.getByText('Row 3: Selling price is not a number')).toBeVisible();

  await press(page, 'More');
  await press(page, 'Download part master CSV');
  await press(page, 'Part and battery');
  await expect(page.getByText('The table is on its way to your email.')).toBeVisible();
  const mails = (await (await page.request.get('/api/_test/outbox')).json()) as { type: string; data: string }[];
  const exported = await (await page.request.get(mails.find(({ type }) => type === 'CSV')!.data)).text();
  // The price 1.234,50 was read with a decimal comma and comes back as 1234.5, now separated by
  // commas instead of semicolons.
  expect(exported).toMatch(/"NEW-1","Velvet headrest",.*,1234\.5,/);
  await upload(page, 'exported.csv', exported);
  await press(page, 'Part and battery');
  await press(page, 'OK');
  // The newest upload comes first in the list. Polling allows for an upload that is not processed
  // yet.
  await expect.poll(async () => (await uploads(page))[0]).toMatchObject({ file_name: 'exported.csv', status: 'COMPLETED', fault_count: 0 });
  await searchField(page).fill('velvet');
  await expect(page.getByText('Velvet headrest')).toBeVisible();
});
