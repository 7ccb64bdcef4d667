import type { PageTable } from '#core/pages/page-table';
import { ORDER_EDITORS } from '#core/session/roles';
import type { BookedItems } from '#backend/appointments';
import type { Checklist, HealthCard } from '#backend/checklists';
import type { CustomerData } from '#backend/customers';
import type { Inspection } from '#backend/inspections';
import type { Order } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import type { ChecklistType, InspectionStatus } from '#backend/value-types';
import type { SheetWork } from './inspection-sheet/sheet-state';

declare module '#core/pages/page-table' {
  interface PageParams {
    InspectionsPage: object;
    CancelledInspectionPage: object;
    /** With the data from the intake of a new order, or with an existing order. */
    ChooseInspectionPage: BookedItems & {
      userInfo: CustomerData;
      vehicleInfo: UserCar;
      fuelLevel?: number;
      odometer?: number;
      customFields?: Record<string, string>;
      comment?: string;
      begun?: PageParams['CreateRepairOrder']['begun'];
      order?: Order;
    };
    InspectionSheetPage: {
      mode: 'CREATE' | 'EDIT';
      screenMode?: 'CREATE' | 'EDIT';
      screenStatus?: InspectionStatus;
      /** A new inspection needs `inspectionSheet`, an existing one `inspection`. */
      inspectionSheet?: Checklist;
      inspection?: Inspection;
      userInfo?: CustomerData;
      vehicleInfo?: UserCar;
      fuelLevel?: number;
      odometer?: number;
      customFields?: Record<string, string>;
      comment?: string;
      begun?: PageParams['CreateRepairOrder']['begun'];
      appointmentData?: BookedItems;
      order?: Order;
      order_created?: boolean;
      isCreateInspection?: boolean;
      editButton?: boolean;
      showAddtoRepair?: boolean;
      /** Unsaved work, kept by the page itself. */
      typed?: SheetWork;
    };
    HealthcardPage: { order: Order; healthCardResponse?: HealthCard };
    CheckSheetPage: { type: ChecklistType; order: Order; checksheet?: HealthCard };
    MyGarageCustomizationPage: object;
    AddNewChecklistPage: { checkList: Checklist };
    ImageSignaturePage: { picture?: Blob };
  }
}

export const inspectionsPages = {
  InspectionsPage: { path: 'inspections', roles: ORDER_EDITORS, wide: true, load: () => import('./inspections/inspections.page') },
  CancelledInspectionPage: {
    path: 'cancelled-inspection',
    wide: true,
    load: () => import('./cancelled-inspection/cancelled-inspection.page'),
  },
  ChooseInspectionPage: {
    path: 'choose-inspection',
    roles: ORDER_EDITORS,
    needs: { visit: ['userInfo'] },
    load: () => import('./choose-inspection/choose-inspection.page'),
  },
  InspectionSheetPage: {
    path: 'inspection-sheet',
    roles: ORDER_EDITORS,
    needs: { visit: ['inspectionSheet', 'inspection'] },
    load: () => import('./inspection-sheet/inspection-sheet.page'),
  },
  HealthcardPage: {
    path: 'healthcard',
    roles: ORDER_EDITORS,
    needs: { order: ['order'] },
    load: () => import('./order-sheet/order-sheet.page'),
  },
  CheckSheetPage: {
    path: 'check-sheet',
    roles: ORDER_EDITORS,
    needs: { order: ['order'] },
    load: () => import('./order-sheet/order-sheet.page'),
  },
  MyGarageCustomizationPage: {
    path: 'my-garage-customization',
    roles: ORDER_EDITORS,
    wide: true,
    load: () => import('./my-garage-customization/my-garage-customization.page'),
  },
  AddNewChecklistPage: {
    path: 'add-new-checklist',
    needs: { checklist: ['checkList'] },
    load: () => import('./add-new-checklist/add-new-checklist.page'),
  },
  ImageSignaturePage: { path: 'image-signature', load: () => import('./image-signature/image-signature.page') },
} satisfies Partial<PageTable>;
