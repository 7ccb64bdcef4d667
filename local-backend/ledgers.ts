import { changes, creates, list, page, type Requests, unavailable } from './engine/answers';
import { holds, search } from './engine/filters';
import { flag, kind, number, text } from './engine/records';

export const expenseHead = kind('expense head', 'expense_head_id', { expense_head_name: text, generic: flag });
export const ledger = kind('ledger', 'ledger_id', { ledger_type: text, available_credits: number, comment: text });

export const ledgers = (): Requests => ({
  'POST oms/expense': unavailable,
  'PUT oms/expense/:id': unavailable,
  'DELETE oms/expense/:id': unavailable,
  'PUT oms/expense/all': unavailable,
  'GET oms/expense': list(),
  'GET oms/expense/v2': page('expenses'),
  'GET oms/expense/v3': page('expenses'),
  'GET oms/expense/summary': () => ({ total_paid: 0, total_due: 0 }),
  'GET oms/expense/head/v2': page('content', search(expenseHead, { search_string: holds('expense_head_name') })),
  'POST oms/expense/head': creates(expenseHead),
  'PUT oms/expense/head/:id/garage/:g': changes(expenseHead),
  'GET oms/outgoing_payment': list(),
  'POST oms/outgoing_payment/v2': unavailable,
  'GET oms/ledger': list(search(ledger)),
  'POST oms/ledger': unavailable,
  'PUT oms/ledger/:id': unavailable,
  'GET oms/ledger_transaction': page('ledger_transactions'),
  'POST oms/ledger_transaction/contra': unavailable,
});
