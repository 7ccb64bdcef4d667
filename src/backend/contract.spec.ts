import { readdirSync } from 'node:fs';
import { expect, it } from 'vitest';
import { requests } from '../../local-backend/domains';
import { GROUP_REPORTS, REPORTS } from './report-endpoints';
import { request } from './testing';

type Operations = Record<string, (...input: unknown[]) => unknown>;

/** Replaces all parameters and responses. It can be used as an id, a text, a filter, a record or a list. */
const anything: unknown = new Proxy(() => anything, {
  get: (_, member) => {
    if (member === Symbol.toPrimitive || member === 'slice') return () => '7';
    if (member === Symbol.iterator) return () => [].values();
    return member === 'then' ? undefined : anything;
  },
});
/** These methods look up their path by the type that is passed to them, so `anything` doesn't work. */
const BY_TYPE = ['generateReport', 'getTallyExport'];

it('sends only requests that the local backend handles', async () => {
  const sent = new Set<string>();
  request.mockImplementation((verb, address) => {
    sent.add(`${verb} ${address.split('?')[0]}`);
    return Promise.resolve(anything);
  });
  for (const file of readdirSync(import.meta.dirname).filter((name) => !/\.spec|testing|backend-service/.test(name))) {
    const exported = Object.values((await import(/* @vite-ignore */ `./${file}`)) as Record<string, unknown>);
    for (const service of exported.filter((item) => typeof item === 'function' && String(item).startsWith('class'))) {
      const operations = new (service as new () => Operations)();
      for (const [name, { value }] of Object.entries(Object.getOwnPropertyDescriptors((service as { prototype: object }).prototype)))
        if (value && value !== service && !BY_TYPE.includes(name)) await operations[name]!(...Array<unknown>(9).fill(anything));
    }
  }
  for (const { verb, path } of [...Object.values(REPORTS), ...Object.values(GROUP_REPORTS)])
    sent.add(`${verb} ${path.replace('{garage}', '3')}`);

  const handled = Object.keys(requests()).map((address) => new RegExp(`^${address.replace(/:\w+/g, '[^/]+')}/?$`));
  expect(sent.size).toBeGreaterThan(400);
  expect([...sent].filter((address) => !handled.some((pattern) => pattern.test(address)))).toEqual([]);
});
