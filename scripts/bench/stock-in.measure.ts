import { newTotal, ROWS } from './new-total';

const items = Array.from({ length: ROWS }, (_, part_id) => ({
  ...{ part_id: 1_000_000 + part_id, part_name: `Part ${part_id}`, quantity: 2 },
  ...{ purchase_price: 100 + part_id, purchase_tax_category_id: 1, mrp: 200 + part_id, tax_category_id: 1 },
}));

export default newTotal({
  name: 'Delivery',
  address: '/tabs/private/inventory-stock-in',
  given: { purchaseOrder: { purchase_order_id: 1, items, garage_vendor: { garage_vendor_id: 1, vendor_name: 'Vendor' } } },
  goOn: (page) => page.getByRole('button', { name: 'Next' }).click(),
  row: 'app-part-row',
  price: 'PURCHASE PRICE (WITHOUT TAX) (₹)',
  total: 'ion-footer .vm-total',
});
