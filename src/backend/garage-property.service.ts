import { Injectable } from '@angular/core';
import { offers } from './backend-service';
import { changedProperties, type GarageProperties, toGarageProperties } from './garage-properties';
import { GARAGE_PROPERTY_NAMES } from './garage-property-names';
import { Garages } from './garages';

/** After an hour the settings are read again: windows lie open for weeks. */
const HOUR = 3_600_000;

/** The switches and settings of the present garage, asked for once an hour for all pages. */
@Injectable({ providedIn: 'root' })
export class GaragePropertyService extends offers(Garages) {
  private read?: { garageId: number; properties: GarageProperties };
  private known?: { garageId: number; properties: Promise<GarageProperties>; asked: number };

  /** As they were read last: a page is drawn with them, and doesn't change under somebody's finger when they come anew. */
  get latest(): GarageProperties | undefined {
    return this.read?.garageId === this.garageId ? this.read?.properties : undefined;
  }

  /** A copy that a page may edit. `fresh`: as they are stored now. */
  async getGarageProperties(fresh = false): Promise<GarageProperties> {
    const garageId = this.garageId!;
    // signed out meanwhile, there is neither a garage nor what is known of it
    if (fresh || !this.known || this.known.garageId !== garageId || Date.now() - this.known.asked > HOUR) {
      const requested = this.getGaragePropertyByNames(garageId, Object.values(GARAGE_PROPERTY_NAMES)).then(toGarageProperties);
      this.keep(garageId, requested);
    }
    return { ...(await this.known!.properties) };
  }

  /** Sends what was changed and gives what is stored now: the next changes count from there. */
  async saveGarageProperties(stored: GarageProperties, edited: GarageProperties): Promise<GarageProperties> {
    const garageId = this.garageId!;
    await this.createAndUpdateMultipleGarageProperty(garageId, changedProperties(stored, edited, garageId));
    this.keep(garageId, Promise.resolve({ ...edited }));
    return { ...edited };
  }

  private readonly keep = (garageId: number, properties: Promise<GarageProperties>) => {
    const existing = { garageId, properties, asked: Date.now() };
    this.known = existing;
    properties.then(
      (read) => {
        if (this.known === existing) this.read = { garageId, properties: read };
      },
      () => {
        if (this.known === existing) this.known = undefined;
      },
    );
  };
}
