import type { PageTable } from '#core/pages/page-table';
import { CUSTOMER_MANAGERS, CUSTOMER_READERS, ORDER_EDITORS } from '#core/session/roles';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import type { FlatCustomerForm } from '#rules/customers/customer-form';
import type { TypedVehicle } from '#blocks/vehicles/vehicle-info.component';

declare module '#core/pages/page-table' {
  interface PageParams {
    Customer: object;
    /** With `vehicle_id`, only the orders of this vehicle are listed. */
    CustomerDetails: { customer: CustomerData; vehicle_id?: number };
    AddCustomerPage: object;
    CustomerInfoPage: { customer_data: CustomerData; typed?: Partial<FlatCustomerForm> };
    CustomerVehiclesPage: {
      customer_data: CustomerData;
      vehicle_data?: UserCar;
      /** The vehicles to show. By default, all of the customer's. */
      user_vehicles?: UserCar[];
      hide_add_vehicle?: boolean;
      typed?: TypedVehicle;
    };
    LoyaltyUsersPage: { customerData: CustomerData };
    GarageTagsPage: object;
  }
}

export const customersPages = {
  Customer: { path: 'customer', roles: CUSTOMER_MANAGERS, wide: true, load: () => import('./customer/customer.page') },
  CustomerDetails: {
    path: 'customer-details',
    roles: CUSTOMER_READERS,
    needs: { customer: ['customer'] },
    wide: true,
    load: () => import('./customer-details/customer-details.page'),
  },
  AddCustomerPage: { path: 'add-customer', roles: ORDER_EDITORS, load: () => import('./add-customer/add-customer.page') },
  CustomerInfoPage: {
    path: 'customer-info',
    roles: CUSTOMER_MANAGERS,
    needs: { customer: ['customer_data'] },
    load: () => import('./customer-info/customer-info.page'),
  },
  CustomerVehiclesPage: {
    path: 'customer-vehicles',
    roles: CUSTOMER_MANAGERS,
    needs: { customer: ['customer_data'] },
    load: () => import('./customer-vehicles/customer-vehicles.page'),
  },
  LoyaltyUsersPage: {
    path: 'loyalty-users',
    needs: { customer: ['customerData'] },
    load: () => import('./loyalty-users/loyalty-users.page'),
  },
  GarageTagsPage: { path: 'garage-tags', roles: ORDER_EDITORS, load: () => import('./garage-tags/garage-tags.page') },
} satisfies Partial<PageTable>;
