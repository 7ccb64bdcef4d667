import type { PageTable } from '../../app/core/page-table';
import { ORDER_EDITORS } from '../../app/core/roles';
import type { CustomerData } from '../../backend/customers';
import type { AmcPackage } from '../../backend/contracts';

declare module '../../app/core/page-table' {
  interface PageParams {
    GaragePackagesPage: object;
    /** Maintenance contracts that can be sold for a vehicle. */
    MaintenanceContractPage: { customer_id: number; user_car_id: number };
    ContractViewDetailsPage: { contract_id: number };
    CreateContractPage: { customer_id: number; user_car_id: number; mode?: 'EDIT'; existingContract?: AmcPackage };
    /** A contract that was sold, with the orders made under it. */
    MaintenanceDetailsPage: { contract_id: number; customer_id: number; user_car_id: number; type?: 'maintaindetailpage' };
    AmcHistoryComponent: {
      type: 'Vehicle' | 'Customer' | 'Outsourced';
      url: 'amc_history' | 'outsourced_history';
      customerId?: number;
      userVehicleId?: number;
      reg_number?: string;
      customerData?: CustomerData;
    };
  }
}

export const packagesPages = {
  GaragePackagesPage: { path: 'garage-packages', roles: ORDER_EDITORS },
  MaintenanceContractPage: { path: 'maintenance-contract' },
  ContractViewDetailsPage: { path: 'contract-view-details' },
  CreateContractPage: { path: 'create-contract' },
  MaintenanceDetailsPage: { path: 'maintenance-details' },
  AmcHistoryComponent: { path: 'amc-history' },
} satisfies Partial<PageTable>;
