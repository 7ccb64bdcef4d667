import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

// icons are registered for the whole app by the names of their imports: of two pictures under one name, whichever page comes last shows its own
test('an icon has one picture, whichever pages are open', () => {
  const pictures = new Map<string, Set<string>>();
  for (const file of readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.ts')))
    for (const [, name, picture] of readFileSync(`src/${file}`, 'utf8').matchAll(/import (\w+) from '(@phosphor-icons[^']+)'/g))
      pictures.set(name!, (pictures.get(name!) ?? new Set()).add(picture!));
  expect([...pictures].filter(([, { size }]) => size > 1)).toEqual([]);
});
