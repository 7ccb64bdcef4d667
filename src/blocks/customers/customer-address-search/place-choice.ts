import { signal } from '@angular/core';
import { directionsTo, type Place, type places, type Position, positionOf, formatPosition } from '#blocks/addresses/places';
import type { Address } from '#rules/addresses/address';

export type ChosenPlace = Pick<Address, 'line' | 'geo_coordinates' | 'map_url'>;

/** The place that the user is choosing. Without a search service, the typed text is the address. */
export class PlaceChoice {
  /** The text in the search field. */
  readonly query = signal('');
  readonly suggestions = signal<readonly Place[]>([]);
  /** The address of the chosen place. Undefined until a place is chosen. */
  readonly address = signal<string | undefined>(undefined);
  /** The coordinates as text, typed by the user or taken from the chosen place. */
  readonly coordinates = signal('');
  private latestRequest = 0;

  constructor(
    private readonly service: typeof places,
    { address = '', geo_coordinates = '' }: { address?: string; geo_coordinates?: string },
  ) {
    this.query.set(address);
    this.coordinates.set(geo_coordinates);
    if (geo_coordinates || !service.isAvailable) this.address.set(address);
    else if (address) void this.searchFirst(address);
  }

  private async searchFirst(text: string): Promise<void> {
    const [first] = (await this.search(text)) ?? [];
    if (first) this.choose(first);
  }

  /** Undefined if the user has searched for something else or chosen a place meanwhile. */
  async search(text: string): Promise<readonly Place[] | undefined> {
    const request = ++this.latestRequest;
    this.query.set(text);
    const found = text ? await this.service.find(text) : [];
    if (request !== this.latestRequest) return undefined;
    this.suggestions.set(found);
    return found;
  }

  choose(place: Place): void {
    this.latestRequest++;
    this.suggestions.set([]);
    this.query.set(place.address);
    this.address.set(place.address);
    this.coordinates.set(formatPosition(place));
  }

  /** Chooses the place at this position. If the service finds none, the previous choice stays. */
  async moveTo(position: Position): Promise<void> {
    if (!this.service.isAvailable) return this.coordinates.set(formatPosition(position));
    const request = ++this.latestRequest;
    const place = await this.service.at(position);
    if (place && request === this.latestRequest) this.choose(place);
  }

  get isValid(): boolean {
    return !this.coordinates().trim() || !!positionOf(this.coordinates());
  }

  /** Undefined until a place is chosen. */
  get chosen(): ChosenPlace | undefined {
    const position = positionOf(this.coordinates());
    const line = this.address() ?? (position && this.query());
    if (line === undefined) return undefined;
    return { line, geo_coordinates: position ? formatPosition(position) : '', map_url: position ? directionsTo(position) : '' };
  }
}
