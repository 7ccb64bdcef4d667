import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';

const sourceOf = (file: string) => {
  const source = readFileSync(file, 'utf8');
  const template = /templateUrl: '(.+?)'/.exec(source)?.[1];
  return template ? source + readFileSync(join(dirname(file), template), 'utf8') : source;
};

/** A file and all files that it imports, directly or indirectly. */
function loadedWith(entry: string): string[] {
  const files = new Set([entry]);
  for (const file of files)
    for (const [, path] of readFileSync(file, 'utf8').matchAll(/^(?:import|export) (?!type)(?:[^;]*? from )?'([#.][^']+)'/gm)) {
      const found = `${path!.startsWith('#') ? `src/${path!.slice(1)}` : join(dirname(file), path!)}.ts`;
      if (existsSync(found)) files.add(found);
    }
  return [...files];
}
const registered = (files: string[]) =>
  files.flatMap((file) =>
    [...readFileSync(file, 'utf8').matchAll(/use(?:Css)?Icons\(\{([^}]+)\}/g)].flatMap(([, names]) =>
      names!.split(',').map((name) =>
        name
          .trim()
          .replace(/:.*/, '')
          .replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`),
      ),
    ),
  );
const shownIn = (file: string) =>
  [...sourceOf(file).matchAll(/(?:<ion-icon\b[^>]*? name|emptyIcon)="([^"]+)"|<ion-icon\b[^>]*? \[name\]="[^"]*\? '([^']+)' : '([^']+)'"/g)]
    .flatMap(([, ...names]) => names)
    .filter(Boolean);
/** Icons named in lists, such as the menu's, in the same folder as their page. */
const listedNextTo = (screen: string, files: string[]) =>
  files
    .filter((file) => dirname(file) === dirname(screen))
    .flatMap((file) => [...readFileSync(file, 'utf8').matchAll(/\bicon: '([^']+)'/g)].map(([, name]) => name!));

// an icon that only another page registers is missing after a reload
test('each page and dialog registers the icons that it shows', () => {
  const always = registered(loadedWith('src/main.ts'));
  const screens = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((name) => /\.(page|dialog)\.ts$/.test(name));
  const missing = screens.flatMap((screen) => {
    const files = loadedWith(`src/${screen}`);
    const available = [...always, ...registered(files)];
    const unregistered = [...files.flatMap(shownIn), ...listedNextTo(`src/${screen}`, files)].filter((name) => !available.includes(name));
    return unregistered.map((name) => `${screen}: ${name}`);
  });
  expect(missing).toEqual([]);
});
