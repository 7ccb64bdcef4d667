import { measureNewTotal, ROWS, tax_category } from './new-total';

const parts = Array.from({ length: ROWS }, (_, part_id) => ({
  quantity: 1,
  discount: 0,
  tax_category,
  part: { part_id, part_display_name: `Item ${part_id}`, mrp: 100 + part_id },
}));
/** A fixed discount on the whole sale, so that each key press changes the discount of every row. */
const code = { discount_code_id: 1, discount_code: 'FIFTY', status: true, discount_type: 'AMOUNT', discount_value: 50 };

export default measureNewTotal({
  name: 'Counter sale',
  address: '/inventory-counter-sale',
  params: {
    kept: {
      typed: { customer: { user_id: 1, display_name: 'Customer' }, parts, taxInclusive: true, credit: 0, code: { mark: code, code } },
    },
  },
  row: 'app-item-row',
  total: 'ion-footer .vm-total',
});
