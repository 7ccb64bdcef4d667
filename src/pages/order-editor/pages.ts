import type { PageTable } from '#core/pages/page-table';
import { CREATE_INVOICE, EDIT_INVOICE, EDIT_ORDER, GARAGE_OWNER, ORDER_EDITORS } from '#core/session/roles';
import type { BookedItems } from '#backend/appointments';
import type { CustomerData } from '#backend/customers';
import type { RejectionMapRequest } from '#backend/inspections';
import type { Invoice } from '#backend/invoices';
import type { InspectedItem, Order } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import type { OrderMode } from '#backend/value-types';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import type { Sent } from '#blocks/orders/latest-order.service';
import type { OrderDraft } from './create-repair-order/draft';

declare module '#core/pages/page-table' {
  interface PageParams {
    CreateRepairOrder: BookedItems & {
      mode?: OrderMode;
      /** Only with "PREPARE_INVOICE": the order already has an invoice. */
      statusPaymentDue?: boolean;
      hide_feedback?: boolean;
      userInfo: CustomerData;
      vehicleInfo: UserCar;
      fuelLevel?: number;
      odometer?: number;
      customFields?: Record<string, string>;
      comment?: string;
      /** The intake that the order was started from, and the draft that the user wanted to continue there. */
      begun?: { intake: string; draft?: string };
      /** The order to edit. */
      order?: Order;
      orderId?: number;
      invoice_data?: Invoice;
      /** The inspection, and the items that it adds to the order. A negative quantity removes that many. */
      inspectionId?: number;
      inspectionServices?: ServiceLineItem[];
      inspectionParts?: PartLineItem[];
      /** All items that the order then has from inspections. */
      inspectedItems?: InspectedItem[];
      /** The page itself stores these, so that they survive a reload. */
      sent?: Sent[];
      draft?: OrderDraft;
      rejections?: RejectionMapRequest[];
    };
  }
}

export const orderEditorPages = {
  CreateRepairOrder: {
    path: 'create-repair-order',
    wide: true,
    isReturnTarget: true,
    backFromRoot: 'Dashboard',
    roles: ({ mode, statusPaymentDue }) => {
      if (mode === 'CREATE') return ORDER_EDITORS;
      if (mode !== 'PREPARE_INVOICE') return [GARAGE_OWNER, EDIT_ORDER];
      return statusPaymentDue ? [GARAGE_OWNER, EDIT_INVOICE] : [GARAGE_OWNER, CREATE_INVOICE, EDIT_INVOICE];
    },
    needs: { visit: ['userInfo'] },
    load: () => import('./create-repair-order/create-repair-order.page'),
  },
} satisfies Partial<PageTable>;
