import { inject, Injectable } from '@angular/core';
import type { Garage } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { StartBackendService } from '#backend/start.service';

/** The branches that a garage may see the figures of. */
@Injectable({ providedIn: 'root' })
export class OutletsService {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);

  /** The branches of the garage's group, when it is the head office. The own one stands last. */
  async getGarageOutlets(): Promise<Garage[]> {
    const garage = this.storage.garage;
    const { garage_id, group_id, head_office } = garage;
    return [...(group_id && head_office ? await this.backend.getGarageGroupByGarageId(garage_id, group_id) : []), garage];
  }
}
