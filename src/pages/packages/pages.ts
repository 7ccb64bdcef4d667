import type { PageTable } from '#core/pages/page-table';
import { ORDER_EDITORS } from '#core/session/roles';
import type { CustomerData } from '#backend/customers';
import type { AmcPackage, CustomerAmcPackage } from '#backend/contracts';
import type { ServicePackage } from '#backend/packages';
import type { ContractForm } from './create-contract/contract-form';
import type { ContractSale } from './create-contract/sell-contract';
import type { PackageDraft } from './create-service-package/package-form';

declare module '#core/pages/page-table' {
  interface PageParams {
    GaragePackagesPage: {
      /** Unsaved input from before a reload. */
      editing?: { package_data?: ServicePackage; draft?: PackageDraft };
    };
    /** Lets the user choose a maintenance contract for a vehicle. */
    MaintenanceContractPage: { customer_id: number; user_car_id: number };
    ContractViewDetailsPage: { contract_id: number };
    CreateContractPage: {
      customer_id: number;
      user_car_id: number;
      mode?: 'EDIT';
      existingContract?: AmcPackage;
      typed?: ContractForm;
      /** An unfinished sale. */
      sale?: ContractSale;
      /** A stored contract whose order is missing. */
      unbilled?: CustomerAmcPackage;
    };
    /** A sold contract, with the orders that have used it. */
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
  GaragePackagesPage: {
    path: 'garage-packages',
    roles: ORDER_EDITORS,
    wide: true,
    load: () => import('./garage-packages/garage-packages.page'),
  },
  MaintenanceContractPage: {
    path: 'maintenance-contract',
    needs: { vehicle: ['user_car_id'] },
    load: () => import('./maintenance-contract/maintenance-contract.page'),
  },
  ContractViewDetailsPage: {
    path: 'contract-view-details',
    needs: { vehicle: ['contract_id'] },
    load: () => import('./contract-view-details/contract-view-details.page'),
  },
  CreateContractPage: {
    path: 'create-contract',
    needs: { vehicle: ['user_car_id'] },
    load: () => import('./create-contract/create-contract.page'),
  },
  MaintenanceDetailsPage: {
    path: 'maintenance-details',
    needs: { vehicle: ['user_car_id'] },
    load: () => import('./maintenance-details/maintenance-details.page'),
  },
  AmcHistoryComponent: { path: 'amc-history', needs: { vehicle: ['type'] }, load: () => import('./amc-history/amc-history.page') },
} satisfies Partial<PageTable>;
