import type { PageTable } from '#core/pages/page-table';
import { ACCOUNTANTS, GARAGE_OWNER, VENDOR_MANAGEMENT } from '#core/session/roles';
import type { ExpenseEntry } from '#backend/ledgers';
import type { GarageVendor, VendorCreditNote, VendorDue } from '#backend/vendors';
import type { VendorReturnDraft } from './vendor-part-return/vendor-part-return.page';

declare module '#core/pages/page-table' {
  interface PageParams {
    MyVendorsPage: { isAddVendor?: boolean };
    VendorPurchaseDetailsPage: { vendor_data: GarageVendor };
    /** The prices agreed with a vendor. */
    VendorPricingPage: { vendorId: number; name?: string };
    VendorDueAmountPage: object;
    ClearDuesPage: { vendorDetails: VendorDue };
    ReturnPaymentPage: { expenseData: ExpenseEntry; totalAmount: number };
    /** The credit notes of a purchase. */
    ExpenseVendorMemoPage: { purchase_order_id?: number; expense_data?: ExpenseEntry | ExpenseEntry[]; isStockHistory?: boolean };
    VendorPartReturnPage: {
      mode?: 'CREATE' | 'MODE_VIEW';
      purchase_order_id: number;
      vendor_credit_note?: VendorCreditNote;
      /** Whether the page was opened from the stock-in history. */
      screen?: boolean;
      typed?: VendorReturnDraft;
    };
    VendorRefundHistoryPage: { vendor_id: number };
  }
}

export const vendorsPages = {
  MyVendorsPage: {
    path: 'my-vendors',
    roles: [GARAGE_OWNER, VENDOR_MANAGEMENT],
    wide: true,
    load: () => import('./my-vendors/my-vendors.page'),
  },
  VendorPurchaseDetailsPage: {
    path: 'vendor-purchase-details',
    needs: { vendor: ['vendor_data'] },
    load: () => import('./vendor-purchase-details/vendor-purchase-details.page'),
  },
  VendorPricingPage: {
    path: 'vendor-pricing',
    needs: { vendor: ['vendorId'] },
    load: () => import('./vendor-pricing/vendor-pricing.page'),
  },
  VendorDueAmountPage: {
    path: 'vendor-due-amount',
    roles: [...ACCOUNTANTS, VENDOR_MANAGEMENT],
    load: () => import('./vendor-due-amount/vendor-due-amount.page'),
  },
  ClearDuesPage: { path: 'clear-dues', needs: { vendor: ['vendorDetails'] }, load: () => import('./clear-dues/clear-dues.page') },
  ReturnPaymentPage: {
    path: 'return-payment',
    needs: { vendor: ['expenseData'] },
    load: () => import('./return-payment/return-payment.page'),
  },
  ExpenseVendorMemoPage: {
    path: 'expense-vendor-memo',
    needs: { vendor: ['purchase_order_id', 'expense_data'] },
    wide: true,
    load: () => import('./expense-vendor-memo/expense-vendor-memo.page'),
  },
  VendorPartReturnPage: {
    path: 'vendor-part-return',
    needs: { vendor: ['purchase_order_id'] },
    load: () => import('./vendor-part-return/vendor-part-return.page'),
  },
  VendorRefundHistoryPage: {
    path: 'vendor-refund-history',
    needs: { vendor: ['vendor_id'] },
    wide: true,
    load: () => import('./vendor-refund-history/vendor-refund-history.page'),
  },
} satisfies Partial<PageTable>;
