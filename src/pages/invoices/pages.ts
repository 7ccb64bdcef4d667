import type { PageTable } from '#core/pages/page-table';
import { GARAGE_OWNER, INVOICE_EDITORS, REPORT_READERS } from '#core/session/roles';
import type { AmcItem } from '#backend/contracts';
import type { CustomerData } from '#backend/customers';
import type { RejectionMapRequest } from '#backend/inspections';
import type { Warranty } from '#backend/lists';
import type { Order, OrderRequest } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import type { InsuranceCharges } from '#rules/money/split';
import type { Sent } from '#blocks/orders/latest-order.service';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** Shows a preview of a new order, and stores it. */
    EstimatePreviewPage: {
      create_order_data: OrderRequest;
      user_data: CustomerData;
      /** A counter sale may have none. */
      vehicle_data?: UserCar;
      is_notify?: boolean;
      comments?: { comment: string }[];
      customFields?: Record<string, string>;
      total_Estimate: number;
      discount_amount?: number;
      isItemWiseDiscount?: boolean;
    };
    InvoicePage: {
      /** The invoice's idempotency key. If a response is lost, the invoice is sent again, also after a reload, but stored only once. */
      uuid: string;
      create_order_data: OrderRequest;
      /** The order as it was when the editor opened it. */
      order?: Order;
      /** What the editor has passed on before. It may be stored, too. */
      sent?: Sent[];
      /** The reasons why items that an inspection had proposed were removed. */
      rejections?: RejectionMapRequest[];
      user_data: CustomerData;
      vehicle_data: UserCar;
      total_Estimate: number;
      discount_amount?: number;
      adjustment?: number;
      paid_amount?: number;
      /** In the garage's time zone. */
      invoice_date?: string;
      invoice_comment?: string;
      warranty?: Warranty;
      is_invoice_notification?: boolean;
      is_feedback_required?: boolean;
      isItemWiseDiscount?: boolean;
      /** The items of a maintenance contract. Only set if the contract itself is sold. */
      amcServices?: AmcItem[];
      amcParts?: AmcItem[];
      amcOtherDiscounts?: { part_discount: number; service_discount: number };
    };
    /** Shows the two invoices of one order: the customer's and the insurer's. */
    SplitBillInvoicePage: {
      additionalMetadata: {
        /** Like the `uuid` of `InvoicePage`. */
        uuid: string;
        create_order_data: OrderRequest;
        /**
         * The order as it was when the editor opened it. Missing for a new order, which is stored here and billed after the work is done.
         */
        order?: Order;
        sent?: Sent[];
        rejections?: RejectionMapRequest[];
        user_data: CustomerData;
        vehicle_data?: UserCar;
        insuranceSplitBillMetadata: InsuranceCharges;
        /** In the garage's time zone. */
        invoice_date?: string;
        invoice_comment?: string;
        warranty?: Warranty;
        is_notify?: boolean;
        is_invoice_notification?: boolean;
        is_feedback_required?: boolean;
      };
    };
    PdfHistoryPage: { orderID: number };
    ZipReportPage: object;
    TampletPage: object;
    InvoiceReasonPage: object;
  }
}

export const invoicesPages = {
  EstimatePreviewPage: {
    path: 'estimate-preview',
    isStep: true,
    needs: { visit: ['create_order_data'] },
    load: () => import('./estimate-preview/estimate-preview.page'),
  },
  InvoicePage: {
    path: 'invoice',
    isStep: true,
    roles: INVOICE_EDITORS,
    needs: { order: ['create_order_data'] },
    load: () => import('./invoice/invoice.page'),
  },
  SplitBillInvoicePage: {
    path: 'split-bill-invoice',
    isStep: true,
    needs: { order: ['additionalMetadata'] },
    load: () => import('./split-bill-invoice/split-bill-invoice.page'),
  },
  PdfHistoryPage: { path: 'pdf-history', needs: { order: ['orderID'] }, load: () => import('./pdf-history/pdf-history.page') },
  ZipReportPage: { path: 'zip-report', roles: REPORT_READERS, load: () => import('./zip-report/zip-report.page') },
  TampletPage: { path: 'template', roles: [GARAGE_OWNER], wide: true, load: () => import('./template/template.page') },
  InvoiceReasonPage: { path: 'invoice-reason', roles: [GARAGE_OWNER], load: () => import('./invoice-reason/invoice-reason.page') },
} satisfies Partial<PageTable>;
