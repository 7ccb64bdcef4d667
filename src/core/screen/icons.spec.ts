import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

// icons are registered globally by the names of their imports; if two pictures have the same name, the page that is loaded last replaces
// the other's icon
test('an icon name always stands for the same picture', () => {
  const pictures = new Map<string, Set<string>>();
  for (const file of readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.ts')))
    for (const [, name, picture] of readFileSync(`src/${file}`, 'utf8').matchAll(/import (\w+) from '(@phosphor-icons[^']+)'/g))
      pictures.set(name!, (pictures.get(name!) ?? new Set()).add(picture!));
  expect([...pictures].filter(([, { size }]) => size > 1)).toEqual([]);
});
