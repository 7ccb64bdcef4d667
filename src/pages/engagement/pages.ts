import type { PageTable } from '#core/pages/page-table';
import { FEEDBACK_MANGEMENT, GARAGE_OWNER, INVOICE_EDITORS, LOYALTY_MODULE, REMINDER_MANAGEMENT } from '#core/session/roles';
import type { CustomerData } from '#backend/customers';
import type { DiscountCode } from '#backend/discounts';
import type { ReminderResponse } from '#backend/engagement';
import type { Page } from '#backend/paging';
import type { QrCode } from '#backend/vehicles';
import type { ReminderForm } from './create-reminder/reminder-form';
import type { CodeForm } from './discount-code-master/code-form';

declare module '#core/pages/page-table' {
  interface PageParams {
    ViewDiscountCodesPage: object;
    /** Edits the code with this id. Without an id, creates a new code. */
    DiscountCodeMasterPage: { editDiscountMetadata?: { discount_code_id: number }; typed?: Partial<CodeForm> };
    ConsumptionDetailsPage: { discountCode: DiscountCode };
    ReminderScreen: { customerId?: number; customerData?: CustomerData };
    /** Creates a reminder for the customer, or edits a stored one. */
    CreateReminderPage: {
      mode: 'CREATE' | 'EDIT';
      customer_data?: CustomerData;
      reminder_data?: ReminderResponse;
      typed?: Partial<ReminderForm>;
    };
    GarageFeedbacksPage: object;
    GenerateQrPage: object;
    AttachQrPage: { qrPaginatedData: Pick<Page<QrCode, 'qr_codes'>, 'qr_codes'> };
  }
}

export const engagementPages = {
  ViewDiscountCodesPage: {
    path: 'view-discount-codes',
    roles: [GARAGE_OWNER, LOYALTY_MODULE],
    wide: true,
    load: () => import('./view-discount-codes/view-discount-codes.page'),
  },
  DiscountCodeMasterPage: {
    path: 'discount-code-master',
    roles: [GARAGE_OWNER, LOYALTY_MODULE],
    load: () => import('./discount-code-master/discount-code-master.page'),
  },
  ConsumptionDetailsPage: {
    path: 'consumption-details',
    needs: { code: ['discountCode'] },
    wide: true,
    load: () => import('./consumption-details/consumption-details.page'),
  },
  ReminderScreen: {
    path: 'reminder',
    roles: [...INVOICE_EDITORS, REMINDER_MANAGEMENT],
    wide: true,
    load: () => import('./reminder-screen/reminder-screen.page'),
  },
  CreateReminderPage: {
    path: 'create-reminder',
    needs: { customer: ['mode'] },
    load: () => import('./create-reminder/create-reminder.page'),
  },
  GarageFeedbacksPage: {
    path: 'garage-feedbacks',
    roles: [GARAGE_OWNER, FEEDBACK_MANGEMENT],
    wide: true,
    load: () => import('./garage-feedbacks/garage-feedbacks.page'),
  },
  GenerateQrPage: { path: 'generate-qr', roles: [GARAGE_OWNER], load: () => import('./generate-qr/generate-qr.page') },
  AttachQrPage: { path: 'attach-qr', load: () => import('./attach-qr/attach-qr.page') },
} satisfies Partial<PageTable>;
