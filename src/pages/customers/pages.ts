import type { PageTable } from '../../app/core/page-table';
import { CUSTOMER_MANAGEMENT, CUSTOMER_MANAGERS, ORDER_EDITORS, PAYMENT } from '../../app/core/roles';

declare module '../../app/core/page-table' {
  interface PageParams {
    Customer: object;
    /** With a vehicle, the orders are those of this one. */
    CustomerDetails: { customer: object; vehicle_id?: number };
    AddCustomerPage: object;
    CustomerInfoPage: { customer_data: object };
    CustomerVehiclesPage: { customer_data: object; vehicle_data?: object; user_vehicles?: object[]; hide_add_vehicle?: boolean };
    LoyaltyUsersPage: { customerData: object };
    GarageTagsPage: object;
  }
}

export const customersPages = {
  Customer: { path: 'customer', roles: CUSTOMER_MANAGERS },
  CustomerDetails: { path: 'customer-details', roles: [...ORDER_EDITORS, CUSTOMER_MANAGEMENT, PAYMENT] },
  AddCustomerPage: { path: 'add-customer', roles: ORDER_EDITORS },
  CustomerInfoPage: { path: 'customer-info', roles: CUSTOMER_MANAGERS },
  CustomerVehiclesPage: { path: 'customer-vehicles', roles: CUSTOMER_MANAGERS },
  LoyaltyUsersPage: { path: 'loyalty-users' },
  GarageTagsPage: { path: 'garage-tags', roles: ORDER_EDITORS },
} satisfies Partial<PageTable>;
