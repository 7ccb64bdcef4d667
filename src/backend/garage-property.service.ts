import { Injectable } from '@angular/core';
import { mixin } from './backend-service';
import { changedProperties, type GarageProperties, toGarageProperties } from './garage-properties';
import { GARAGE_PROPERTY_NAMES } from './garage-property-names';
import { Garages } from './garages';

/** Windows stay open for weeks, so the settings are loaded again after an hour. */
const HOUR = 3_600_000;

/** The settings of the current garage. All pages share them, and they are requested once an hour. */
@Injectable({ providedIn: 'root' })
export class GaragePropertyService extends mixin(Garages) {
  private loaded?: { garageId: number; properties: GarageProperties };
  private cached?: { garageId: number; properties: Promise<GarageProperties>; requestedAt: number };

  /**
   * The settings as they were last loaded. Pages render with them at once, and don't change while the user is working when newer settings
   * arrive.
   */
  get latest(): GarageProperties | undefined {
    return this.loaded?.garageId === this.garageId ? this.loaded?.properties : undefined;
  }

  /** Returns a copy that a page may edit. With `fresh`, the settings are always loaded from the backend. */
  async getGarageProperties(fresh = false): Promise<GarageProperties> {
    const garageId = this.garageId!;
    // `!this.cached` is needed, because `garageId` is undefined, too, if the user has signed out meanwhile
    if (fresh || !this.cached || this.cached.garageId !== garageId || Date.now() - this.cached.requestedAt > HOUR) {
      const properties = this.getGaragePropertyByNames(garageId, Object.values(GARAGE_PROPERTY_NAMES)).then(toGarageProperties);
      this.cache(garageId, properties);
    }
    return { ...(await this.cached!.properties) };
  }

  /** Sends the changed settings and returns the settings that are stored now. Pass them as `stored` at the next call. */
  async saveGarageProperties(stored: GarageProperties, edited: GarageProperties): Promise<GarageProperties> {
    const garageId = this.garageId!;
    await this.createAndUpdateMultipleGarageProperty(garageId, changedProperties(stored, edited, garageId));
    this.cache(garageId, Promise.resolve({ ...edited }));
    return { ...edited };
  }

  private readonly cache = (garageId: number, properties: Promise<GarageProperties>) => {
    const entry = { garageId, properties, requestedAt: Date.now() };
    this.cached = entry;
    properties.then(
      (loaded) => {
        if (this.cached === entry) this.loaded = { garageId, properties: loaded };
      },
      () => {
        if (this.cached === entry) this.cached = undefined;
      },
    );
  };
}
