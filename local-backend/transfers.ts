import { page, type Requests, unavailable } from './engine/answers';

export const transfers: Requests = {
  'GET oms/garage/:g/inter_branch_transfer/stock_in_request': page('stock_in_request_list'),
  'POST oms/garage/:g/inter_branch_transfer/stock_in_request': unavailable,
  'PUT oms/garage/:g/inter_branch_transfer/stock_in_request/:id': unavailable,
  'DELETE oms/garage/:g/inter_branch_transfer/stock_in_request/:id': unavailable,
  'GET oms/garage/:g/inter_branch_transfer/stock_out_request': page('stock_out_request_list'),
  'POST oms/garage/:g/inter_branch_transfer/stock_out_request': unavailable,
  'PUT oms/garage/:g/inter_branch_transfer/stock_out_request/:id': unavailable,
};
