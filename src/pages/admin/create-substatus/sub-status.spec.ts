import { expect, it } from 'vitest';
import { inSequence, newSubStatus, subStatusError } from './sub-status';

const named = (name: string, sequence_number: number | null = 0) => ({ ...newSubStatus(1), name, sequence_number });

it.each([
  ['Waiting parts 2', 0, undefined],
  ['بانتظار القطع', 3, undefined],
  ['  ', 1, 'Please fill'],
  ['Ready', null, 'Please fill'],
  ['Waiting-parts', null, 'Sub-status name'],
] as const)('checks a new sub-status named "%s" with sequence number %s: %s', (name, sequenceNumber, error) =>
  expect(subStatusError(named(name, sequenceNumber))?.slice(0, error?.length)).toBe(error),
);

it('refuses a name that another sub-status has', () =>
  expect(subStatusError(named('Waiting parts '), [named('waiting Parts')])).toBe('This name already exists'));

it('refuses all special characters in a name', () => {
  const characters = [...'`"\\,.!@#$%^&*()_+-=[]{};\':|<>/?~'];
  expect(characters.filter((character) => !subStatusError(named(`A${character}B`)))).toEqual([]);
});

it('sorts by sequence number and keeps the order of equal numbers', () =>
  expect(inSequence([named('c', 2), named('b', 1), named('a', 1)]).map(({ name }) => name)).toEqual(['b', 'a', 'c']));
