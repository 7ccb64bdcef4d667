import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import type { ItemType } from '#backend/value-types';
import { partPicker, servicePicker } from '#pages/pickers/dialogs';
import type { Checkpoint, ProposedItem } from '../sheet';
import { SheetState } from '../sheet-state';
import { DecisionsService } from './decisions.service';
import { withStoredDecision, partRows, serviceRows, withPicked } from './items';
import { ProposedItemComponent, type Stage } from './proposed-item.component';

@Component({
  selector: 'app-proposed-items',
  imports: [ProposedItemComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @for (item of checkpoint().items; track $index) {
      <app-proposed-item
        [item]="item"
        [stage]="stage()"
        [busy]="decisions.isRunning(item)"
        (changed)="replace(item, $event)"
        (decided)="decisions.decide(checkpoint().id, item, $event)"
      />
    }
    @if (stage() === 'filling') {
      <div class="vm-bar">
        <button class="pick" (click)="selectServices()" [disabled]="selectServices.busy()">
          <i class="vm-icon"></i>{{ t('Services') }}
        </button>
        <button class="pick" (click)="selectParts()" [disabled]="selectParts.busy()"><i class="vm-icon"></i>{{ t('Parts') }}</button>
      </div>
    }
  `,
  styles: `
    .vm-bar {
      padding: 4px var(--vm-pad) 12px;
    }
    /* plain buttons, because rendering an ion-button would delay the response to a tap on a light */
    .pick {
      --i: var(--i-addCircle);
      display: flex;
      align-items: center;
      gap: 8px;
      min-height: 48px;
      padding: 0 12px;
      border: 1px solid var(--vm-edge);
      border-radius: var(--vm-radius);
      background: var(--vm-card);
      font: 600 var(--vm-13) var(--vm-font);
      color: inherit;
      touch-action: manipulation;
    }
  `,
})
export class ProposedItemsComponent {
  private readonly dialogs = inject(DialogService);
  private readonly state = inject(SheetState);
  readonly decisions = inject(DecisionsService);
  readonly t = t;

  readonly checkpoint = input.required<Checkpoint>();
  readonly stage = input.required<Stage>();

  selectServices = userAction(async () => {
    const picked = await this.dialogs.open(servicePicker, { ...this.picking(), already_selected: serviceRows(this.checkpoint().items) });
    if (picked) this.take('SERVICE', picked.cart);
  });
  selectParts = userAction(async () => {
    const picked = await this.dialogs.open(partPicker, {
      ...this.picking(),
      already_selected: partRows(this.checkpoint().items),
      isCreateInspection: this.state.situation().hasOrder,
    });
    if (picked) this.take('PART', picked.cart);
  });
  private picking() {
    return { user_car: this.state.vehicle(), customerId: this.state.customer()?.user_id };
  }

  private take(type: ItemType, rows: Parameters<typeof withPicked>[2]): void {
    const { id, items } = this.checkpoint();
    this.state.change(id, { items: withPicked(items, type, rows) });
  }

  replace(item: ProposedItem, changed: ProposedItem): void {
    const { id, items } = this.checkpoint();
    const replacement = withStoredDecision(changed, this.state.storedItemsOf(id));
    this.state.change(id, { items: items.map((proposedItem) => (proposedItem === item ? replacement : proposedItem)) });
  }
}
