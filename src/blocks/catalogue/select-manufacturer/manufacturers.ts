import { inject, signal, computed } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { isSameName } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { searchRows, singlePageList } from '#shared/paged-list';
import type { PartManufacturer } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';

/** The manufacturers of parts that the garage has defined. Must be created in an injection context. */
export class Manufacturers {
  private readonly backend = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  private readonly garage_id = inject(StorageService).garage.garage_id;

  readonly list = singlePageList(() => this.backend.getManufacturers(this.garage_id));
  readonly query = signal('');
  readonly shown = computed(() => searchRows(this.list.rows(), this.query(), (partManufacturer) => partManufacturer.manufacturer_name));

  constructor() {
    void this.list.reload();
  }

  /** Clears the search, because a new name may not match it, and reloads the list. */
  showAll(): void {
    this.query.set('');
    void this.list.reload({ keepRows: true });
  }

  async create(manufacturer_name: string): Promise<void> {
    this.checkName(manufacturer_name);
    await this.backend.createManufacturer({ active: true, is_generic: false, garage_id: this.garage_id, manufacturer_name });
    this.showAll();
  }

  async rename({ manufacturer_id, garage_id, active, is_generic, updated_at }: PartManufacturer, manufacturer_name: string): Promise<void> {
    this.checkName(manufacturer_name, manufacturer_id);
    try {
      await this.backend.updateManufacturer({ manufacturer_name, garage_id, active, is_generic, updated_at }, manufacturer_id!);
    } catch (error) {
      void this.list.reload({ keepRows: true });
      throw error;
    }
    this.showAll();
  }

  private checkName(name: string, ownId?: number): void {
    const isTaken = this.list.rows().some((row) => row.manufacturer_id !== ownId && isSameName(row.manufacturer_name, name));
    if (!isTaken) return;
    void this.util.presentToast('This name already exists');
    throw new ReportedError('taken');
  }
}
