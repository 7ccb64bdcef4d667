import { expect, it } from 'vitest';
import '#core/words/dates';
import { nextService, type Usage } from './next-service';

const today = '2026-03-10';
const usage = (distance: Usage['distance'], daily: Usage['daily'], months: Usage['months'] = '') => ({ distance, daily, months });

it.each<[string, Usage, string, number | undefined]>([
  ['the distance', usage('5000', '50'), '2026-06-18', 17000],
  ['the months, if they end first', usage('5000', '50', '3'), '2026-06-08', 17000],
  ['only months', usage('', '50', '2'), '2026-05-09', undefined],
  ['half a month', usage('', '', '0.5'), '2026-03-25', undefined],
  ['a distance of 0 per day', usage('300', '0'), '2027-01-04', 12300],
  ['less than a day', usage('20', '50'), '2026-03-11', undefined],
  ['no input', usage('', ''), '2026-03-11', undefined],
  ['invalid numbers', usage('soon', '-'), '2026-03-11', undefined],
])('calculates the next service from %s', (_, input, day, reading) => expect(nextService(input, today, 12000)).toEqual({ day, reading }));
