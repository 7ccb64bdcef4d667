import type { PageTable } from '#core/pages/page-table';
import { ORDER_EDITORS } from '#core/session/roles';
import type { BookedItems } from '#backend/appointments';
import type { CustomerData } from '#backend/customers';
import type { ServicePackage } from '#backend/packages';
import type { UserCar } from '#backend/vehicles';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** With a vehicle, the page opens the form for it. With an appointment, the order is created from it. */
    CreateCustomer: Omit<BookedItems, 'package'> & {
      customer_data?: CustomerData;
      vehicle_data?: UserCar;
      packages?: ServicePackage[];
      comment?: string;
    };
  }
}

export const orderIntakePages = {
  CreateCustomer: { path: 'create-customer', roles: ORDER_EDITORS, load: () => import('./create-customer/create-customer.page') },
} satisfies Partial<PageTable>;
