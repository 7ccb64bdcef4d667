import type { PageTable } from '#core/pages/page-table';
import { ACCOUNTANTS, GARAGE_OWNER, TALLY_MANAGEMENT } from '#core/session/roles';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** Connects the garage with QuickBooks. */
    IntegrationsPage: object;
    XeroPage: object;
    /** Links to both accounting services. */
    IntegrationAppPage: object;
    TallyexportPage: object;
    /** Sells message credits. */
    BuySmsPage: object;
    PaymentSuccessPage: object;
    PaymentCancelledPage: object;
  }
}

export const integrationsPages = {
  IntegrationsPage: { path: 'integrations', roles: [GARAGE_OWNER], load: () => import('./integrations/integrations.page') },
  XeroPage: { path: 'xero', roles: [GARAGE_OWNER], load: () => import('./xero/xero.page') },
  IntegrationAppPage: {
    path: 'integration-app',
    roles: [GARAGE_OWNER],
    load: () => import('./integration-app/integration-app.page'),
  },
  TallyexportPage: {
    path: 'tally-export',
    roles: [...ACCOUNTANTS, TALLY_MANAGEMENT],
    load: () => import('./tally-export/tally-export.page'),
  },
  BuySmsPage: { path: 'buy-sms', load: () => import('./buy-sms/buy-sms.page') },
  PaymentSuccessPage: { path: 'payment-success', load: () => import('./payment-result/payment-success.page') },
  PaymentCancelledPage: { path: 'payment-cancelled', load: () => import('./payment-result/payment-cancelled.page') },
} satisfies Partial<PageTable>;
