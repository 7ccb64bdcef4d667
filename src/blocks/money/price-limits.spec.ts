import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/** What sets prices, percents and amounts for customers, with the source that asks what the person may do. A new page goes in here … */
const LIMITED = {
  'blocks/orders/item-row.component.ts': 'blocks/orders/item-row.component.ts',
  'blocks/catalogue/price-sheet/price-row.component.ts': 'pages/catalogue-import/pricing-list/price-kinds.ts',
  'blocks/customers/customer-credit/credit-terms.component.ts': 'blocks/customers/customer-credit/credit-terms.component.ts',
  'pages/inspections/inspection-sheet/items/proposed-item.component.ts':
    'pages/inspections/inspection-sheet/items/proposed-item.component.ts',
  'pages/order-editor/create-repair-order/cart-card.component.ts': 'pages/order-editor/create-repair-order/order-form.ts',
  'pages/order-editor/create-repair-order/order-discount.component.ts': 'pages/order-editor/create-repair-order/order-form.ts',
  'pages/packages/create-contract/contract-items.component.ts': 'pages/packages/create-contract/create-contract.page.ts',
  'pages/packages/create-contract/create-contract.page.html': 'pages/packages/create-contract/create-contract.page.ts',
  'pages/packages/create-service-package/create-service-package.dialog.html':
    'pages/packages/create-service-package/create-service-package.dialog.ts',
};

/** … or here, when its numbers are something else. */
const OTHERS = {
  "the catalogue's own prices, by who may change it":
    'add-part-modal.page inventory-add-stock.page part-prices.component service-fields.component',
  'codes, by who holds LOYALTY_MODULE': 'cashback-part.component discount-code-master.page discount-part.component',
  'what the garage buys and spends':
    'account-book.page approval-lines.component clear-dues.page create-exchange.dialog discounted-row.component expense-editor.component expenses.component part-row.component purchase-line.component return-payment.page vendor-part-return.page',
  'money that is paid, and how a bill is shared or rounded':
    'calculate-insurance.dialog due-row.component insurance-card.component invoice-card.component paying-amount.component cart-row.component start-shift.component stop-shift.component',
  'quantities, times, distances and settings':
    'additional-information.component create-booking-time.dialog create-global-tax-cat.dialog create-reminder.page create-substatus.dialog generate-qr.page global-garage-detailed-info.page list-branch-ibt-request.page opening-stock.component part-fields.component part-table.component property-form.component quantity-cell.component register-garage-user.page reminder-prompt.dialog sales-order-return.page stock-fields.component visit-card.component work-lines.component',
};
const nameOf = (path: string) => path.replace(/.*\/|\.(ts|html)$/g, '');

const sources = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((name) => /(?<!\.spec)\.ts$|\.html$/.test(name))
  .map((name) => [name, readFileSync(`src/${name}`, 'utf8')] as const);

test('each field for a number is known to keep the limits of prices, or to need none', () => {
  const withNumbers = sources.filter(([, source]) => /\[appNumber\]=|numbers\.line\(/.test(source)).map(([path]) => nameOf(path));
  const existing = [...Object.keys(LIMITED).map(nameOf), ...Object.values(OTHERS).flatMap((names) => names.split(' '))];
  expect([...new Set(withNumbers)].sort()).toEqual(existing.sort());
});

test('what sets prices for customers asks for the limits', () => {
  const asking = sources.filter(([, source]) => /inject\(PriceLimits\)|priceRights\(/.test(source)).map(([name]) => name);
  expect(Object.values(LIMITED).filter((name) => !asking.includes(name))).toEqual([]);
});
