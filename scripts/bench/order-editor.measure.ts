import { lines, measureNewTotal } from './new-total';

const order = { order_id: 1, order_status: 'IN_PROGRESS', services_break_up: lines('service'), parts_break_up: lines('part') };
const input = { mode: 'EDIT', order, userInfo: { user_id: 1, display_name: 'Customer' }, vehicleInfo: { user_car_id: 1 } };

export default measureNewTotal({
  name: 'Order',
  address: '/create-repair-order',
  params: input,
  row: 'app-cart-row',
  total: 'ion-footer .vm-total',
});
