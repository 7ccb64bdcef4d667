import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

import { run, startNode } from './processes.mjs';
import { quicken } from './quicken.mjs';

const INSTALLED = 'node_modules/.package-lock.json';
/** A file in the built app with a hash of the sources that it was built from. */
const BUILT_FROM = 'dist/app/built-from.txt';

const read = (path) => (existsSync(path) ? readFileSync(path, 'utf8') : '');

/** Installs the packages if one is missing or has another version than in package-lock.json. */
export async function installPackages() {
  const installed = JSON.parse(read(INSTALLED) || '{}').packages ?? {};
  const expected = Object.entries(JSON.parse(read('package-lock.json')).packages).filter(([path]) => path);
  // optional packages may be missing, since some are only for other operating systems
  if (expected.every(([path, { version, optional }]) => (installed[path] ? installed[path].version === version : optional))) return;
  console.log('Installing packages …');
  const npm = process.env.npm_execpath;
  const args = ['ci', '--include=dev', '--loglevel=error', '--no-audit', '--no-fund'];
  await (npm ? run(process.execPath, [npm, ...args]) : run('npm', args));
}

/**
 * Returns a hash of the sources. Dates of files wouldn't be enough: an older version that was unpacked over this one is older than the
 * built app.
 */
function hashSources() {
  const hash = createHash('sha256');
  const files = readdirSync('src', { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  const paths = files.map(({ parentPath, name }) => join(parentPath, name)).sort();
  for (const path of ['angular.json', 'package.json', 'tsconfig.json', 'tsconfig.app.json', INSTALLED, ...paths])
    hash.update(`${path}\n`).update(readFileSync(path));
  return hash.digest('hex');
}

/** Builds the app if the sources have changed since the last build. Returns the exit code, and the output if the build fails. */
export async function build() {
  // hashed before the build, so that files saved during the build lead to another one
  const sources = hashSources();
  if (read(BUILT_FROM) === sources) return { code: 0, output: '' };
  console.log('Building the app …');
  // merges the many small files of a page, which a phone would load one after the other
  const env = { NG_BUILD_OPTIMIZE_CHUNKS: '1' };
  const result = await startNode(['node_modules/@angular/cli/bin/ng.js', 'build', '--stats-json'], { quiet: true, env }).ended;
  if (result.code) return result;
  quicken('dist/app');
  writeFileSync(BUILT_FROM, sources);
  return result;
}

const HEADLESS_SHELL = 'chromium-headless-shell';
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** Returns the path of an installed Chromium. If it is undefined, Playwright uses its own. */
export function findChromium() {
  // the headless shell comes first, because journeys take half the time with it
  return process.env.CHROMIUM ?? onPath([HEADLESS_SHELL, ...BROWSERS]);
}

/** Returns the path of a complete Chromium or Chrome, which can open files and windows. The headless shell can't. */
export const findWholeChromium = () => onPath(BROWSERS);

/** @param {string[]} names */
function onPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find((path) => existsSync(path));
}

/** Installs a browser for the journeys if there is none. */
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
    const advice = 'The journeys need a browser. Install Chromium or Chrome, or name one in the variable CHROMIUM.';
    throw new Error(`${advice}\n${error.message}`, { cause: error });
  }
}
