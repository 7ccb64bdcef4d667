import { nothing, page, type Requests, unavailable } from './engine/answers';

export const integrations: Requests = {
  'GET oms/integrate': unavailable,
  'GET oms/integrate/provider': nothing,
  'GET oms/integrate/provider/v2': nothing,
  'GET oms/integrate/google': unavailable,
  'GET oms/xero/generate': unavailable,
  'POST oms/tally': unavailable,
  'POST oms/tally/receipt': unavailable,
  'POST oms/tally/expense': unavailable,
  'GET oms/tally/history': page('tally_results'),
  'GET ledger/sms_price': unavailable,
  'POST ledger/sms_purchase/initiate_stripe_payment': unavailable,
};
