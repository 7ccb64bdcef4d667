import { list, nothing, page, type Requests, unavailable } from './engine/answers';

export const purchaseOrders: Requests = {
  'POST oms/purchase_order': unavailable,
  'PUT oms/purchase_order/:id': unavailable,
  'PUT oms/purchase_order/status/:id': unavailable,
  'DELETE oms/purchase_order/:id': unavailable,
  'GET oms/purchase_order/:id': nothing,
  'GET oms/purchase_order/v2': list(),
  'GET oms/purchase_order/v3': page('purchase_order_responses'),
  'GET oms/stock_purchase/part/:part_id': list(),
};
