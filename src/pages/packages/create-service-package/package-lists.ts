import { inject, Injectable, signal } from '@angular/core';
import { StorageService } from '#core/session/session';
import { GarageService } from '#backend/garage.service';

/** A list that is asked for once, and again as long as it couldn't be loaded. */
class NeededList<T> {
  readonly rows = signal<readonly T[]>([]);
  private asked?: Promise<readonly T[]>;

  constructor(private readonly load: () => Promise<readonly T[]>) {}

  async get(): Promise<readonly T[]> {
    this.asked ??= this.load().then((rows) => {
      this.rows.set(rows);
      return rows;
    });
    try {
      await this.asked;
    } catch (error) {
      this.asked = undefined;
      throw error;
    }
    return this.rows();
  }

  /** Somebody may have changed it. */
  async reload(): Promise<void> {
    this.asked = undefined;
    await this.get();
  }
}

/** What the members of a package are chosen from. */
@Injectable()
export class PackageLists {
  private readonly service = inject(GarageService);
  private readonly garageId = inject(StorageService).garage.garage_id;

  readonly taxes = new NeededList(() => this.service.getGarageTaxCategories());
  readonly types = new NeededList(() => this.service.getGaragePackageTypes(this.garageId));
  readonly classes = new NeededList(() => this.service.getVehicleClassWithModelId());
}
