import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { t } from '#core/words/translation';
import { AmountComponent } from '#blocks/money/amount.component';
import { purchaseDue } from '#rules/vendors/due';

/** The total of an expense, the paid amount and the amount due. */
@Component({
  selector: 'app-expense-figures',
  imports: [AmountComponent, IonCard],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    /* small enough for three amounts of eight digits next to each other on a phone */
    .vm-sum {
      font-size: var(--vm-15);
    }
  `,
  template: `
    <ion-card>
      <div class="vm-cells" style="--cols: 3">
        <span class="vm-fact"
          ><small>{{ t('Total') }}</small
          ><app-amount class="vm-sum" [of]="amount()"
        /></span>
        <span class="vm-fact"
          ><small>{{ t('Paid') }}</small
          ><app-amount class="vm-sum vm-paid" [of]="paid()"
        /></span>
        <span class="vm-fact"
          ><small>{{ t(isOverpaid() ? 'Overpaid' : 'Due') }}</small
          ><app-amount class="vm-sum" [class.vm-due]="due()" [of]="isOverpaid() ? -due()! : due()"
        /></span>
      </div>
    </ion-card>
  `,
})
export class ExpenseFiguresComponent {
  readonly t = t;
  readonly amount = input.required<number>();
  /** Undefined until it is loaded. Then the amount due is unknown, too. */
  readonly paid = input.required<number | undefined>();
  readonly due = computed(() => {
    const paid_amount = this.paid();
    return paid_amount === undefined ? undefined : purchaseDue({ amount: this.amount(), paid_amount });
  });
  readonly isOverpaid = computed(() => (this.due() ?? 0) < 0);
}
