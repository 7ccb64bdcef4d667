import { inject, Injectable } from '@angular/core';
import { InspectionService } from '../../../../backend/inspections';
import { itemsToSend } from '../sheet';
import { SheetState } from '../sheet-state';
import { Decisions } from './decisions';

/** Of the sheet that the page shows. */
@Injectable()
export class DecisionsService extends Decisions {
  constructor() {
    const state = inject(SheetState);
    const inspections = inject(InspectionService);
    const checkpoints = () => state.sections().flatMap((section) => section.checkpoints);
    super({
      items: (id) => checkpoints().find((one) => one.id === id)?.items ?? [],
      change: (id, items) => state.change(id, { items }),
      send: async (id, items) => {
        await inspections.updateInspectionTask({ inspection_task_item_map: itemsToSend(items) }, id);
        state.settle(id, { items });
      },
    });
  }
}
