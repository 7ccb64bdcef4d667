import type { PageTable } from '../../app/core/page-table';
import { CREATE_INVOICE, EDIT_INVOICE, EDIT_ORDER, GARAGE_OWNER, ORDER_EDITORS } from '../../app/core/roles';
import type { OrderMode } from '../../backend/words';
import type { CustomerData } from '../../backend/customers';
import type { Invoice } from '../../backend/invoices';
import type { Order } from '../../backend/orders';
import type { UserCar } from '../../backend/vehicles';

declare module '../../app/core/page-table' {
  interface PageParams {
    CreateRepairOrder: {
      mode?: OrderMode;
      /** With "PREPARE_INVOICE": the order has its invoice already. */
      statusPaymentDue?: boolean;
      hide_feedback?: boolean;
      userInfo: CustomerData;
      vehicleInfo: UserCar;
      fuelLevel?: number;
      odometer?: number;
      customFields?: Record<string, string>;
      comment?: string;
      discountCodeId?: number;
      /** The order and its cart, to be changed. */
      order?: Order;
      orderId?: number;
      invoice_data?: Invoice;
      selected_services?: object[];
      selected_parts?: object[];
      service_inclusive?: boolean;
      part_inclusive?: boolean;
      /** What an appointment brings along. */
      appointment_id?: number;
      package?: object[];
      extra_services?: object[];
      other_parts?: object[] | null;
      other_parts_json?: { id: number; quantity: number }[] | null;
      /** What an inspection brings along. */
      inspectionId?: number;
      inspectionServices?: object[];
      inspectionParts?: object[];
    };
  }
}

export const orderEditorPages = {
  CreateRepairOrder: {
    path: 'create-repair-order',
    roles: ({ mode, statusPaymentDue }) => {
      if (mode === 'CREATE') return ORDER_EDITORS;
      if (mode !== 'PREPARE_INVOICE') return [GARAGE_OWNER, EDIT_ORDER];
      return statusPaymentDue ? [GARAGE_OWNER, EDIT_INVOICE] : [GARAGE_OWNER, CREATE_INVOICE, EDIT_INVOICE];
    },
  },
} satisfies Partial<PageTable>;
