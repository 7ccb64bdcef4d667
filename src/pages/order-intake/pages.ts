import type { PageTable } from '../../app/core/page-table';
import { ORDER_EDITORS } from '../../app/core/roles';
import type { BookedPart } from '../../backend/appointments';
import type { PartRecord, ServiceMaster } from '../../backend/catalogue';
import type { CustomerData } from '../../backend/customers';
import type { ServicePackage } from '../../backend/packages';
import type { UserCar } from '../../backend/vehicles';
import type { AppointmentStatus } from '../../backend/words';

declare module '../../app/core/page-table' {
  interface PageParams {
    /** A vehicle starts the intake filled, an appointment is turned into an order. */
    CreateCustomer: {
      customer_data?: CustomerData;
      vehicle_data?: UserCar;
      appointment_id?: number;
      appointment_status?: AppointmentStatus;
      packages?: ServicePackage[];
      extra_services?: ServiceMaster[];
      other_parts?: PartRecord[] | null;
      other_parts_json?: BookedPart[] | null;
      discountCodeId?: number;
      comment?: string;
    };
  }
}

export const orderIntakePages = {
  CreateCustomer: { path: 'create-customer', roles: ORDER_EDITORS, load: () => import('./create-customer/create-customer.page') },
} satisfies Partial<PageTable>;
