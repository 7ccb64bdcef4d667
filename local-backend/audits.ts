import { page, type Requests, unavailable } from './engine/answers';

export const audits: Requests = {
  'GET oms/stock_audit': page('stock_audits'),
  'GET oms/stock_audit/:id': page('stock_audit_part_maps'),
  'POST oms/stock_audit': unavailable,
  'PUT oms/stock_audit/part/:id': unavailable,
  'PUT oms/stock_audit/:id': unavailable,
  'DELETE oms/stock_audit/:id': unavailable,
  'GET oms/stock_audit/:id/stats': () => ({ audited: 0, non_audited: 0 }),
  'POST oms/stock_audit/report/:id': unavailable,
  'GET oms/stock_audit/report/:id': () => '',
};
