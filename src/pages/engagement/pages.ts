import type { PageTable } from '../../app/core/page-table';
import { FEEDBACK_MANGEMENT, GARAGE_OWNER, INVOICE_EDITORS, LOYALTY_MODULE, REMINDER_MANAGEMENT } from '../../app/core/roles';
import type { CustomerData } from '../../backend/customers';
import type { DiscountCode } from '../../backend/discounts';
import type { ReminderResponse } from '../../backend/engagement';
import type { Page } from '../../backend/paging';
import type { QrCode } from '../../backend/vehicles';
import type { DiscountCodeType } from '../../backend/words';
import type { ReminderForm } from './create-reminder/reminder-form';

declare module '../../app/core/page-table' {
  interface PageParams {
    ViewDiscountCodesPage: object;
    DiscountCodeMasterPage: { editDiscountMetadata?: { discount_code_id: number; type: DiscountCodeType } };
    ConsumptionDetailsPage: { discountCode: DiscountCode };
    ReminderScreen: { customerId?: number; customerData?: CustomerData };
    /** A new one for the customer, or another date for a stored one. */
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
  ViewDiscountCodesPage: { path: 'view-discount-codes', roles: [GARAGE_OWNER, LOYALTY_MODULE] },
  DiscountCodeMasterPage: { path: 'discount-code-master', roles: [GARAGE_OWNER, LOYALTY_MODULE] },
  ConsumptionDetailsPage: { path: 'consumption-details' },
  ReminderScreen: {
    path: 'reminder',
    roles: [...INVOICE_EDITORS, REMINDER_MANAGEMENT],
    wide: true,
    load: () => import('./reminder/reminder.page'),
  },
  CreateReminderPage: {
    path: 'create-reminder',
    needs: ['customer', 'mode'],
    load: () => import('./create-reminder/create-reminder.page'),
  },
  GarageFeedbacksPage: {
    path: 'garage-feedbacks',
    roles: [GARAGE_OWNER, FEEDBACK_MANGEMENT],
    wide: true,
    load: () => import('./garage-feedbacks/garage-feedbacks.page'),
  },
  GenerateQrPage: { path: 'generate-qr', roles: [GARAGE_OWNER] },
  AttachQrPage: { path: 'attach-qr', load: () => import('./attach-qr/attach-qr.page') },
} satisfies Partial<PageTable>;
