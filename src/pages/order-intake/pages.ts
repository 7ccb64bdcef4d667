import type { PageTable } from '../../app/core/page-table';
import { ORDER_EDITORS } from '../../app/core/roles';
import type { AppointmentStatus } from '../../backend/words';

declare module '../../app/core/page-table' {
  interface PageParams {
    /** A vehicle starts the intake filled, an appointment is turned into an order. */
    CreateCustomer: {
      customer_data?: object;
      vehicle_data?: object;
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
