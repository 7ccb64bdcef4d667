import { expect, it } from 'vitest';
import { joinRequests, storedRequests } from './requests';

it.each([
  [
    ['Brakes squeal ', '', ' ', 'AC'],
    ['Brakes squeal', 'AC'],
  ],
  [
    ['Noise, left side', 'Service at 45,000 km'],
    ['Noise, left side', 'Service at 45,000 km'],
  ],
  [
    ['Oil 5W-30', '150 point check', '2000 km'],
    ['Oil 5W-30', '150 point check', '2000 km'],
  ],
  [
    ['Noise,left side', 'Wipers'],
    ['Noise, left side', 'Wipers'],
  ],
])('the customer’s requests %j are read again as %j', (typed, found) => expect(storedRequests(joinRequests(typed))).toEqual(found));
