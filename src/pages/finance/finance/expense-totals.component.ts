import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { ExpenseSummary } from '#backend/ledgers';
import { AmountComponent } from '#blocks/money/amount.component';

/** The totals of the listed expenses, with a legend for the colours. */
@Component({
  selector: 'app-expense-totals',
  imports: [AmountComponent, IonCard],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    :host {
      display: block;
    }
    .key {
      display: flex;
      flex-wrap: wrap;
      gap: 4px 16px;
      padding: 8px var(--vm-pad);
    }
    i {
      width: 10px;
      height: 10px;
      background: var(--c);
    }
  `,
  template: `
    <ion-card>
      <div class="vm-cells" style="--cols: 2">
        <span class="vm-fact"
          ><small>{{ t('Paid') }}</small
          ><app-amount class="vm-sum vm-paid" [of]="totals().total_paid"
        /></span>
        <span class="vm-fact"
          ><small>{{ t('Due') }}</small
          ><app-amount class="vm-sum vm-due" [of]="totals().total_due"
        /></span>
      </div>
      @if (totals().total_from_credit; as amount) {
        <div class="key">
          <span class="vm-pair">{{ t('From vendor credit') }} <app-amount class="vm-paid" [of]="amount" /></span>
        </div>
      }
      <div class="key vm-label">
        @for (state of key; track state.label) {
          <span class="vm-pair"><i [style.--c]="state.colour"></i>{{ t(state.label) }}</span>
        }
      </div>
    </ion-card>
  `,
})
export class ExpenseTotalsComponent {
  readonly t = t;
  readonly totals = input.required<ExpenseSummary>();
  readonly key = [
    { colour: 'var(--vm-green)', label: text('Paid') },
    { colour: 'var(--vm-orange)', label: text('Partly paid') },
    { colour: 'var(--vm-danger)', label: text('On credit') },
  ];
}
