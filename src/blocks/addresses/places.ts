import { withQuery, type Query } from '#core/backend/address';
import { settings } from '#core/backend/settings';
import { latinDigits } from '#core/words/text';

export interface Position {
  lat: number;
  lng: number;
}
export interface Place extends Position {
  /** The address as text, as the search service returns it. */
  address: string;
}

/** The coordinates are appended. */
const GOOGLE_MAP_DIRECTION_URL = 'https://www.google.com/maps/dir/?api=1&destination=';

/** The format of stored positions: latitude first, such as "12.97,77.59". */
export const formatPosition = ({ lat, lng }: Position) => `${lat},${lng}`;
export const directionsTo = (position: Position) => GOOGLE_MAP_DIRECTION_URL + formatPosition(position);

/** Parses coordinates that the user typed or pasted. Accepts Arabic digits and separators. */
export function positionOf(typed = ''): Position | undefined {
  const numbers = latinDigits(typed)
    .replaceAll('٫', '.')
    .trim()
    .split(/\s*[,،;]\s*|\s+/);
  const [lat, lng] = numbers.map((number) => (/^-?\d+(\.\d+)?$/.test(number) ? Number(number) : NaN)) as [number, number?];
  return numbers.length === 2 && Math.abs(lat) <= 90 && Math.abs(lng!) <= 180 ? { lat, lng: lng! } : undefined;
}

interface SearchResult {
  display_name: string;
  lat: string;
  lon: string;
}
const TIMEOUT_MS = 10_000;
const placeOf = ({ display_name, lat, lon }: SearchResult): Place => ({ address: display_name, lat: Number(lat), lng: Number(lon) });

/** Undefined if the service fails. The user can still type the address. */
async function request<T>(path: string, query: Query): Promise<T | undefined> {
  try {
    const url = settings.PLACE_SEARCH_URL + withQuery(path, { ...query, format: 'jsonv2' });
    const response = await fetch(url, { signal: AbortSignal.timeout(TIMEOUT_MS) });
    return response.ok ? ((await response.json()) as T) : undefined;
  } catch {
    return undefined;
  }
}

/** The search service for places, if one is configured. */
export const places = {
  get isAvailable() {
    return !!settings.PLACE_SEARCH_URL;
  },
  async find(text: string): Promise<Place[]> {
    return ((await request<SearchResult[]>('search', { q: text })) ?? []).map(placeOf);
  },
  async at({ lat, lng }: Position): Promise<Place | undefined> {
    const found = await request<Partial<SearchResult>>('reverse', { lat, lon: lng });
    return found?.display_name ? placeOf(found as SearchResult) : undefined;
  },
};
