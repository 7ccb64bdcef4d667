import { expect, it, vi } from 'vitest';
import type { Place, places, Position } from '#blocks/addresses/places';
import { PlaceChoice } from './place-choice';

const mysuru: Place = { address: 'Mysuru, Karnataka', lat: 12.3, lng: 76.65 };
const mandya: Place = { address: 'Mandya, Karnataka', lat: 12.52, lng: 76.9 };
const service = (responses: { find?: Record<string, Promise<Place[]>>; at?: Place }): typeof places => ({
  isAvailable: true,
  find: (text: string) => responses.find?.[text] ?? Promise.resolve([]),
  at: (_: Position) => Promise.resolve(responses.at),
});
const none = { ...service({}), isAvailable: false };

it('selects the first result for the initial address, until the user chooses another one', async () => {
  const choice = new PlaceChoice(service({ find: { mysuru: Promise.resolve([mysuru, mandya]) } }), { address: 'mysuru' });
  expect(choice.chosen).toBeUndefined();
  await vi.waitFor(() => expect(choice.query()).toBe(mysuru.address));
  expect(choice.suggestions()).toEqual([]);
  expect(choice.chosen).toMatchObject({ line: mysuru.address, geo_coordinates: '12.3,76.65' });
  choice.choose(mandya);
  await choice.search('somewhere unknown');
  expect(choice.chosen).toMatchObject({ line: mandya.address, map_url: expect.stringMatching(/=12\.52,76\.9$/) as string });
});

it('ignores the results for a text that the user has changed since', async () => {
  let late!: (found: Place[]) => void;
  const slow = new Promise<Place[]>((done) => (late = done));
  const choice = new PlaceChoice(service({ find: { m: slow, ma: Promise.resolve([mandya]) } }), { address: 'm' });
  await choice.search('ma');
  late([mysuru]);
  await slow;
  expect(choice.suggestions()).toEqual([mandya]);
  expect(choice.chosen).toBeUndefined();
});

it('starts with the stored place, and moves only to places that have an address', async () => {
  const storedPlace = { address: 'Flat 3, near the temple', geo_coordinates: '12.1,76.1' };
  const lost = new PlaceChoice(service({}), storedPlace);
  await lost.moveTo(mandya);
  expect(lost.chosen).toMatchObject({ line: storedPlace.address, geo_coordinates: '12.1,76.1' });
  const found = new PlaceChoice(service({ at: mandya }), storedPlace);
  await found.moveTo({ lat: 12.5, lng: 76.8 });
  expect(found.chosen).toMatchObject({ line: mandya.address, geo_coordinates: '12.52,76.9' });
});

it('keeps the typed address and coordinates if there is no search service', async () => {
  const choice = new PlaceChoice(none, { address: 'Old Road' });
  choice.address.set('12 Main Road');
  expect(choice.chosen).toEqual({ line: '12 Main Road', geo_coordinates: '', map_url: '' });
  await choice.moveTo({ lat: 12.5, lng: 76.8 });
  expect(choice.chosen).toMatchObject({ line: '12 Main Road', geo_coordinates: '12.5,76.8' });
  choice.coordinates.set('12.5,');
  expect(choice.isValid).toBe(false);
});
