import { afterEach, expect, it, vi } from 'vitest';
import { settings } from '#core/backend/settings';
import { directionsTo, places, type Position, positionOf } from './places';

afterEach(() => vi.unstubAllGlobals());

it.each<[string, Position?]>([
  ['12.5,77.25', { lat: 12.5, lng: 77.25 }],
  [' 12.5, -77.25 ', { lat: 12.5, lng: -77.25 }],
  ['24.7136 46.6753', { lat: 24.7136, lng: 46.6753 }],
  ['٢٤٫٧١٣٦، ٤٦٫٦٧٥٣', { lat: 24.7136, lng: 46.6753 }],
  ...['', '12.5', '12.5,', '91,10', '10,181', '1,2,3', '12 Main Road', '0x10,5'].map((typed): [string] => [typed]),
])('reads "%s" as the position %j', (typed, position) => expect(positionOf(typed)).toEqual(position));

it('links to directions on the map', () => expect(directionsTo({ lat: 12.5, lng: 77.25 })).toMatch(/\?api=1&destination=12\.5,77\.25$/));

it('sends the whole search text, and escapes characters that could change the request', async () => {
  vi.spyOn(settings, 'PLACE_SEARCH_URL', 'get').mockReturnValue('https://places.example/');
  const fetch = vi.fn().mockResolvedValue(Response.json([{ display_name: 'طريق الملك', lat: '24.7', lon: '46.6' }]));
  vi.stubGlobal('fetch', fetch);
  expect(await places.find('A&B #1?format=xml')).toEqual([{ address: 'طريق الملك', lat: 24.7, lng: 46.6 }]);
  expect(fetch.mock.calls[0]![0]).toBe('https://places.example/search?q=A%26B%20%231%3Fformat%3Dxml&format=jsonv2');

  fetch.mockResolvedValue(Response.json({ error: 'Unable to geocode' }));
  expect(await places.at({ lat: 0, lng: 0 })).toBeUndefined();
  fetch.mockRejectedValue(new TypeError('offline'));
  expect(await places.find('Main Road')).toEqual([]);
});
