import type { PageTable } from '../../app/core/page-table';
import { ACCOUNTANTS } from '../../app/core/roles';
import type { Order } from '../../backend/orders';

declare module '../../app/core/page-table' {
  interface PageParams {
    Finance: object;
    AccountBookPage: object;
    AddNewExpanse: { mode?: 'EDIT'; expense_data?: object; order_data?: Order };
    AddPartExpensePage: { mode?: 'EDIT'; expense_data?: object; order_data?: Order };
    OutgoingPaymentPage: { expenseData: object; vendorDetails?: object; isExpenseScreen?: boolean; screenMode?: string };
    ExpenseViewPage: { expenseData: object[] };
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
  ExchangeMasterPage: { path: 'exchange-master' },
} satisfies Partial<PageTable>;
