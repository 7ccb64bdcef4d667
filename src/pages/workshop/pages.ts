import type { PageTable } from '#core/pages/page-table';
import type { GarageUser } from '#core/session/records';
import { GARAGE_OWNER, GROUP_TECHNICIAN, TECHNICIANS } from '#core/session/roles';
import type { ShiftHistoryEntry } from '#backend/bays';
import type { Order } from '#backend/orders';
import { activeTechnician } from '#rules/labour/active-technician';
import type { Drawer } from './shift-generic/drawer';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** The job board. The first page of users who only do technical work. */
    MechanicAssignmentPage: object;
    MechanicWorkDetailsPage: { technician: GarageUser };
    TechnicianDetailsPage: { orderID: number; order_data: Order };
    BayMasterPage: object;
    BayHistoryPage: { bay_id: number; bay_name: string };
    ShiftGenericPagePage: {
      ShiftPageType: 'startShift' | 'stopShift' | 'shiftHistory';
      shiftId?: number;
      shift_start_timestamp?: string;
      /** The cash in the drawer when the shift started. */
      initial_declaration?: number;
      /** Corrects a shift that has ended. `shiftHistoryData` is its entry in the history. */
      mode?: 'EDIT';
      shiftHistoryData?: ShiftHistoryEntry;
      typed?: { initialCash?: string } & Partial<Drawer>;
    };
  }
}

export const workshopPages = {
  MechanicAssignmentPage: {
    path: 'job-board',
    roles: TECHNICIANS,
    wide: true,
    load: () => import('./mechanic-assignment/mechanic-assignment.page'),
  },
  MechanicWorkDetailsPage: {
    path: 'mechanic-work-details',
    // on a shared device, this page opens only for the technician who has entered the passcode
    roles: ({ technician }) =>
      technician && !activeTechnician.is(technician.user_id) ? TECHNICIANS.filter((role) => role !== GROUP_TECHNICIAN) : TECHNICIANS,
    needs: { technician: ['technician'] },
    load: () => import('./mechanic-work-details/mechanic-work-details.page'),
  },
  TechnicianDetailsPage: {
    path: 'technician-details',
    needs: { order: ['orderID'] },
    load: () => import('./technician-details/technician-details.page'),
  },
  BayMasterPage: { path: 'bay-master', roles: [GARAGE_OWNER], wide: true, load: () => import('./bay-master/bay-master.page') },
  BayHistoryPage: { path: 'bay-history', needs: { bay: ['bay_id'] }, load: () => import('./bay-history/bay-history.page') },
  ShiftGenericPagePage: { path: 'shift', load: () => import('./shift-generic/shift-generic.page') },
} satisfies Partial<PageTable>;
