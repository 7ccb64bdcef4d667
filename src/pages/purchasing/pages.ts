import type { PageTable } from '#core/pages/page-table';
import { BUYERS, EDIT_INVENTORY, GARAGE_OWNER, PARTS_APPROVAL } from '#core/session/roles';
import type { PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import type { Order } from '#backend/orders';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { PurchaseOrderStatus } from '#backend/value-types';

declare module '#core/pages/page-table' {
  interface PageParams {
    PurchaseOrderApprovalNewPage: {
      status?: PurchaseOrderStatus;
      vendorId?: number;
      /** The reasons for rejecting orders, by order id. */
      typed?: Readonly<Record<number, string>>;
    };
    CreatePurchaseOrderPage: {
      mode?: 'Edit';
      allTax?: TaxCategory[];
      purchaseOrder?: PurchaseOrder;
      partMap?: Map<number, PartRecord>;
      /** The parts of a new order. If a quantity is missing, the user has to enter it. */
      purchase_data?: (PartRecord & { quantity?: number })[];
      order_data?: Order;
      isOrderDetailPage?: boolean;
    };
    PartApprovalNewPage: object;
    PurchaseOrderApprovalPage: { typed?: Readonly<Record<number, string>> };
    InventoryPurchaseOrderPage: { purchase_data?: (PartRecord & { quantity?: number })[]; order_data?: Order };
    EditPurchaseOrderPage: { purchaseOrder: PurchaseOrder };
    PartApprovalPage: object;
  }
}

export const purchasingPages = {
  PurchaseOrderApprovalNewPage: {
    path: 'tabs/private/purchase-order-approval',
    wide: true,
    load: () => import('./purchase-order-approval-new/purchase-order-approval-new.page'),
  },
  CreatePurchaseOrderPage: {
    path: 'tabs/private/create-purchase-order',
    roles: BUYERS,
    load: () => import('./create-purchase-order/create-purchase-order.page'),
  },
  PartApprovalNewPage: {
    path: 'tabs/private/part-approval-new',
    wide: true,
    load: () => import('./part-approval-new/part-approval-new.page'),
  },

  // opened from the older inventory
  PurchaseOrderApprovalPage: {
    path: 'purchase-order-approval',
    wide: true,
    load: () => import('./purchase-order-approval/purchase-order-approval.page'),
  },
  InventoryPurchaseOrderPage: {
    path: 'inventory-purchase-order',
    roles: BUYERS,
    load: () => import('./inventory-purchase-order/inventory-purchase-order.page'),
  },
  EditPurchaseOrderPage: {
    path: 'edit-purchase-order',
    roles: [GARAGE_OWNER, EDIT_INVENTORY],
    load: () => import('./edit-purchase-order/edit-purchase-order.page'),
  },
  PartApprovalPage: {
    path: 'part-approval',
    roles: [GARAGE_OWNER, PARTS_APPROVAL],
    load: () => import('./part-approval/part-approval.page'),
  },
} satisfies Partial<PageTable>;
