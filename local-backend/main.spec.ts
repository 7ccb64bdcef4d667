import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, test } from 'vitest';

// the test runner forgives files that need each other at the moment they are loaded, Node doesn't
test('the service starts, says where it is, and ends when it is told to', { timeout: 60_000 }, async () => {
  const env = { ...process.env, PORT: '0', DATA_FILE: ':memory:' };
  const service = spawn(process.execPath, ['--import', 'tsx', 'local-backend/main.ts'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  const ended = once(service, 'close');
  const ready = await Promise.race([once(service.stdout, 'data'), ended]);
  expect(String(ready[0])).toContain('Velmora runs on');
  service.kill('SIGTERM');
  expect(await ended).toEqual([0, null]);
});
