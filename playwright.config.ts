import './scripts/lib/clock.mjs';
import { defineConfig } from '@playwright/test';
import { findChromium, findWholeChromium } from './scripts/lib/prepare.mjs';
import { freePort } from './scripts/lib/processes.mjs';

// the workers read this file again and must find the same port
const port = (process.env['PORT'] ??= String(await freePort()));
const baseURL = `http://localhost:${port}`;
const chromium = findChromium();
const wholeChromium = findWholeChromium();
const DESKTOP = { viewport: { width: 1280, height: 800 } };

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  forbidOnly: !!process.env['CI'],
  retries: 1,
  reporter: 'list',
  // half of the processors, as is usual, leaves them waiting: a journey mostly waits for its page
  workers: '75%',
  // generous, for machines that do something else meanwhile
  timeout: 180_000,
  expect: { timeout: 20_000 },
  use: {
    // a button that never comes is named with its line
    actionTimeout: 30_000,
    baseURL,
    locale: 'en-GB',
    timezoneId: 'Asia/Kolkata',
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: { executablePath: chromium },
    screenshot: 'only-on-failure',
    // recording every journey would take 40 % of the time, so only the second attempt of a failed one is recorded
    trace: 'on-first-retry',
  },
  // A journey runs on the phone. One that differs on a wide screen is marked { tag: '@sizes' } and runs on both, '@desktop' there alone.
  // '@every-browser' also runs in the Chromium that people use, unless all journeys do, or none is installed.
  projects: [
    { name: 'phone', grepInvert: /@desktop/, use: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true } },
    { name: 'desktop', grep: /@sizes|@desktop/, use: DESKTOP },
    ...(wholeChromium && wholeChromium !== chromium
      ? [{ name: 'whole browser', grep: /@every-browser/, use: { ...DESKTOP, launchOptions: { executablePath: wholeChromium } } }]
      : []),
  ],
  // builds first when a source has changed
  webServer: {
    command: 'node scripts/run.mjs start',
    url: baseURL,
    env: { PORT: port, DATA_FILE: ':memory:', TEST_SWITCHES: '1' },
    // the first build takes minutes on a loaded machine
    timeout: 600_000,
  },
});
