import { expect, it } from 'vitest';
import { inSequence, newSubStatus, subStatusError } from './sub-status';

const named = (name: string, sequence_number: number | null = 0) => ({ ...newSubStatus(1), name, sequence_number });

it.each([
  ['Waiting parts 2', 0, undefined],
  ['بانتظار القطع', 3, undefined],
  ['  ', 1, 'Please fill'],
  ['Ready', null, 'Please fill'],
  ['Waiting-parts', null, 'Sub-status name'],
] as const)('a new one called "%s" at place %s: %s', (name, place, error) =>
  expect(subStatusError(named(name, place))?.slice(0, error?.length)).toBe(error),
);

it('gives no name twice', () =>
  expect(subStatusError(named('Waiting parts '), [named('waiting Parts')])).toBe('There is one with this name already'));

it('knows every sign that a name must not have', () => {
  const signs = [...'`"\\,.!@#$%^&*()_+-=[]{};\':|<>/?~'];
  expect(signs.filter((sign) => !subStatusError(named(`A${sign}B`)))).toEqual([]);
});

it('lists them by their places, those of one place as they came', () =>
  expect(inSequence([named('c', 2), named('b', 1), named('a', 1)]).map(({ name }) => name)).toEqual(['b', 'a', 'c']));
