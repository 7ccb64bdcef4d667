import { inject, Injectable } from '@angular/core';
import { SheetState } from '../sheet-state';
import { SheetStore } from '../sheet-store';
import { Decisions } from './decisions';

/** The decisions on the sheet that the page shows. */
@Injectable()
export class DecisionsService extends Decisions {
  constructor() {
    const state = inject(SheetState);
    const store = inject(SheetStore);
    super({
      items: (id) => state.itemsOf(id),
      change: (id, items) => state.change(id, { items }),
      send: (id, decided) => store.decide(id, decided),
    });
  }
}
