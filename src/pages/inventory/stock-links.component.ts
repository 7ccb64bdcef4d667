import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import type { PageKey } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import './icons';

export interface StockLink {
  page: PageKey;
  icon: string;
  label: string;
  /** The full text, if the label is shortened. */
  title?: string;
  count?: number;
}

/** Links from the inventory to pages that change the stock. */
@Component({
  selector: 'app-stock-links',
  imports: [IonCard, IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    :host {
      display: block;
    }
    /* there is no room for a label next to the icon and the count */
    @media (max-width: 767px) {
      .vm-link {
        flex-flow: row wrap;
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
    <ion-card class="vm-cells" [style.--cols]="links().length">
      @for (link of links(); track link.page) {
        <button class="vm-link" [title]="t(link.title ?? link.label)" (click)="open(link.page)">
          <ion-icon [name]="link.icon" />
          <span>{{ t(link.label) }}</span>
          @if (link.count) {
            <span class="vm-chip">{{ link.count }}</span>
          }
        </button>
      }
    </ion-card>
  `,
})
export class StockLinksComponent {
  private readonly navigation = inject(NavigationService);
  readonly links = input.required<readonly StockLink[]>();
  readonly t = t;

  open = userAction((page: PageKey) => this.navigation.push(page));
}
