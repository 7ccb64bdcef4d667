import { expect, it } from 'vitest';
import { withQuery, pathSegment, whenSet } from './address';

it.each([
  [{ search: 'A & B #12 50%+' }, 'p?search=A%20%26%20B%20%2312%2050%25%2B'],
  [{ statuses: ['CREATED', 'IN_PROGRESS'], from: '2024-03-04T18:30:00' }, 'p?statuses=CREATED,IN_PROGRESS&from=2024-03-04T18:30:00'],
  [{ page: 0, all: false, none: undefined, empty: '' }, 'p?page=0&all=false&empty='],
  [{ page: whenSet(0), ids: whenSet([]), name: whenSet('Ali') }, 'p?name=Ali'],
])('builds the query of %j', (query, address) => expect(withQuery('p', query)).toBe(address));

it.each([
  ['../users', '..%2Fusers'],
  ['..', '%2E%2E'],
  ['لوحة 12', '%D9%84%D9%88%D8%AD%D8%A9%2012'],
])('encodes %s as a single segment of a path', (value, encoded) => expect(pathSegment(value)).toBe(encoded));
