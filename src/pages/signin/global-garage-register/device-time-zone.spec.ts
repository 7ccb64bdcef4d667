import { expect, it } from 'vitest';
import { deviceTimeZone } from './device-time-zone';

const zones = ['Asia/Kolkata', 'Mars/Olympus', 'Europe/Kyiv', 'Europe/London'].map((value) => ({ time_zone: value, value }));

it.each([
  ['Asia/Calcutta', 'Asia/Kolkata'],
  ['Europe/Kiev', 'Europe/Kyiv'],
  ['Europe/London', 'Europe/London'],
  ['Asia/Tokyo', undefined],
])('for a device in %s, selects %s', (device, selected) => expect(deviceTimeZone(zones, device)).toBe(selected));
