import { signal } from '@angular/core';
import { directionsTo, type Place, type places, type Position, positionOf, written } from '#blocks/addresses/places';
import type { Address } from '#rules/addresses/address';

export type ChosenPlace = Pick<Address, 'line' | 'geo_coordinates' | 'map_url'>;

/** The place that is being looked for. Without a search service what is typed is the address itself. */
export class PlaceChoice {
  /** What stands in the search field. */
  readonly query = signal('');
  readonly suggestions = signal<readonly Place[]>([]);
  /** The address of the chosen place. */
  readonly address = signal<string | undefined>(undefined);
  /** As they were typed or found. */
  readonly coordinates = signal('');
  private asked = 0;

  constructor(
    private readonly service: typeof places,
    { address = '', geo_coordinates = '' }: { address?: string; geo_coordinates?: string },
  ) {
    this.query.set(address);
    this.coordinates.set(geo_coordinates);
    if (geo_coordinates || !service.areKnown) this.address.set(address);
    else if (address) void this.searchFirst(address);
  }

  private async searchFirst(text: string): Promise<void> {
    const [first] = (await this.search(text)) ?? [];
    if (first) this.choose(first);
  }

  /** Undefined when something else was searched for or chosen meanwhile. */
  async search(text: string): Promise<readonly Place[] | undefined> {
    const requested = ++this.asked;
    this.query.set(text);
    const found = text ? await this.service.find(text) : [];
    if (requested !== this.asked) return undefined;
    this.suggestions.set(found);
    return found;
  }

  choose(place: Place): void {
    this.asked++;
    this.suggestions.set([]);
    this.query.set(place.address);
    this.address.set(place.address);
    this.coordinates.set(written(place));
  }

  /** Takes what stands at this position. Where nothing is known to stand, the former place remains the chosen one. */
  async moveTo(position: Position): Promise<void> {
    if (!this.service.areKnown) return this.coordinates.set(written(position));
    const requested = ++this.asked;
    const place = await this.service.at(position);
    if (place && requested === this.asked) this.choose(place);
  }

  get isValid(): boolean {
    return !this.coordinates().trim() || !!positionOf(this.coordinates());
  }

  /** Undefined while nothing was chosen. */
  get chosen(): ChosenPlace | undefined {
    const position = positionOf(this.coordinates());
    const line = this.address() ?? (position && this.query());
    if (line === undefined) return undefined;
    return { line, geo_coordinates: position ? written(position) : '', map_url: position ? directionsTo(position) : '' };
  }
}
