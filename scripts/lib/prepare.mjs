import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

import { run, startNode } from './processes.mjs';
import { quicken } from './quicken.mjs';

const INSTALLED = 'node_modules/.package-lock.json';
/** Stands in the built app and names the sources that it was built from. */
const BUILT_FROM = 'dist/app/built-from.txt';

const read = (path) => (existsSync(path) ? readFileSync(path, 'utf8') : '');

/** Installs the packages when one of the list is missing, or there in another version. */
export async function installPackages() {
  const installed = JSON.parse(read(INSTALLED) || '{}').packages ?? {};
  const wanted = Object.entries(JSON.parse(read('package-lock.json')).packages).filter(([path]) => path);
  // an optional one that is missing is for other machines
  if (wanted.every(([path, { version, optional }]) => (installed[path] ? installed[path].version === version : optional))) return;
  console.log('Installing packages …');
  const npm = process.env.npm_execpath;
  const args = ['ci', '--include=dev', '--loglevel=error', '--no-audit', '--no-fund'];
  await (npm ? run(process.execPath, [npm, ...args]) : run('npm', args));
}

/** Tells sources apart by what they hold: those of a former version, unpacked over this one, are older than the built app. */
function sourcesNow() {
  const hash = createHash('sha256');
  const files = readdirSync('src', { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  const paths = files.map(({ parentPath, name }) => join(parentPath, name)).sort();
  for (const path of ['angular.json', 'package.json', 'tsconfig.json', 'tsconfig.app.json', INSTALLED, ...paths])
    hash.update(`${path}\n`).update(readFileSync(path));
  return hash.digest('hex');
}

/** Builds the app when the sources aren't those of the built one. Gives the output of a failed build. */
export async function build() {
  // what is saved while the build runs belongs into the next one
  const sources = sourcesNow();
  if (read(BUILT_FROM) === sources) return { code: 0, output: '' };
  console.log('Building the app …');
  // joins the many small files of a page, which a phone would fetch one after the other
  const env = { NG_BUILD_OPTIMIZE_CHUNKS: '1' };
  const result = await startNode(['node_modules/@angular/cli/bin/ng.js', 'build', '--stats-json'], { quiet: true, env }).ended;
  if (result.code) return result;
  quicken('dist/app');
  writeFileSync(BUILT_FROM, sources);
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
