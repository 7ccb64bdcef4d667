import type { PageTable } from '../../app/core/page-table';
import { ORDER_EDITORS } from '../../app/core/roles';
import type { ChecklistType, InspectionStatus } from '../../backend/words';
import type { CustomerData } from '../../backend/customers';
import type { Order, PartBreakupItem, ServiceBreakupItem } from '../../backend/orders';
import type { UserCar } from '../../backend/vehicles';

declare module '../../app/core/page-table' {
  interface PageParams {
    InspectionsPage: object;
    CancelledInspectionPage: { status: InspectionStatus };
    /** Comes from the intake of a new order or from an order that exists. */
    ChooseInspectionPage: {
      userInfo: CustomerData;
      vehicleInfo?: UserCar;
      user_vehicle?: UserCar;
      fuelLevel?: number;
      odometer?: number;
      customFields?: Record<string, string>;
      comment?: string;
      isCreateInspection?: boolean;
      order?: Order;
      userId?: number;
      vehicleId?: number;
      orderId?: number;
      parts?: PartBreakupItem[];
      service?: ServiceBreakupItem[];
    };
    InspectionSheetPage: {
      mode: 'CREATE' | 'EDIT';
      screenMode?: 'CREATE' | 'EDIT';
      screenStatus?: InspectionStatus;
      /** The checklist of a new inspection, or the stored inspection. */
      inspectionSheet?: object;
      inspection?: object;
      userInfo?: CustomerData;
      vehicleInfo?: UserCar;
      fuelLevel?: number;
      odometer?: number;
      customFields?: Record<string, string>;
      comment?: string;
      appointmentData?: object;
      order?: Order;
      order_created?: boolean;
      isCreateInspection?: boolean;
      editButton?: boolean;
      showAddtoRepair?: boolean;
      userId?: number;
      vehicleId?: number;
      orderId?: number;
      parts?: PartBreakupItem[];
      service?: ServiceBreakupItem[];
    };
    HealthcardPage: { order: Order; healthCardResponse?: object };
    CheckSheetPage: { type: ChecklistType; order: Order; checksheet?: object };
    MyGarageCustomizationPage: object;
    AddNewChecklistPage: { checkList: object };
    ImageSignaturePage: object;
  }
}

export const inspectionsPages = {
  InspectionsPage: { path: 'inspections', roles: ORDER_EDITORS },
  CancelledInspectionPage: { path: 'cancelled-inspection' },
  ChooseInspectionPage: { path: 'choose-inspection', roles: ORDER_EDITORS },
  InspectionSheetPage: { path: 'inspection-sheet', roles: ORDER_EDITORS },
  HealthcardPage: { path: 'healthcard', roles: ORDER_EDITORS },
  CheckSheetPage: { path: 'check-sheet', roles: ORDER_EDITORS },
  MyGarageCustomizationPage: { path: 'my-garage-customization', roles: ORDER_EDITORS },
  AddNewChecklistPage: { path: 'add-new-checklist' },
  ImageSignaturePage: { path: 'image-signature' },
} satisfies Partial<PageTable>;
