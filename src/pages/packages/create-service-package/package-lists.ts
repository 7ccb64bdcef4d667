import { inject, Injectable, signal } from '@angular/core';
import { StorageService } from '#core/session/session';
import { GarageService } from '#backend/garage.service';

/** A list that is loaded only once. If that fails, the next call tries again. */
class CachedList<T> {
  readonly rows = signal<readonly T[]>([]);
  private loading?: Promise<readonly T[]>;

  constructor(private readonly load: () => Promise<readonly T[]>) {}

  async get(): Promise<readonly T[]> {
    this.loading ??= this.load().then((rows) => {
      this.rows.set(rows);
      return rows;
    });
    try {
      await this.loading;
    } catch (error) {
      this.loading = undefined;
      throw error;
    }
    return this.rows();
  }

  /** Loads the list again, because it may have changed. */
  async reload(): Promise<void> {
    this.loading = undefined;
    await this.get();
  }
}

/** The lists from which the user chooses the values of a package. */
@Injectable()
export class PackageLists {
  private readonly service = inject(GarageService);
  private readonly garageId = inject(StorageService).garage.garage_id;

  readonly taxes = new CachedList(() => this.service.getGarageTaxCategories());
  readonly types = new CachedList(() => this.service.getGaragePackageTypes(this.garageId));
  readonly classes = new CachedList(() => this.service.getVehicleClassWithModelId());
}
