import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import { AmountComponent } from '#blocks/money/amount.component';
import { balance, type Sums } from './accounts';

/** The balance of the period, in the footer of the page. */
@Component({
  selector: 'app-balance',
  imports: [AmountComponent, IonButton, IonFooter, IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    :host {
      display: contents;
    }
    .vm-foot {
      display: flex;
      /* sums of millions are shown below each other on a phone */
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: 4px 16px;
      min-height: 84px;
    }
    .vm-stack {
      margin-inline-start: auto;
    }
    dl {
      display: grid;
      grid-template-columns: repeat(3, auto);
      gap: 0 8px;
      margin: 0;
      font-size: var(--vm-13);
    }
    dt {
      grid-column: 1;
    }
    dd {
      margin: 0;
      text-align: end;
    }
    .whole {
      grid-column: 1 / -1;
      text-align: start;
    }
    .net {
      display: flex;
      align-items: center;
      gap: 4px;
    }
  `,
  template: `
    @let sum = result();
    <ion-footer>
      <section class="vm-foot" [attr.aria-label]="t('Net')">
        <dl>
          <dt>{{ t('Income') }}</dt>
          <dd><app-amount class="vm-paid" [of]="sum?.income" /></dd>
          <dt>{{ t('Expense') }}</dt>
          <dd><app-amount [of]="sum?.paid" /></dd>
          <dt>{{ t('Payable') }}</dt>
          <dd><app-amount class="vm-due" [of]="sum?.due" /></dd>
          <dd>({{ t('Credit') }})</dd>
          @if (sum?.overpaid; as overpaid) {
            <dd class="whole">{{ t('Overpaid') }} <app-amount [of]="overpaid" /></dd>
          }
        </dl>
        @if (failed()) {
          <ion-button fill="outline" (click)="again.emit()"><ion-icon slot="start" name="refresh" />{{ t('Try again') }}</ion-button>
        } @else {
          <div class="vm-stack vm-end">
            <b>{{ t('Net') }}</b>
            @if (sum) {
              <span class="net">
                @if (sum.net < 0) {
                  <ion-icon class="vm-due" name="arrow-down" [attr.aria-label]="t('More was paid than received')" />
                } @else if (sum.net > 0) {
                  <ion-icon class="vm-paid" name="arrow-up" [attr.aria-label]="t('More was received than paid')" />
                }
                <app-amount class="vm-total" [of]="sum.net" />
              </span>
            }
          </div>
        }
      </section>
    </ion-footer>
  `,
})
export class BalanceComponent {
  readonly t = t;
  /** Undefined until all sums are loaded. */
  readonly sums = input.required<Sums | undefined>();
  readonly failed = input(false);
  readonly again = output();
  readonly result = computed(() => {
    const sums = this.sums();
    return sums && balance(sums);
  });
}
