import { inject, Injectable } from '@angular/core';
import { SheetState } from '../sheet-state';
import { SheetStore } from '../sheet-store';
import { Decisions } from './decisions';

/** The customer's decisions on the proposed items of the inspection that the page shows. */
@Injectable()
export class DecisionsService extends Decisions {
  constructor() {
    const state = inject(SheetState);
    const store = inject(SheetStore);
    super({
      items: (checkpointId) => state.itemsOf(checkpointId),
      change: (checkpointId, items) => state.change(checkpointId, { items }),
      send: (checkpointId, decided) => store.decide(checkpointId, decided),
    });
  }
}
