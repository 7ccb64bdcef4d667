import { chromium } from '@playwright/test';
import { readdirSync } from 'node:fs';
import type { Measure } from './bench/measure';
import { paceOf } from './bench/pace';
import { findChromium } from './lib/prepare.mjs';
import { freePort, startNode } from './lib/processes.mjs';
import { serve } from './lib/serve.mjs';

const FOLDER = new URL('bench/', import.meta.url);

/** Runs all measurements, or only the named ones: `npm run bench -- memory`. */
export default async function bench(names: string[]) {
  // builds an empty app with the same framework, because our app can't be faster than that
  const build = await startNode(['../../../node_modules/@angular/cli/bin/ng.js', 'build'], {
    cwd: 'scripts/bench/empty-app',
    quiet: true,
    env: { NG_BUILD_OPTIMIZE_CHUNKS: '1' },
  }).ended;
  if (build.code) throw new Error(build.output);

  const start = async (env: Record<string, string>) =>
    (await serve(await freePort(), { env: { DATA_FILE: ':memory:', TEST_SWITCHES: '1', ...env }, quiet: true })).address;
  const [app, emptyApp] = await Promise.all([start({}), start({ APP_DIR: '.cache/bench/empty-app' })]);
  const browser = await chromium.launch({ executablePath: findChromium() });

  const format = (amount: number, unit: string) => `${amount.toFixed(unit === 'ms' ? 0 : 1)} ${unit}`.padStart(10);
  let isFastEnough = true;
  const failed: [measure: string, error: unknown][] = [];
  for (const file of readdirSync(FOLDER).filter((name) => name.endsWith('.measure.ts'))) {
    const title = file.replace('.measure.ts', '');
    if (names.length && !names.includes(title)) continue;
    const { default: measure } = (await import(new URL(file, FOLDER).href)) as { default: Measure };
    const pace = await paceOf(browser);
    const results = await measure({ browser, app, emptyApp }).catch((error: unknown) => void failed.push([title, error]));
    for (const { name, value, unit, limit: absoluteLimit = 0, relativeLimit = 0 } of results ?? []) {
      const limit = Math.max(absoluteLimit * pace, relativeLimit);
      if (value > limit) isFastEnough = false;
      console.log(name.padEnd(40), format(value, unit), ' limit', format(limit, unit), value <= limit ? ' ok' : ' too slow');
    }
    // pages left open by a failed measurement would slow down the next one
    for (const context of browser.contexts()) await context.close();
  }
  await browser.close();
  for (const [title, error] of failed) console.error(`\n✗ "${title}" failed:`, error);
  return isFastEnough && !failed.length ? 0 : 1;
}
