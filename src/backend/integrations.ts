import { Injectable } from '@angular/core';
import { BackendService, mixin } from './backend-service';
import type { Page } from './paging';
import type { TallyExportType } from './value-types';

const PROVIDERS = 'oms/integrate/provider/v2';
const TALLY = 'oms/tally';
const CREDITS = 'ledger';

const asText = { responseType: 'text' } as const;
/** The path of the request for each type of export. */
const EXPORTS: Record<TallyExportType, string> = { SALES: TALLY, SALES_RECEIPT: `${TALLY}/receipt`, EXPENSE: `${TALLY}/expense` };

export type AccountingProvider = 'XERO' | 'QUICKBOOK';
export interface TallyExport {
  created_at: string;
  date_from?: string;
  date_to?: string;
  /** The URL of the exported file, for all types. */
  sales_xml_link: string;
}
export interface SmsPrice {
  per_sms_cost: number;
  stripe_price_id: string;
}
export interface SmsPurchaseRequest extends Pick<SmsPrice, 'stripe_price_id'> {
  garage_id: number;
  amount: number;
  type: 'SMS';
  provider: 'STRIPE';
}

/** Accounting, calendar and message credits. */
export abstract class Integrations extends BackendService {
  /** Returns the connected provider, or an empty object. */
  getIntegrationProvider(garage_id: number, provider: AccountingProvider | 'GOOGLE') {
    return this.get<{ provider?: string }>(PROVIDERS, { garage_id, provider });
  }
  /** This method and the next two return the URL of a page where the garage's owner gives consent. */
  integrateQuickbook(garage_id: number) {
    return this.get<string>('oms/integrate', { garage_id }, asText);
  }
  connectXeroWithVM(garage_id: number) {
    return this.get<string>('oms/xero/generate', { garage_id }, asText);
  }
  integrateGmailCalender(user_id: number) {
    return this.get<string>('oms/integrate/google', { user_id });
  }

  getTallyExport(garage_id: number, from: string, to: string, type: TallyExportType) {
    const [date_from, date_to] = this.daysInUtc(from, to);
    return this.post<TallyExport>(EXPORTS[type], {}, { garage_id, date_from, date_to });
  }
  getTallyReports(from: string, to: string, garage_id: number, page: number, type: TallyExportType) {
    const [date_from, date_to] = this.daysInUtc(from, to);
    return this.get<Page<TallyExport, 'tally_results'>>(`${TALLY}/history`, { garage_id, date_from, date_to, page, type });
  }

  /** Fails if there is no price for the country. */
  getSmsPriceByCountryId(countryCode: string) {
    return this.get<SmsPrice>(`${CREDITS}/sms_price`, { countryCode });
  }
  /** Returns the reference that starts the checkout. */
  initiateStripePaymentTransaction(request: SmsPurchaseRequest) {
    return this.post<{ vm_reference_number: string }>(`${CREDITS}/sms_purchase/initiate_stripe_payment`, request);
  }
}

@Injectable({ providedIn: 'root' })
export class IntegrationService extends mixin(Integrations) {}
