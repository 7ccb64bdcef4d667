import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { SMALL_SIZES } from '../sample/sizes';
import { createServer } from '../server';

const outside = mkdtempSync(join(tmpdir(), 'velmora-'));
const appFolder = mkdtempSync(join(outside, 'app-'));
const script = 'console.log("Velmora");'.repeat(40);
writeFileSync(join(outside, 'secret.txt'), 'secret');
writeFileSync(join(appFolder, 'index.html'), '<title>Velmora</title>');
writeFileSync(join(appFolder, 'main-AB12CD34.js'), script);
const app = createServer({ dataFile: ':memory:', appFolder, print: () => undefined, sizes: SMALL_SIZES });

test('serves the pages and files of the built app, but no files outside its folder', async () => {
  const get = (url: string, headers = {}) => app.inject({ url, headers });

  const page = await get('/order-details/mfx3k2', { accept: 'text/html' });
  expect(page.body).toBe('<title>Velmora</title>');
  expect(page.headers['cache-control']).toBe('no-cache');
  expect((await get('/', { 'if-none-match': page.headers.etag })).statusCode).toBe(304);

  const packed = await get('/main-AB12CD34.js', { 'accept-encoding': 'gzip' });
  expect(gunzipSync(packed.rawPayload).toString()).toBe(script);
  expect(packed.headers['cache-control']).toContain('immutable');

  for (const url of ['/gone-AB12CD34.js', '/../secret.txt', '/%2e%2e/secret.txt', '/..%2fsecret.txt'])
    expect((await get(url)).statusCode, url).toBe(404);
  // the requests for tests exist only if they are enabled
  expect((await app.inject({ method: 'POST', url: '/api/_test/expire' })).statusCode).toBe(404);
});
