import { existsSync, readdirSync, statSync, utimesSync } from 'node:fs';
import { delimiter, join } from 'node:path';

import { run, startNode } from './processes.mjs';
import { quicken } from './quicken.mjs';

const changed = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
const INSTALLED = 'node_modules/.package-lock.json';
const BUILT = 'dist/app/index.html';

/** Installs the packages when the list of them is newer than the installed ones. */
export async function installPackages() {
  if (changed('package-lock.json') <= changed(INSTALLED)) return;
  console.log('Installing packages …');
  const npm = process.env.npm_execpath;
  const args = ['ci', '--include=dev', '--loglevel=error', '--no-audit', '--no-fund'];
  await (npm ? run(process.execPath, [npm, ...args]) : run('npm', args));
}

/** Builds the app when a source is newer than the built one. Gives the output of a failed build. */
export async function build() {
  const sources = ['angular.json', 'tsconfig.json', 'tsconfig.app.json', INSTALLED, 'src'];
  for (const entry of readdirSync('src', { recursive: true })) sources.push(join('src', entry));
  if (Math.max(...sources.map(changed)) < changed(BUILT)) return { code: 0, output: '' };
  console.log('Building the app …');
  const start = new Date();
  // joins the many small files of a page, which a phone would fetch one after the other
  const env = { NG_BUILD_OPTIMIZE_CHUNKS: '1' };
  const result = await startNode(['node_modules/@angular/cli/bin/ng.js', 'build', '--stats-json'], { quiet: true, env }).ended;
  if (!result.code) quicken('dist/app');
  // what was saved while the build ran belongs into the next one
  if (!result.code) utimesSync(BUILT, start, start);
  return result;
}

const HEADLESS_SHELL = 'chromium-headless-shell';
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The Chromium of this machine. Without one, Playwright's own is used. */
export function findChromium() {
  // the first is the same browser without its windows: journeys take half the time
  return process.env.CHROMIUM ?? onPath([HEADLESS_SHELL, ...BROWSERS]);
}

/** The Chromium or Chrome that people use. It opens files and windows in its own way, which the headless shell doesn't have. */
export const findWholeChromium = () => onPath(BROWSERS);

/** @param {string[]} names */
function onPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find((path) => existsSync(path));
}

/** Installs a browser for the journeys when none is there. */
export async function installChromium() {
  if (findChromium()) return;
  console.log('Installing Chromium …');
  try {
    if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
      const env = { DEBIAN_FRONTEND: 'noninteractive' };
      await run('apt-get', ['update', '-qq'], { quiet: true, env });
      await run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', HEADLESS_SHELL, 'chromium'], { quiet: true, env });
    } else await run(process.execPath, ['node_modules/@playwright/test/cli.js', 'install', 'chromium'], { quiet: true });
  } catch (error) {
    const cure = 'The journeys need a browser. Install Chromium or Chrome, or name one in the variable CHROMIUM.';
    throw new Error(`${cure}\n${error.message}`, { cause: error });
  }
}
