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
    /** Shows the order as it will be, and creates it. */
    EstimatePreviewPage: {
      create_order_data: OrderRequest;
      user_data: CustomerData;
      /** Over the counter people buy without one. */
      vehicle_data?: UserCar;
      is_notify?: boolean;
      comments?: { comment: string }[];
      customFields?: Record<string, string>;
      total_Estimate: number;
      discount_amount?: number;
      isItemWiseDiscount?: boolean;
    };
    InvoicePage: {
      /** When an answer gets lost the invoice may be there all the same: sent again, also after a reload, the backend must know it. */
      uuid: string;
      create_order_data: OrderRequest;
      /** As it was when its editor opened it. */
      order?: Order;
      /** What the editor has handed on before: it may be stored, too. */
      sent?: Sent[];
      /** Why it lacks what inspections proposed. */
      rejections?: RejectionMapRequest[];
      user_data: CustomerData;
      vehicle_data: UserCar;
      total_Estimate: number;
      discount_amount?: number;
      adjustment?: number;
      paid_amount?: number;
      /** By the garage's clock. */
      invoice_date?: string;
      invoice_comment?: string;
      warranty?: Warranty;
      is_invoice_notification?: boolean;
      is_feedback_required?: boolean;
      isItemWiseDiscount?: boolean;
      /** What a maintenance contract includes, when its sale is invoiced. */
      amcServices?: AmcItem[];
      amcParts?: AmcItem[];
      amcOtherDiscounts?: { part_discount: number; service_discount: number };
    };
    /** One order, two invoices: the customer's and the insurer's. */
    SplitBillInvoicePage: {
      additionalMetadata: {
        /** As the `uuid` of a single invoice. */
        uuid: string;
        create_order_data: OrderRequest;
        /** As it was when its editor opened it. A new one is stored here, and billed when its work is done. */
        order?: Order;
        sent?: Sent[];
        rejections?: RejectionMapRequest[];
        user_data: CustomerData;
        vehicle_data?: UserCar;
        insuranceSplitBillMetadata: InsuranceCharges;
        /** By the garage's clock. */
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
    needs: ['visit', 'create_order_data'],
    load: () => import('./estimate-preview/estimate-preview.page'),
  },
  InvoicePage: {
    path: 'invoice',
    isStep: true,
    roles: INVOICE_EDITORS,
    needs: ['order', 'create_order_data'],
    load: () => import('./invoice/invoice.page'),
  },
  SplitBillInvoicePage: {
    path: 'split-bill-invoice',
    isStep: true,
    needs: ['order', 'additionalMetadata'],
    load: () => import('./split-bill-invoice/split-bill-invoice.page'),
  },
  PdfHistoryPage: { path: 'pdf-history', needs: ['order', 'orderID'], load: () => import('./pdf-history/pdf-history.page') },
  ZipReportPage: { path: 'zip-report', roles: REPORT_READERS, load: () => import('./zip-report/zip-report.page') },
  TampletPage: { path: 'template', roles: [GARAGE_OWNER], wide: true, load: () => import('./template/template.page') },
  InvoiceReasonPage: { path: 'invoice-reason', roles: [GARAGE_OWNER], load: () => import('./invoice-reason/invoice-reason.page') },
} satisfies Partial<PageTable>;
