import { address, type Query } from '#core/backend/address';
import { settings } from '#core/backend/settings';
import { latinDigits } from '#core/words/text';

export interface Position {
  lat: number;
  lng: number;
}
export interface Place extends Position {
  /** As the search service writes it. */
  address: string;
}

/** Directions to the position that is written behind it. */
const GOOGLE_MAP_DIRECTION_URL = 'https://www.google.com/maps/dir/?api=1&destination=';

/** As records keep a position: latitude first. */
export const written = ({ lat, lng }: Position) => `${lat},${lng}`;
export const directionsTo = (position: Position) => GOOGLE_MAP_DIRECTION_URL + written(position);

/** A position as people type or paste it, also with an Arabic keyboard. */
export function positionOf(typed = ''): Position | undefined {
  const numbers = latinDigits(typed)
    .replaceAll('٫', '.')
    .trim()
    .split(/\s*[,،;]\s*|\s+/);
  const [lat, lng] = numbers.map((number) => (/^-?\d+(\.\d+)?$/.test(number) ? Number(number) : NaN)) as [number, number?];
  return numbers.length === 2 && Math.abs(lat) <= 90 && Math.abs(lng!) <= 180 ? { lat, lng: lng! } : undefined;
}

interface Found {
  display_name: string;
  lat: string;
  lon: string;
}
const TIMEOUT_MS = 10_000;
const placeOf = ({ display_name, lat, lon }: Found): Place => ({ address: display_name, lat: Number(lat), lng: Number(lon) });

/** Undefined when the service fails: the address can still be typed. */
async function ask<T>(path: string, query: Query): Promise<T | undefined> {
  try {
    const url = settings.PLACE_SEARCH_URL + address(path, { ...query, format: 'jsonv2' });
    const answer = await fetch(url, { signal: AbortSignal.timeout(TIMEOUT_MS) });
    return answer.ok ? ((await answer.json()) as T) : undefined;
  } catch {
    return undefined;
  }
}

/** What the search service knows of places. */
export const places = {
  get areKnown() {
    return !!settings.PLACE_SEARCH_URL;
  },
  async find(text: string): Promise<Place[]> {
    return ((await ask<Found[]>('search', { q: text })) ?? []).map(placeOf);
  },
  async at({ lat, lng }: Position): Promise<Place | undefined> {
    const found = await ask<Partial<Found>>('reverse', { lat, lon: lng });
    return found?.display_name ? placeOf(found as Found) : undefined;
  },
};
