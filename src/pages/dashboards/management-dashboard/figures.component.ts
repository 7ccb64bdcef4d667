import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { DashboardStats } from '#backend/reports';
import { AmountComponent } from '#blocks/money/amount.component';
import { CARDS, isLoaded } from './statistics';

/** Shows the figures of today next to those of the current month. */
@Component({
  selector: 'app-figures',
  imports: [AmountComponent, IonIcon, IonSpinner, NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-cards', style: 'align-items: stretch' },
  styles: `
    .vm-card {
      display: flex;
      flex-direction: column;
      cursor: auto;
    }
    .vm-cells {
      flex: 1;
    }
    .vm-head {
      gap: 8px;
      padding-inline-end: var(--vm-pad);
    }
    .vm-head > ion-icon {
      font-size: 24px;
    }
    .vm-head > ion-spinner {
      width: 20px;
      height: 20px;
    }
    .vm-fact {
      container-type: inline-size;
    }
    /* room for a hundred millions */
    .vm-total {
      font-size: clamp(var(--vm-15), 12cqi, var(--vm-22));
    }
    dl {
      display: grid;
      gap: 2px;
      margin: 4px 0 0;
      font-size: var(--vm-13);
    }
    /* a large amount goes under its label */
    dl > div {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      column-gap: 8px;
    }
    dt {
      color: var(--vm-muted);
    }
    dd {
      margin: 0;
      margin-inline-start: auto;
    }
  `,
  template: `
    @for (card of cards; track card.title) {
      <section class="vm-card" [attr.aria-label]="t(card.title)">
        <div class="vm-head">
          <ion-icon [name]="card.icon" />
          <h2>{{ t(card.title) }}</h2>
          @if (isLoading() && !isLoaded(card, today(), month())) {
            <ion-spinner class="vm-late" role="status" [attr.aria-label]="t('Loading...')" />
          }
          @if (card.now; as now) {
            <span class="vm-pair">
              <span class="vm-label">{{ t(now.label) }}</span>
              <b><ng-container *ngTemplateOutlet="value; context: { $implicit: now, stats: today() }" /></b>
            </span>
          }
        </div>
        <div class="vm-cells" style="--cols: 2">
          @for (period of periods(); track period.name) {
            <div class="vm-fact">
              <small>{{ t(period.name) }}</small>
              @if (card.total; as total) {
                <span class="vm-total"><ng-container *ngTemplateOutlet="value; context: { $implicit: total, stats: period.stats }" /></span>
              }
              @if (card.details) {
                <dl>
                  @for (figure of card.details; track figure.label) {
                    <div>
                      <dt>{{ t(figure.label) }}</dt>
                      <dd><ng-container *ngTemplateOutlet="value; context: { $implicit: figure, stats: period.stats }" /></dd>
                    </div>
                  }
                </dl>
              }
            </div>
          }
        </div>
      </section>
    }
    <ng-template #value let-figure let-stats="stats">
      @let amount = figure.of(stats);
      @if (amount === undefined) {
        {{ isLoading() ? '…' : '–' }}
      } @else if (figure.isCount) {
        {{ amount }}
      } @else {
        <app-amount [of]="amount" />
      }
    </ng-template>
  `,
})
export class FiguresComponent {
  readonly today = input.required<DashboardStats>();
  readonly month = input.required<DashboardStats>();
  /** Whether some figures are still loading. */
  readonly isLoading = input(false);
  readonly t = t;
  readonly isLoaded = isLoaded;
  readonly cards = CARDS;
  readonly periods = computed(() => [
    { name: text('Today'), stats: this.today() },
    { name: text('Month to date'), stats: this.month() },
  ]);
}
