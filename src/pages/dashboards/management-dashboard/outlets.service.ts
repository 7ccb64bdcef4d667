import { Injectable } from '@angular/core';
import type { Garage } from '#core/session/records';
import { offers } from '#backend/backend-service';
import { Garages } from '#backend/garages';

/** The branches that a garage may see the figures of. */
@Injectable({ providedIn: 'root' })
export class OutletsService extends offers(Garages) {
  /** The branches of the garage's group, when it is the head office. The own one stands last. */
  async getGarageOutlets(): Promise<Garage[]> {
    const garage = this.garage!;
    const { garage_id, group_id, head_office } = garage;
    return [...(group_id && head_office ? await this.getGarageGroupByGarageId(garage_id, group_id) : []), garage];
  }
}
