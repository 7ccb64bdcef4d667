import type { PageTable } from '#core/pages/page-table';
import { CUSTOMER_MANAGERS } from '#core/session/roles';
import type { CustomerData } from '#backend/customers';
import type { VehicleBrand, VehicleSearchEntry } from '#backend/vehicles';
import type { TypedVehicle } from '#blocks/vehicles/vehicle-info.component';

declare module '#core/pages/page-table' {
  interface PageParams {
    AddVehiclePage: { customer_data: CustomerData; typed?: TypedVehicle };
    SelectVehiclePage: { customerData: CustomerData };
    VehicleSearchPage: object;
    /** `from` is set if the user came from a new order. */
    VehicleHistoryPage: { vehicle_data: VehicleSearchEntry; from?: 'create_customer' };
    /** `brand` is the chosen brand, restored after a reload. */
    CustomModelPage: { brand?: VehicleBrand };
  }
}

export const vehiclesPages = {
  AddVehiclePage: { path: 'add-vehicle', needs: { customer: ['customer_data'] }, load: () => import('./add-vehicle/add-vehicle.page') },
  SelectVehiclePage: {
    path: 'select-vehicle',
    roles: CUSTOMER_MANAGERS,
    needs: { customer: ['customerData'] },
    load: () => import('./select-vehicle/select-vehicle.page'),
  },
  VehicleSearchPage: {
    path: 'vehicle-search',
    roles: CUSTOMER_MANAGERS,
    wide: true,
    load: () => import('./vehicle-search/vehicle-search.page'),
  },
  VehicleHistoryPage: {
    path: 'vehicle-history',
    roles: CUSTOMER_MANAGERS,
    needs: { vehicle: ['vehicle_data'] },
    wide: true,
    load: () => import('./vehicle-history/vehicle-history.page'),
  },
  CustomModelPage: { path: 'custom-model', load: () => import('./custom-model/custom-model.page') },
} satisfies Partial<PageTable>;
