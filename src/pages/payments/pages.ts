import type { PageTable } from '#core/pages/page-table';
import { ACCOUNTS_MANAGEMENT, CASHIERS, CUSTOMER_MANAGEMENT, GARAGE_OWNER, ORDER_EDITORS, PAYMENT, VIEW_ORDER } from '#core/session/roles';
import type { Days } from '#shared/period/period';
import type { CustomerData, InsuranceCompany } from '#backend/customers';
import type { Invoice } from '#backend/invoices';
import type { Order } from '#backend/orders';
import type { StoredPayment } from '#backend/payments';
import type { UserCar } from '#backend/vehicles';
import type { InvoiceType } from '#backend/value-types';
import type { OrderFilterData } from '#blocks/orders/order-filter';
import type { PaymentForm, PaymentKeys } from './add-payment/payment';
import type { DuesForm, Shares } from './customer-due-clear/dues';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** Records a payment for an order, or returns an advance. */
    AddPaymentPage: {
      order: Order;
      payment_data?: StoredPayment[];
      invoice_data?: Invoice;
      insurance_invoice_data?: Invoice;
      gatepass_data?: object;
      isReturnAdvancePayment?: boolean;
      /** The side to select at first when money is returned, if it has paid any. */
      payer?: InvoiceType;
      /** Needed to open the invoice from here. */
      userInfo: CustomerData;
      vehicleInfo?: UserCar;
      /** What was typed and sent before a reload. */
      typed?: PaymentForm;
      uuids?: PaymentKeys;
      sent?: string;
    };
    /** Records one payment for several orders, of a customer or an insurer. */
    CustomerDueClearPage: {
      isInsurance?: boolean;
      customer_data?: CustomerData;
      insurance_data?: InsuranceCompany;
      /** What was selected and sent before a reload. */
      typed?: { form: DuesForm; shares: Shares };
      sent?: string;
    };
    CustomerPaymentInfoPage: { customerId?: number; insurance_companyId?: number; paymentStatus: 'DUE' | 'PAID' };
    MyInsurancePage: object;
    InsuranceHistoryPage: {
      insuranceData: InsuranceCompany;
      /** What was selected before a reload. */
      typed?: { question: { dueOnly: boolean; days: Days }; filter: OrderFilterData };
    };
    PaymentMasterPage: object;
  }
}

export const paymentsPages = {
  AddPaymentPage: {
    path: 'add-payment',
    // customer managers may return advances, but not record payments
    roles: ({ isReturnAdvancePayment }) => (isReturnAdvancePayment ? CASHIERS : [GARAGE_OWNER, PAYMENT]),
    needs: { order: ['order'] },
    load: () => import('./add-payment/add-payment.page'),
  },
  CustomerDueClearPage: {
    path: 'customer-due-clear',
    roles: [GARAGE_OWNER, CUSTOMER_MANAGEMENT, PAYMENT],
    needs: { customer: ['customer_data', 'insurance_data'] },
    load: () => import('./customer-due-clear/customer-due-clear.page'),
  },
  CustomerPaymentInfoPage: {
    path: 'customer-payment-info',
    needs: { customer: ['paymentStatus'] },
    wide: true,
    load: () => import('./customer-payment-info/customer-payment-info.page'),
  },
  MyInsurancePage: {
    path: 'my-insurance',
    roles: [...ORDER_EDITORS, VIEW_ORDER, ACCOUNTS_MANAGEMENT],
    load: () => import('./my-insurance/my-insurance.page'),
  },
  InsuranceHistoryPage: {
    path: 'insurance-history',
    roles: [...ORDER_EDITORS, VIEW_ORDER, ACCOUNTS_MANAGEMENT],
    needs: { insurer: ['insuranceData'] },
    wide: true,
    load: () => import('./insurance-history/insurance-history.page'),
  },
  PaymentMasterPage: { path: 'payment-master', load: () => import('./payment-master/payment-master.page') },
} satisfies Partial<PageTable>;
