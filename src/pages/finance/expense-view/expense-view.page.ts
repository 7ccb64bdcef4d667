import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { type ExpenseEntry, FinanceService } from '#backend/ledgers';
import { AmountComponent } from '#blocks/money/amount.component';
import { round } from '#rules/money/rounding';
import { ExpenseListComponent } from '../expense-list.component';

/** Lists the expenses for an order. */
@Component({
  imports: [AmountComponent, ExpenseListComponent, HeaderComponent, IonContent, IonIcon],
  styles: `
    .vm-pair {
      margin-inline-end: var(--vm-pad);
    }
  `,
  template: `
    <app-header [headerTitle]="t('Order expense')">
      @if (total()) {
        <span class="vm-pair">{{ t('Total') }}: <app-amount class="vm-sum" [of]="total()" /></span>
      }
    </app-header>
    <ion-content>
      @if (expenses().length) {
        <app-expense-list isNumbered [expenses]="expenses()" />
      } @else {
        <div class="vm-state" role="status">
          <ion-icon name="close" />
          <b>{{ t('Order expense not found') }}</b>
        </div>
      }
    </ion-content>
  `,
})
export default class ExpenseViewPage {
  private readonly finance = inject(FinanceService);
  private readonly garage = inject(StorageService).get('GARAGE_INFO');
  readonly page = pageRef<PageParams['ExpenseViewPage']>();
  readonly t = t;

  readonly expenses = signal<readonly ExpenseEntry[]>(this.page.params.expenseData ?? []);
  readonly total = computed(() => round(this.expenses().reduce((sum, { amount }) => sum + amount, 0)));

  private hasBeenShown = false;
  /** The user may have edited, paid or cancelled an expense on another page. */
  ionViewWillEnter(): void {
    if (this.hasBeenShown) void this.reload();
    this.hasBeenShown = true;
  }

  private readonly reload = userAction(async () => {
    const { ro_external_order_id } = this.page.params.expenseData?.[0] ?? {};
    if (!ro_external_order_id) return;
    const { expenses } = await this.finance.getGarageExpensesV3(this.garage!.garage_id, { ro_external_order_id });
    this.expenses.set(expenses);
  });
}
