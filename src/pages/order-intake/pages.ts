import type { PageTable } from '../../app/core/page-table';
import { ORDER_EDITORS } from '../../app/core/roles';
import type { AppointmentStatus } from '../../backend/words';
import type { CustomerData } from '../../backend/customers';
import type { UserCar } from '../../backend/vehicles';

declare module '../../app/core/page-table' {
  interface PageParams {
    /** A vehicle starts the intake filled, an appointment is turned into an order. */
    CreateCustomer: {
      customer_data?: CustomerData;
      vehicle_data?: UserCar;
      appointment_id?: number;
      appointment_status?: AppointmentStatus;
      packages?: object[];
      extra_services?: object[];
      other_parts?: object[] | null;
      other_parts_json?: { id: number; quantity: number }[] | null;
      discountCodeId?: number;
      comment?: string;
    };
  }
}

export const orderIntakePages = {
  CreateCustomer: { path: 'create-customer', roles: ORDER_EDITORS },
} satisfies Partial<PageTable>;
