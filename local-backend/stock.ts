import { creates, list, nothing, page, unavailable, type Requests } from './engine/answers';
import { kind, number, texts } from './engine/records';

const lostSale = kind('lost sale', 'lost_sale_id', { ...texts('part_name customer_name mobile_number reason'), part_id: number });

export const stock = (): Requests => ({
  'GET oms/stock/v2': page('stock_master_response_list'),
  'GET oms/stock': list(),
  'GET oms/stock/summary': nothing,
  'GET oms/stock/not_available/part': page('part_response_list'),
  'GET oms/stock_outflow/history': list(),
  'GET oms/stock_outflow/order_history': list(),
  'POST oms/stock': unavailable,
  'PUT oms/stock/:id': unavailable,
  'POST oms/lost_sale': creates(lostSale),
  'GET oms/stock/garage/:g/group/:group_id': list(),
});
