import type { PageTable } from '#core/pages/page-table';
import { ORDER_READERS, PAYMENT } from '#core/session/roles';
import type { Order } from '#backend/orders';
import type { InvoiceType } from '#backend/value-types';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** `payer`: the side of a split bill whose payments the user was looking at, if it isn't the customer's. */
    OrderDetails: { order: Order; payer?: InvoiceType };
    /** The log of an order, a customer, an appointment or a reminder. */
    ActivityLogPage: {
      domain: 'GLOBAL';
      type: 'ORDER' | 'CUSTOMER' | 'APPOINTMENT' | 'REMINDER';
      type_id: number;
      garage_id: number;
      customer_name: string;
      phone_number?: string;
      /** The order's number that users see, not its id. */
      order_id?: string | number;
      vehicle_name?: string;
      vehicle_number?: string;
      /** The order as the backend sent it. The log includes its appointment and inspection. */
      order_data_by_order_Id?: Pick<Order, 'appointment_id' | 'inspection_id'>;
    };
  }
}

export const orderDetailsPages = {
  OrderDetails: {
    path: 'order-details',
    wide: true,
    roles: [...ORDER_READERS, PAYMENT],
    needs: { order: ['order'] },
    load: () => import('./order-details/order-details.page'),
  },
  ActivityLogPage: { path: 'activity-log', needs: { order: ['type'] }, load: () => import('./activity-log/activity-log.page') },
} satisfies Partial<PageTable>;
