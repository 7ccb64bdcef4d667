import { expect, it } from 'vitest';
import type { ServicePackage } from '#backend/packages';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { rateOf } from '#rules/money/line';
import { packageError } from './package-errors';
import { type PackageFitment, storedFitment } from './package-fitment';
import { PackageForm } from './package-form';

const tax = (total_value: number) => ({ tax_category_id: total_value, tax_name: 'GST', total_value, tax_component_list: [] });
const service = (price: number, quantity = 1, discount = 0, rate = 18): ServiceLineItem => ({
  service: { service_id: 1, service_display_name: 'Wash', price },
  quantity,
  discount,
  tax_category: tax(rate),
});
const part = (mrp: number, quantity = 1, discount = 0, rate = 18): PartLineItem => ({
  part: { part_id: 1, part_display_name: 'Filter', mrp },
  quantity,
  discount,
  tax_category: tax(rate),
});

interface Content {
  services?: ServiceLineItem[];
  parts?: PartLineItem[];
  taxInclusive?: boolean;
  isGstActive?: boolean;
}
function formOf({ services = [], parts = [], taxInclusive = false, isGstActive = true }: Content) {
  const form = new PackageForm(isGstActive);
  form.services.set(services, taxInclusive);
  form.parts.set(parts, taxInclusive);
  form.set({ service_package_name: 'Summer check', package_type: '1' });
  return form;
}
/** The package as the backend returns it. */
const saved = (form: PackageForm, changes: Partial<ServicePackage> = {}) =>
  ({ service_package_id: 7, ...JSON.parse(JSON.stringify(form.request(1))), ...changes }) as ServicePackage;

it.each<[string, Content, { mrp: number; discount: number }, object]>([
  ['tax on top of the rate', { services: [service(100, 2, 10)] }, { mrp: 212.4, discount: 20 }, { unit_price: 100, price: 200 }],
  [
    'tax included in the rate',
    { services: [service(118, 1, 10)], taxInclusive: true },
    { mrp: 106.2, discount: 10 },
    { unit_price: 100, price: 118, tax_inclusive: true },
  ],
  ['a rate of 33.33', { parts: [part(33.33, 3, 5, 12)] }, { mrp: 106.39, discount: 5 }, { unit_price: 33.33 }],
  [
    'a rate of 33.33 including tax',
    { parts: [part(33.33, 3, 5, 12)], taxInclusive: true },
    { mrp: 94.99, discount: 4.46 },
    { tax_inclusive: true },
  ],
  ['a tax of 0 %', { parts: [part(50, 1, 0, 0)], taxInclusive: true }, { mrp: 50, discount: 0 }, { unit_price: 50, price: 50 }],
])('calculates the price with %s', (_, content, price, line) => {
  const { services_json, parts_json, ...sums } = formOf(content).request(1);
  expect(sums).toMatchObject(price);
  const [stored] = [...services_json!, ...parts_json!];
  expect(stored).toMatchObject(line);
  expect(stored!.tax_inclusive).toBe('tax_inclusive' in line || undefined);
});

it('has its own discount only if no line has one', () => {
  const form = formOf({ services: [service(500)], isGstActive: false });
  form.discount.set('50');
  expect(form.price()).toEqual({ mrp: 450, discount: 50 });
  const [entry] = form.services.entries();
  entry!.setDiscount(10);
  expect([form.hasLineDiscounts(), form.price()]).toEqual([true, { mrp: 450, discount: 50 }]);
  entry!.setDiscount(0);
  expect([form.discount(), form.price()]).toEqual([0, { mrp: 500, discount: 0 }]);
});

it.each<[string, Content]>([
  ['a rate of 100 including 18 % tax', { parts: [part(100)], taxInclusive: true }],
  ['a last line without tax', { services: [service(118), service(40, 1, 0, 0)], taxInclusive: true }],
  ['lines with discounts', { services: [service(33.33, 3, 5, 12)], parts: [part(118, 1, 10)] }],
])('sends an unchanged package as it was loaded: %s', (_, content) => {
  const existing = saved(formOf(content));
  const form = new PackageForm(true, existing);
  expect(saved(form)).toEqual(existing);

  // the same after a reload of the page
  form.restore(structuredClone(form.draft()));
  expect(form.isEdited()).toBe(false);
  expect(form.price()).toEqual({ mrp: existing.mrp, discount: existing.discount });
  const rates = (lines: ServicePackage['services_json']) => lines.map(({ unit_price }) => Number(unit_price.toFixed(9)));
  expect(rates(saved(form).services_json)).toEqual(rates(existing.services_json));
});

it('keeps the changes that a colleague has stored, in addition to the user’s own', () => {
  const existing = saved(formOf({ services: [service(300)], parts: [part(500)] }));
  const form = new PackageForm(true, existing);
  const colleague = new PackageForm(true, existing);
  colleague.services.entries()[0]!.setRate(350);
  colleague.services.set(
    [...colleague.services.rows(), { ...service(40), service: { service_id: 2, service_display_name: 'Polish', price: 40 } }],
    false,
  );
  colleague.parts.set([], true);
  colleague.set({ publish: true });
  const latest = saved(colleague);

  form.services.entries()[0]!.setQuantity(2);
  form.set({ description: 'Twice' });
  form.update(latest);
  const { services_json, parts_json, ...sent } = form.request(1);
  expect(services_json).toMatchObject([
    { service_id: 1, quantity: 2, unit_price: 350 },
    { service_id: 2, quantity: 1, unit_price: 40 },
  ]);
  expect([parts_json, sent]).toEqual([[], expect.objectContaining({ publish: true, description: 'Twice', mrp: 873.2 })]);

  // a user who has typed nothing sends what is stored
  const other = new PackageForm(true, existing);
  other.update(latest);
  expect([saved(other), other.isEdited()]).toEqual([latest, false]);
});

it('merges the rows of two users if only one of them enters rates including tax', () => {
  const packageWithPrices = (...prices: number[]) =>
    saved(
      formOf({
        services: prices.map((price, service_id) => ({ ...service(price), service: { service_id, service_display_name: 'Wash', price } })),
        parts: prices.map((mrp, part_id) => ({ ...part(mrp), part: { part_id, part_display_name: 'Filter', mrp } })),
      }),
    );
  const form = new PackageForm(true, packageWithPrices(100, 500, 50));
  const lists = [form.services, form.parts];
  for (const { entries, taxInclusive } of lists) {
    // the first item now costs 100 including tax, the second keeps its price
    taxInclusive.set(true);
    entries()[1]!.setRate('590');
  }
  const prices = () => lists.map(({ amounts }) => amounts().map(({ total }) => Number(total.toFixed(2))));
  form.update(packageWithPrices(100, 600, 50, 200));
  expect(prices()).toEqual(Array(2).fill([100, 708, 50, 236]));
  // changing the tax setting doesn't bring back a row that a colleague has removed
  form.update(packageWithPrices(100, 600));
  expect(prices()).toEqual(Array(2).fill([100, 708]));
  // and doesn't undo a price change of a colleague
  form.update(packageWithPrices(200, 600));
  expect(prices()).toEqual(Array(2).fill([236, 708]));
});

it.each([
  ['this user', 118, 100],
  ['the colleague', 100, 118],
])('if two users switch to rates including tax, the price stays the same if %s has kept it', (_, mine, theirs) => {
  const form = new PackageForm(true, saved(formOf({ services: [service(100)] })));
  form.services.taxInclusive.set(true);
  if (mine !== 100) form.services.entries()[0]!.setRate(String(mine));
  form.update(saved(formOf({ services: [service(theirs)], taxInclusive: true })));
  expect(form.services.total()).toBe(118);
});

it('takes over the tax setting of a colleague, even if the stored rates are rounded differently', () => {
  const existing = saved(formOf({ services: [service(1000)], parts: [part(500)], taxInclusive: true }));
  for (const line of existing.services_json) line.unit_price = 847.4576;
  const form = new PackageForm(true, existing);
  form.services.set(
    [...form.services.rows(), { ...service(200), service: { service_id: 2, service_display_name: 'Wax', price: 200 } }],
    true,
  );
  form.update(saved(formOf({ services: [service(1000)], parts: [part(500)] })));
  expect([form.services.taxInclusive(), form.services.total()]).toEqual([false, expect.closeTo(1380, 1)]);
});

it('takes over the tax setting of a colleague and converts the rates that the user has typed', () => {
  const existing = saved(formOf({ services: [service(100)] }));
  const form = new PackageForm(true, existing);
  form.services.entries()[0]!.setRate('200');
  form.update(saved(formOf({ services: [service(118)], taxInclusive: true })));
  expect([form.services.taxInclusive(), form.services.total()]).toEqual([true, 236]);
  expect(rateOf(form.services.rows()[0]!)).toBe(236);
});

it('keeps the stored lines of an inactive package, unless they were changed', () => {
  const form = new PackageForm(true, saved(formOf({ services: [service(100)] }), { active: false }));
  expect(form.request(1)).toMatchObject({ active: false, services_json: null, parts_json: null, services_list: [1] });
  expect(form.request(1, true).services_json).toHaveLength(1);
  form.services.entries()[0]!.setQuantity(2);
  expect(form.request(1).services_json).toMatchObject([{ quantity: 2 }]);
});

it('keeps two lines of the same item when the picker returns them', () => {
  const form = formOf({ services: [service(100), service(40)] });
  form.services.setPickedRows(form.services.rows(), []);
  expect(form.services.rows().map((row) => row.service.price)).toEqual([100, 40]);
});

const chosen = (brandIds: number[], models: { brand_id: number; model_id: number }[] = []): PackageFitment => ({
  scope: 'CHOSEN',
  choice: { brandIds, models },
});
it.each<[string, PackageFitment, object]>([
  ['all vehicles', { scope: 'ALL' }, { generic: true, vehicle_class_id: null, vehicles: [] }],
  [
    'a class of vehicles',
    { scope: 'CLASS', vehicle_class_id: 3, vehicles: [{ model_id: 5 }] },
    { generic: false, vehicle_class_id: 3, vehicles: [{ model_id: 5 }] },
  ],
  [
    'one model of a brand and all models of another',
    chosen([1, 2], [{ brand_id: 1, model_id: 5 }]),
    { generic: false, vehicle_class_id: null, vehicles: [{ brand_id: 1, model_id: 5 }, { brand_id: 2 }] },
  ],
])('stores and loads a package for %s', (_, fitment, stored) => {
  const form = formOf({ services: [service(100)] });
  form.set({ fitment });
  expect(storedFitment(fitment)).toEqual(stored);
  expect(new PackageForm(true, saved(form)).fields().fitment).toEqual(fitment);
});

it.each<[string, PackageFitment, PackageFitment, PackageFitment, boolean]>([
  ['different brands', chosen([1, 2]), chosen([1, 3]), chosen([1, 3, 2]), false],
  ['brands, while the colleague has chosen all vehicles', chosen([1, 2]), { scope: 'ALL' }, chosen([1, 2]), true],
  ['the same brands', chosen([1, 2]), chosen([1, 2]), chosen([1, 2]), false],
])('merges the vehicles that two users have chosen, or reports a conflict: %s', (_, mine, theirs, merged, isAsked) => {
  const before = formOf({ services: [service(100)] });
  before.set({ fitment: chosen([1]) });
  const [form, colleague] = [new PackageForm(true, saved(before)), new PackageForm(true, saved(before))];
  form.set({ fitment: mine });
  colleague.set({ fitment: theirs, description: 'Theirs' });
  form.update(saved(colleague));
  expect(form.fields()).toMatchObject({ fitment: merged, description: 'Theirs' });
  expect(form.theirs()).toEqual(isAsked ? { fitment: theirs } : {});
});

it('accepts a discount up to the price including tax', () => {
  const form = formOf({ services: [service(500)] });
  const errors = ['590', '590.01', '-1'].map((typed) => {
    form.discount.set(typed);
    return packageError(form);
  });
  expect(errors).toEqual([undefined, 'Please enter valid discount', 'Please enter valid discount']);
});

it.each<[string, Content, Parameters<PackageForm['set']>[0], string | undefined]>([
  ['no items', {}, {}, 'Please select at least one service or part'],
  ['no class', { services: [service(1)] }, { fitment: { scope: 'CLASS', vehicles: [] } }, 'Please select class/model'],
  ['no brand', { services: [service(1)] }, { fitment: chosen([]) }, 'Please select class/model'],
  ['no quantity', { parts: [part(1, 0)] }, {}, 'Entered part quantity must be greater than 0'],
  ['neither type nor name', { parts: [part(1)] }, { package_type: '', service_package_name: '' }, 'Please select package type'],
  ['only spaces as its name', { parts: [part(1)] }, { service_package_name: ' ' }, 'Package name should not be empty'],
  ['nothing missing', { services: [service(0)] }, {}, undefined],
])('checks a package with %s', (_, content, fields, error) => {
  const form = formOf(content);
  form.set(fields);
  expect(packageError(form)).toBe(error);
});
