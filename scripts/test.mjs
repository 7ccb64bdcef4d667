import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { build } from './lib/prepare.mjs';
import { startNode } from './lib/processes.mjs';

const UNIT_REPORT = '.cache/reports/unit.json';
const JOURNEY_REPORT = '.cache/reports/journeys.json';
const total = { passed: 0, failed: 0, skipped: 0, retried: 0 };

/** Runs all checks and tests, or only the tests whose path contains `word`. Prints a line for each step and returns the exit code. */
export async function test([word]) {
  for (const report of [UNIT_REPORT, JOURNEY_REPORT]) rmSync(report, { force: true });
  const units = testsIn(['src', 'local-backend'], word);
  const journeys = testsIn(['e2e'], word);
  if (!units.length && !journeys.length) throw new Error(`No test has "${word}" in its path.`);
  const checks = () => [
    step('types', runTool('typescript/bin/tsc', '--noEmit', '--incremental', '--tsBuildInfoFile', '.cache/types')),
    step('lint', runTool('eslint/bin/eslint.js', '.', '--max-warnings=0', '--cache', '--cache-location=.cache/eslint')),
    step('format', runTool('prettier/bin/prettier.cjs', '.', '--check', '--log-level=warn', '--cache', '--cache-location=.cache/prettier')),
  ];
  const [built] = await Promise.all([
    journeys.length && step('build', build()),
    ...(word ? [] : checks()),
    units.length &&
      step(
        'unit tests',
        runTool('vitest/vitest.mjs', 'run', ...units, '--reporter=dot', '--reporter=json', `--outputFile.json=${UNIT_REPORT}`),
        () => {
          const { numPassedTests = 0, numFailedTests = 0, numPendingTests = 0 } = read(UNIT_REPORT);
          return { passed: numPassedTests, failed: numFailedTests, skipped: numPendingTests };
        },
      ),
  ]);
  if (built) {
    const env = { PLAYWRIGHT_JSON_OUTPUT_FILE: JOURNEY_REPORT };
    const running = startNode(['node_modules/@playwright/test/cli.js', 'test', ...journeys, '--reporter=dot,json'], { env });
    await step('journeys', running.ended, () => {
      const { expected = 0, flaky = 0, unexpected = 0, skipped = 0 } = read(JOURNEY_REPORT).stats ?? {};
      return { passed: expected + flaky, failed: unexpected, skipped, retried: flaky };
    });
  }
  const { passed, failed, skipped, retried } = total;
  const rest = [skipped && `${skipped} skipped`, retried && `${retried} passed on the second attempt`].filter(Boolean);
  console.log([`${passed} passed, ${failed} failed`, ...rest].join(', '));
  return failed || !passed ? 1 : 0;
}

const env = process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' };
const runTool = (file, ...args) => startNode([`node_modules/${file}`, ...args], { env, quiet: true }).ended;
const read = (report) => (existsSync(report) ? JSON.parse(readFileSync(report, 'utf8')) : {});

/** Without a word, returns the folders themselves, which include all their tests. */
function testsIn(folders, word) {
  if (!word) return folders;
  const paths = folders.flatMap((folder) => readdirSync(folder, { recursive: true }).map((path) => `${folder}/${path}`));
  return paths.filter((path) => path.endsWith('.spec.ts') && path.includes(word));
}

/** Waits for a step and adds its tests to the total. If a step fails without a failed test, it counts as one failure. */
async function step(name, work, count = () => ({ passed: 0, failed: 0, skipped: 0 })) {
  const start = performance.now();
  const { code, output } = await work;
  console.log(`${code ? '✗' : '✓'} ${name}, ${((performance.now() - start) / 1000).toFixed(1)} s`);
  if (code && output) console.log(`\n${output.trim()}\n`);
  const { passed, failed, skipped, retried = 0 } = count();
  total.passed += passed;
  total.failed += code ? Math.max(failed, 1) : 0;
  total.skipped += skipped;
  total.retried += retried;
  return !code;
}
