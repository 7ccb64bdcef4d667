import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import type { PageKey } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import './icons';

export interface StockDoor {
  page: PageKey;
  icon: string;
  label: string;
  /** In full, where the label is short. */
  title?: string;
  count?: number;
}

/** The ways from an inventory to what changes it. Pages that can't be opened yet are left out. */
@Component({
  selector: 'app-stock-doors',
  imports: [IonCard, IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    :host {
      display: block;
    }
    /* beside an icon and a count a label has no room */
    @media (max-width: 767px) {
      .vm-link {
        flex-wrap: wrap;
        align-content: center;
        gap: 2px 6px;
        padding-block: 6px;
        font-size: var(--vm-12);
      }
      .vm-link > :not(ion-icon, .vm-chip) {
        order: 1;
        flex-basis: 100%;
      }
    }
  `,
  template: `
    <ion-card class="vm-cells" [style.--cols]="doors().length">
      @for (door of doors(); track door.page) {
        <button class="vm-link" [title]="t(door.title ?? door.label)" (click)="open(door.page)">
          <ion-icon [name]="door.icon" />
          <span>{{ t(door.label) }}</span>
          @if (door.count) {
            <span class="vm-chip">{{ door.count }}</span>
          }
        </button>
      }
    </ion-card>
  `,
})
export class StockDoorsComponent {
  private readonly navigation = inject(NavigationService);
  readonly doors = input.required<readonly StockDoor[]>();
  readonly t = t;

  open = userAction((page: PageKey) => this.navigation.push(page));
}
