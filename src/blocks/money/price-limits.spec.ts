import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/**
 * Components that set prices, percents or amounts for customers, and the files that check what the user may set. Add new components here …
 */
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

/** … or here, if their numbers are something else. */
const OTHERS = {
  'catalogue prices, for users who may change the catalogue':
    'add-part-modal.page inventory-add-stock.page part-prices.component service-fields.component',
  'discount codes, for users with the role LOYALTY_MODULE': 'cashback-part.component discount-code-master.page discount-part.component',
  'purchases and expenses of the garage':
    'account-book.page approval-lines.component clear-dues.page create-exchange.dialog discounted-row.component expense-editor.component expenses.component part-row.component purchase-line.component return-payment.page vendor-part-return.page',
  'payments, and how a bill is split or rounded':
    'calculate-insurance.dialog due-row.component insurance-card.component invoice-card.component paying-amount.component cart-row.component start-shift.component stop-shift.component',
  'quantities, times, distances and settings':
    'additional-information.component create-booking-time.dialog create-global-tax-cat.dialog create-reminder.page create-substatus.dialog generate-qr.page global-garage-detailed-info.page list-branch-ibt-request.page opening-stock.component part-fields.component part-table.component property-form.component quantity-cell.component register-garage-user.page reminder-prompt.dialog sales-order-return.page stock-fields.component visit-card.component work-lines.component',
};
const nameOf = (path: string) => path.replace(/.*\/|\.(ts|html)$/g, '');

const sources = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((name) => /(?<!\.spec)\.ts$|\.html$/.test(name))
  .map((name) => [name, readFileSync(`src/${name}`, 'utf8')] as const);

test('every component with a number field is listed above', () => {
  const withNumbers = sources.filter(([, source]) => /\[appNumber\]=|numbers\.promptField\(/.test(source)).map(([path]) => nameOf(path));
  const listed = [...Object.keys(LIMITED).map(nameOf), ...Object.values(OTHERS).flatMap((names) => names.split(' '))];
  expect([...new Set(withNumbers)].sort()).toEqual(listed.sort());
});

test('every component that sets prices for customers checks the limits of the user', () => {
  const checking = sources.filter(([, source]) => /inject\(PriceLimits\)|priceRights\(/.test(source)).map(([name]) => name);
  expect(Object.values(LIMITED).filter((name) => !checking.includes(name))).toEqual([]);
});
