import { inject, Injectable } from '@angular/core';
import { NavigationService } from '#core/pages/navigation';
import type { ExpenseEntry } from '#backend/ledgers';
import { isPartPurchase } from '#rules/expenses/expenses';

@Injectable({ providedIn: 'root' })
export class ExpensePagesService {
  private readonly navigation = inject(NavigationService);

  /** Opens the page where an expense is shown, changed and paid. */
  open(expense_data: ExpenseEntry): Promise<void> {
    return this.navigation.push(isPartPurchase(expense_data) ? 'AddPartExpensePage' : 'AddNewExpanse', { mode: 'EDIT', expense_data });
  }
}
