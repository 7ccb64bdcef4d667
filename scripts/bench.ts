import { chromium } from '@playwright/test';
import { readdirSync } from 'node:fs';
import type { Measure } from './bench/measure';
import { paceOf } from './bench/pace';
import { findChromium } from './lib/prepare.mjs';
import { freePort, startNode } from './lib/processes.mjs';
import { serve } from './lib/serve.mjs';

const MEASURES = new URL('bench/', import.meta.url);

/** Runs every measure, or those named: `npm run bench -- memory`. */
export default async function bench(names: string[]) {
  // The floor: an empty app of the same framework. Nothing that we build can be faster.
  const build = await startNode(['../../../node_modules/@angular/cli/bin/ng.js', 'build'], {
    cwd: 'scripts/bench/floor',
    quiet: true,
    env: { NG_BUILD_OPTIMIZE_CHUNKS: '1' },
  }).ended;
  if (build.code) throw new Error(build.output);

  const start = async (env: Record<string, string>) =>
    (await serve(await freePort(), { env: { DATA_FILE: ':memory:', TEST_SWITCHES: '1', ...env }, quiet: true })).address;
  const [app, floor] = await Promise.all([start({}), start({ APP_DIR: '.cache/bench/floor' })]);
  const browser = await chromium.launch({ executablePath: findChromium() });

  const write = (amount: number, unit: string) => `${amount.toFixed(unit === 'ms' ? 0 : 1)} ${unit}`.padStart(10);
  let isQuick = true;
  const failed: [measure: string, error: unknown][] = [];
  for (const file of readdirSync(MEASURES).filter((name) => name.endsWith('.measure.ts'))) {
    const title = file.replace('.measure.ts', '');
    if (names.length && !names.includes(title)) continue;
    const { default: measure } = (await import(new URL(file, MEASURES).href)) as { default: Measure };
    const pace = await paceOf(browser);
    const results = await measure({ browser, app, floor }).catch((error: unknown) => void failed.push([title, error]));
    for (const { name, value, unit, limit: there = 0, limitHere = 0 } of results ?? []) {
      const limit = Math.max(there * pace, limitHere);
      if (value > limit) isQuick = false;
      console.log(name.padEnd(40), write(value, unit), ' limit', write(limit, unit), value <= limit ? ' ok' : ' too slow');
    }
    // the pages that a failed one leaves open would slow down the next
    for (const context of browser.contexts()) await context.close();
  }
  await browser.close();
  for (const [title, error] of failed) console.error(`\n✗ "${title}" failed:`, error);
  return isQuick && !failed.length ? 0 : 1;
}
