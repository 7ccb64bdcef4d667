import type { PageTable } from '../../app/core/page-table';
import { CUSTOMER_MANAGEMENT, GARAGE_OWNER, ORDER_EDITORS, PAYMENT, VIEW_ORDER, ACCOUNTS_MANAGEMENT } from '../../app/core/roles';

declare module '../../app/core/page-table' {
  interface PageParams {
    /** A payment for an order, or the return of an advance. */
    AddPaymentPage: {
      order: object;
      payment_data?: object[];
      invoice_data?: object;
      insurance_invoice_data?: object;
      gatepass_data?: object;
      isReturnAdvancePayment?: boolean;
      /** For the way on to the invoice. */
      userInfo: object;
      vehicleInfo?: object;
      selected_services?: object[];
      selected_parts?: object[];
      service_inclusive?: boolean;
      part_inclusive?: boolean;
    };
    /** Pays many orders at once, of a customer or of an insurer. */
    CustomerDueClearPage: { isInsurance?: boolean; customer_data?: object; insurance_data?: object };
    CustomerPaymentInfoPage: { customerId?: number; insurance_companyId?: number; paymentStatus: 'DUE' | 'PAID' };
    MyInsurancePage: object;
    InsuranceHistoryPage: { insuranceData: object };
    PaymentMasterPage: object;
  }
}

export const paymentsPages = {
  AddPaymentPage: { path: 'add-payment', roles: [GARAGE_OWNER, PAYMENT] },
  CustomerDueClearPage: { path: 'customer-due-clear', roles: [GARAGE_OWNER, CUSTOMER_MANAGEMENT, PAYMENT] },
  CustomerPaymentInfoPage: { path: 'customer-payment-info' },
  MyInsurancePage: { path: 'my-insurance', roles: [...ORDER_EDITORS, VIEW_ORDER, ACCOUNTS_MANAGEMENT] },
  InsuranceHistoryPage: { path: 'insurance-history', roles: [...ORDER_EDITORS, VIEW_ORDER, ACCOUNTS_MANAGEMENT] },
  PaymentMasterPage: { path: 'payment-master' },
} satisfies Partial<PageTable>;
