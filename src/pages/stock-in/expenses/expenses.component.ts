import { Component, computed, inject, input, model } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { TaxCategory } from '#backend/lists';
import { AmountComponent } from '#blocks/money/amount.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { formatAmount } from '#rules/money/rounding';
import { expenseAmounts, newExpense, NON_TAXABLE, sumOfExpenses, type ExpenseRow } from '#rules/stock-in/expenses';
import { expenseHeadPicker } from '#pages/finance/dialogs';
import { itemPicker } from '#blocks/pickers/dialogs';

/** Edits the costs of a purchase other than its parts, such as freight. */
@Component({
  selector: 'app-purchase-expenses',
  imports: [AmountComponent, IonButton, IonCard, IonIcon, NumberFieldDirective],
  templateUrl: './expenses.component.html',
  styleUrl: './expenses.component.css',
})
export class PurchaseExpensesComponent {
  private readonly dialogs = inject(DialogService);
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly amountsOf = expenseAmounts;

  readonly expenses = model.required<readonly ExpenseRow[]>();
  /** The garage's tax categories. */
  readonly taxes = input.required<readonly TaxCategory[]>();
  readonly isTaxed = input.required<boolean>();
  readonly total = computed(() => sumOfExpenses(this.expenses(), this.isTaxed()).total);

  add = userAction(async () => {
    const head = await this.dialogs.open(expenseHeadPicker, {});
    if (head) this.expenses.update((rows) => [...rows, newExpense(rows, head.expense_head_name)]);
  });

  chooseHead = userAction(async (row: ExpenseRow) => {
    const head = await this.dialogs.open(expenseHeadPicker, { selectedExpenseHeadName: row.head });
    if (head) this.change(row, { head: head.expense_head_name });
  });

  chooseTax = userAction(async (row: ExpenseRow) => {
    const taxes = [...this.taxes(), NON_TAXABLE];
    const displayData = taxes.map(({ tax_category_id: value, tax_name, total_value }) => ({
      value,
      displayName: value ? `${tax_name} ${total_value} %` : t(tax_name),
    }));
    const selectedValues = displayData.filter(({ value }) => value === row.tax?.tax_category_id);
    const answer = await this.dialogs.open(itemPicker, { screenClass: t('Select tax'), displayData, selectedValues });
    const tax = taxes.find(({ tax_category_id }) => tax_category_id === answer?.selectedEntry[0]?.value);
    if (tax) this.change(row, { tax });
  });

  change({ key }: ExpenseRow, changes: Partial<ExpenseRow>): void {
    this.expenses.update((rows) => rows.map((row) => (row.key === key ? { ...row, ...changes } : row)));
  }

  remove({ key }: ExpenseRow): void {
    this.expenses.update((rows) => rows.filter((row) => row.key !== key));
  }
}
