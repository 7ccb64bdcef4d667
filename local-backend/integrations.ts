import { randomUUID } from 'node:crypto';
import type { TallyExportType } from '#backend/value-types';
import { page, plainText, type Requests, type Handler } from './engine/answers';
import { add, garageOf, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { since, until, where } from './engine/filters';
import { search } from './engine/search';
import { flag, defineRecord, text, texts, times, type Reader, type RecordOf } from './engine/records';
import type { Store } from './engine/store';
import { addHours, toUtc, utcNow } from './engine/times';
import { keepFile, OWN_HOST } from './files';
import { messageCredits } from './message-credits';
import { ReportQuery } from './report-tables/table';
import { tallyFile } from './tally';

export const PROVIDERS = { XERO: 'Xero', QUICKBOOK: 'QuickBooks', GOOGLE: 'Google Calendar' };
type Provider = keyof typeof PROVIDERS;
const provider = text as Reader<Provider>;

/** A connection to an external service that exchanges data with the garage. */
const Link = defineRecord('link', 'link_id', {}, { provider });
/** Asks the user to allow a connection. The question opens in another window, whose address contains only the secret. */
const Consent = defineRecord('consent', 'consent_id', {}, { provider, secret: text, is_linked: flag });
export type Consent = RecordOf<typeof Consent>;

/** The garage's connected accounting service or, if `requested` is Google, its calendar. A garage can have one of each. */
const connectedProvider = (store: Store, garage_id: number | undefined, requested: string | undefined) =>
  store.all(Link, { garage_id }).find(({ provider }) => (provider === 'GOOGLE') === (requested === 'GOOGLE'))?.provider;

function askConsent(call: Call, provider: Provider): string {
  const { garage_id } = garageOf(call);
  if (connectedProvider(call.store, garage_id, provider)) throw new Refusal('Another service is already connected');
  const { secret } = add(call, Consent, { provider, secret: randomUUID() });
  return `${OWN_HOST}/api/outside/consent/${secret}`;
}

/** Finds a question by its secret. It expires after an hour. */
export const consentOf = (store: Store, secret: string): Consent | undefined =>
  store.all(Consent, { secret }).find(({ created_at }) => addHours(created_at!, 1) > utcNow());

/** Only the first answer counts. Later ones, for example after a double click, get the same result. */
export function answerConsent(store: Store, consent: Consent, isAllowed: boolean): Consent {
  if (consent.is_linked !== undefined) return consent;
  const { garage_id, provider } = consent;
  const answered = { ...consent, is_linked: isAllowed && !connectedProvider(store, garage_id, provider) };
  store.save(Consent, answered);
  if (answered.is_linked) store.add(Link, { garage_id, provider, created_at: utcNow() });
  return answered;
}

const TallyExport = defineRecord('tally export', 'id', {}, { ...texts('type sales_xml_link'), ...times('date_from date_to') });
type TallyExport = RecordOf<typeof TallyExport>;

const createsExport =
  (type: TallyExportType): Handler =>
  (call) => {
    const { date_from = '2000-01-01T00:00:00', date_to = utcNow() } = call.query;
    const days = { date_from: toUtc(date_from), date_to: toUtc(date_to) };
    const file = tallyFile(type, new ReportQuery(call, {}, days.date_from, days.date_to));
    // everybody who knows the address can open the file, so it must be impossible to guess
    const name = `tally-${type.toLowerCase()}-${randomUUID()}.xml`;
    const sales_xml_link = keepFile(call, name, 'application/xml; charset=utf-8', Buffer.from(file));
    return add(call, TallyExport, { type, ...days, sales_xml_link });
  };

const findExports = search<TallyExport>(TallyExport, {
  type: where(({ type }, input) => type === input),
  date_from: since('created_at'),
  date_to: until('created_at'),
});

const findProvider: Handler = ({ store, garage_ids, query }) => ({ provider: connectedProvider(store, garage_ids[0], query['provider']) });

export const integrations: Requests = {
  'GET oms/integrate': plainText((call) => askConsent(call, 'QUICKBOOK')),
  'GET oms/xero/generate': plainText((call) => askConsent(call, 'XERO')),
  'GET oms/integrate/google': (call) => {
    // users can only share their own calendar
    if (Number(call.query['user_id']) !== call.user.user_id) throw new Refusal(ACCESS_DENIED);
    return askConsent(call, 'GOOGLE');
  },
  'GET oms/integrate/provider': findProvider,
  'GET oms/integrate/provider/v2': findProvider,
  'POST oms/tally': createsExport('SALES'),
  'POST oms/tally/receipt': createsExport('SALES_RECEIPT'),
  'POST oms/tally/expense': createsExport('EXPENSE'),
  'GET oms/tally/history': page('tally_results', findExports),
  ...messageCredits,
};
