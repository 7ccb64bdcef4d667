import type { PageTable } from '../../app/core/page-table';
import { ACCOUNTANTS } from '../../app/core/roles';
import type { ExpenseEntry } from '../../backend/ledgers';
import type { Order } from '../../backend/orders';
import type { GarageVendor } from '../../backend/vendors';

declare module '../../app/core/page-table' {
  interface PageParams {
    Finance: object;
    AccountBookPage: object;
    AddNewExpanse: { mode?: 'EDIT'; expense_data?: ExpenseEntry; order_data?: Order };
    AddPartExpensePage: { mode?: 'EDIT'; expense_data?: ExpenseEntry; order_data?: Order };
    OutgoingPaymentPage: { expenseData: ExpenseEntry; vendorDetails?: GarageVendor; isExpenseScreen?: boolean };
    ExpenseViewPage: { expenseData: ExpenseEntry[] };
    ExpenseLabelMasterPage: object;
    ExchangeMasterPage: object;
  }
}

export const financePages = {
  Finance: { path: 'tabs/finance', fixed: true, roles: ACCOUNTANTS },
  AccountBookPage: { path: 'account-book', roles: ACCOUNTANTS },
  AddNewExpanse: { path: 'add-new-expense', roles: ACCOUNTANTS },
  AddPartExpensePage: { path: 'add-part-expense', roles: ACCOUNTANTS },
  OutgoingPaymentPage: { path: 'outgoing-payment', roles: ACCOUNTANTS },
  ExpenseViewPage: { path: 'expense-view' },
  ExpenseLabelMasterPage: { path: 'expense-label-master' },
  ExchangeMasterPage: { path: 'exchange-master', load: () => import('./exchange-master/exchange-master.page') },
} satisfies Partial<PageTable>;
