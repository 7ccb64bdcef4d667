import Database from 'libsql';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { freePort, stopAll } from '../scripts/lib/processes.mjs';
import { serve } from '../scripts/lib/serve.mjs';
import { startForTest } from './engine/testing';
import { people } from './sample/people';
import { SMALL_SIZES } from './sample/sizes';

// unlike the test runner, Node fails if files with circular imports use each other while they are loaded
test.each([
  ['localhost', 'http://localhost:0'],
  ['0.0.0.0', 'http://localhost:0'],
  ['127.0.0.1', 'http://127.0.0.1:0'],
])('the service starts with the host %s, prints its address and stops on SIGTERM', async (HOST, address) => {
  const env = { ...process.env, HOST, PORT: '0', DATA_FILE: ':memory:' };
  const service = spawn(process.execPath, ['--import', 'tsx', 'local-backend/main.ts'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  const ended = once(service, 'close');
  const ready = await Promise.race([once(service.stdout, 'data'), ended]);
  expect(String(ready[0])).toContain(`Velmora runs on ${address} `);
  service.kill('SIGTERM');
  expect(await ended).toEqual([0, null]);
});

test("unknown users can't register at a service with a public address", async () => {
  const env = { ADDRESS: 'https://garage.example', DATA_FILE: ':memory:' };
  const { address, stop } = await serve(await freePort(), { env, quiet: true });
  const body = JSON.stringify({ mobile_number: '9000000001', country_phone_code: '91' });
  expect(await fetch(`${address}/api/auth/g/otp`, { method: 'POST', body })).toHaveProperty('status', 400);
  stop();
});

test("the service doesn't start with an invalid address, and says why", async () => {
  const env = { ADDRESS: 'garage.example', DATA_FILE: ':memory:' };
  await expect(serve(await freePort(), { env, quiet: true })).rejects.toThrow('ADDRESS is not an address like https://garage.example');
});

test('only one service can use a data file; after it was killed, the next one starts with all data', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-'));
  const env = { DATA_FILE: join(folder, 'test.db'), TEST_SWITCHES: '1' };
  const start = async () => serve(await freePort(), { env, quiet: true });
  try {
    await startForTest(SMALL_SIZES, env.DATA_FILE).app.close();
    const first = await start();
    await expect(start()).rejects.toThrow(new Error(`Velmora is already running with this data: ${first.address}\n`));

    const { mobile_number } = people.anita;
    const body = JSON.stringify({ mobile_number, country_phone_code: '91' });
    expect(await fetch(`${first.address}/api/auth/g/otp`, { method: 'POST', body })).toHaveProperty('status', 200);
    first.stop('SIGKILL');
    await first.ended;
    const next = await start();
    expect(await (await fetch(`${next.address}/api/_test/outbox`)).text()).toContain(mobile_number);
  } finally {
    await stopAll();
    rmSync(folder, { recursive: true });
  }
});

const damage = (file: string) => {
  new Database(file).exec('create table one (id)');
  writeFileSync(file, readFileSync(file).fill('x', 4096));
};
test.concurrent.each([
  ['is not a Velmora data file', 'test.db', (file: string) => writeFileSync(file, 'Oil filter;4\n'.repeat(999))],
  ['is damaged', 'test.db', damage],
  ["can't be written", 'test.db/in-a-file.db', (file: string) => writeFileSync(dirname(file), '')],
])("the service doesn't start if the data file %s, and says why", async (error, name, prepare) => {
  const DATA_FILE = join(mkdtempSync(join(tmpdir(), 'velmora-')), name);
  prepare(DATA_FILE);
  await expect(serve(await freePort(), { env: { DATA_FILE }, quiet: true })).rejects.toThrow(`${DATA_FILE} ${error}`);
});
