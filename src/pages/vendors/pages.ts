import type { PageTable } from '../../app/core/page-table';
import { ACCOUNTANTS, GARAGE_OWNER, VENDOR_MANAGEMENT } from '../../app/core/roles';
import type { ExpenseEntry } from '../../backend/ledgers';
import type { GarageVendor, VendorCreditNote, VendorDue } from '../../backend/vendors';

declare module '../../app/core/page-table' {
  interface PageParams {
    MyVendorsPage: { isAddVendor?: boolean };
    VendorPurchaseDetailsPage: { vendor_data: GarageVendor };
    VendorPricingPage: { vendorId: number };
    VendorDueAmountPage: object;
    ClearDuesPage: { vendorDetails: VendorDue; isVendorScreen?: boolean };
    ReturnPaymentPage: { expenseData: ExpenseEntry; totalAmount: number };
    /** The credit notes of one purchase. */
    ExpenseVendorMemoPage: { purchase_order_id?: number; expense_data?: ExpenseEntry | ExpenseEntry[]; isStockHistory?: boolean };
    VendorPartReturnPage: {
      mode?: 'CREATE' | 'MODE_VIEW';
      purchase_order_id: number;
      vendor_credit_note?: VendorCreditNote;
      screen?: boolean;
    };
    VendorRefundHistoryPage: { vendor_id: number };
  }
}

export const vendorsPages = {
  MyVendorsPage: { path: 'my-vendors', roles: [GARAGE_OWNER, VENDOR_MANAGEMENT] },
  VendorPurchaseDetailsPage: { path: 'vendor-purchase-details' },
  VendorPricingPage: { path: 'vendor-pricing' },
  VendorDueAmountPage: { path: 'vendor-due-amount', roles: [...ACCOUNTANTS, VENDOR_MANAGEMENT] },
  ClearDuesPage: { path: 'clear-dues' },
  ReturnPaymentPage: { path: 'return-payment' },
  ExpenseVendorMemoPage: { path: 'expense-vendor-memo' },
  VendorPartReturnPage: { path: 'vendor-part-return' },
  VendorRefundHistoryPage: { path: 'vendor-refund-history' },
} satisfies Partial<PageTable>;
