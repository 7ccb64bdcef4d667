import { inject, Injectable } from '@angular/core';
import type { Garage } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { StartBackendService } from '#backend/start.service';

/** The branches whose figures a garage may see. */
@Injectable({ providedIn: 'root' })
export class OutletsService {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);

  /** The branches of the group if this garage is the head office, followed by this garage. */
  async getGarageOutlets(): Promise<Garage[]> {
    const garage = this.storage.garage;
    const { garage_id, group_id, head_office } = garage;
    return [...(group_id && head_office ? await this.backend.getGarageGroupByGarageId(garage_id, group_id) : []), garage];
  }
}
