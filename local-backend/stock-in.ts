import { list, plainText, type Requests, unavailable } from './engine/answers';

export const stockIn: Requests = {
  'POST oms/stock_purchase/v1': unavailable,
  'PUT oms/stock_purchase/v1': unavailable,
  'GET oms/stock_purchase/v2': list(),
  'GET oms/stock_purchase/:purchase_order_id': () => ({ stock_purchases: [], expenses: [] }),
  'GET oms/stock_purchase/regenerate/:purchase_order_id': plainText(() => ''),
};
