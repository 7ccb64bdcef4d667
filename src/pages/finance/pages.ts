import type { PageTable } from '#core/pages/page-table';
import { ACCOUNTANTS } from '#core/session/roles';
import type { ExpenseEntry } from '#backend/ledgers';
import type { Order } from '#backend/orders';

declare module '#core/pages/page-table' {
  interface PageParams {
    Finance: object;
    AccountBookPage: object;
    AddNewExpanse: { mode?: 'EDIT'; expense_data?: ExpenseEntry; order_data?: Order };
    AddPartExpensePage: { mode?: 'EDIT'; expense_data?: ExpenseEntry; order_data?: Order };
    OutgoingPaymentPage: { expenseData: ExpenseEntry };
    ExpenseViewPage: { expenseData: ExpenseEntry[] };
    ExpenseLabelMasterPage: object;
    ExchangeMasterPage: object;
  }
}

export const financePages = {
  Finance: { path: 'tabs/finance', fixed: true, roles: ACCOUNTANTS, wide: true, load: () => import('./finance/finance.page') },
  AccountBookPage: {
    path: 'account-book',
    roles: ACCOUNTANTS,
    wide: true,
    load: () => import('./account-book/account-book.page'),
  },
  AddNewExpanse: { path: 'add-new-expense', roles: ACCOUNTANTS, load: () => import('./add-new-expanse/add-new-expanse.page') },
  AddPartExpensePage: { path: 'add-part-expense', roles: ACCOUNTANTS, load: () => import('./add-part-expense/add-part-expense.page') },
  OutgoingPaymentPage: {
    path: 'outgoing-payment',
    roles: ACCOUNTANTS,
    needs: { expense: ['expenseData'] },
    load: () => import('./outgoing-payment/outgoing-payment.page'),
  },
  ExpenseViewPage: { path: 'expense-view', wide: true, load: () => import('./expense-view/expense-view.page') },
  ExpenseLabelMasterPage: {
    path: 'expense-label-master',
    load: () => import('./expense-label-master/expense-label-master.page'),
  },
  ExchangeMasterPage: { path: 'exchange-master', load: () => import('./exchange-master/exchange-master.page') },
} satisfies Partial<PageTable>;
