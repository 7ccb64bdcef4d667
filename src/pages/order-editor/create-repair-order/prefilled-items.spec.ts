import { expect, it } from 'vitest';
import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import { toGarageProperties } from '#backend/garage-properties';
import type { Order } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import { itemId } from '#rules/orders/cart';
import type { OrderDraft } from './draft';
import { OrderForm } from './order-form';

const garage: Garage = { garage_id: 4, garage_name: 'G', time_zone: 'Asia/Kolkata', is_tax_applicable: true };
const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const visit = { userInfo: { user_id: 7, display_name: 'A' }, vehicleInfo: { user_car_id: 8 } };
const open = (params: Partial<PageParams['CreateRepairOrder']>) =>
  new OrderForm({ params: { ...visit, ...params }, garage, user: { user_id: 1 }, upload: () => Promise.resolve('stored.png') });

const service = (service_id: number, price: number) => ({ service_id, service_name: 'S', service_display_name: 'S', price });
const bundle = (service_package_id: number, quantity: number, mrp: number) =>
  ({
    service_package_id,
    service_package_name: `P${service_package_id}`,
    mrp,
    services_json: [],
    parts_json: [{ part_id: 1, part_name: 'Oil', quantity, unit_price: 100, price: 100, tax_category, tax_inclusive: true }],
  }) as unknown as ServicePackage;
const booked = {
  appointment_id: 5,
  package: [bundle(1, 1, 118), bundle(2, 2, 236)],
  extra_services: [service(1, 200), service(2, 300)],
  other_parts: [{ part_id: 2, part_display_name: 'Coolant', mrp: 50 }],
  other_parts_json: [{ id: 2, quantity: 2.5 }],
} as unknown as Partial<PageParams['CreateRepairOrder']>;
const approved = (id: number, price: number, quantity: number) => ({ service: service(id, price), quantity, discount: 0 });

const content = ({ cart }: OrderForm) =>
  [...cart.services.rows(), ...cart.parts.rows()].map((row) => [
    itemId(row),
    row.quantity,
    'part' in row ? row.part.mrp : row.service.price,
  ]);
const draftOf = (form: OrderForm) => JSON.parse(JSON.stringify(form.draft())) as OrderDraft;

const BOOKED = [
  [1, 1, 200],
  [2, 1, 300],
  [1, 3, 118],
  [2, 2.5, 50],
];

it('starts with the booked items, at rates with or without tax as the garage enters them', () => {
  const form = open(booked);
  expect(content(form)).toEqual(BOOKED);
  expect(form.request()).toMatchObject({ appointment_id: 5, packages: [{ package_id: 1 }, { package_id: 2, price: 236 }] });
  // the customer's own prices must still be looked up
  expect(form.pricedFor).toBeUndefined();
  form.cart.services.entries()[0]!.setRate(250);
  form.applyProperties(toGarageProperties([{ garage_id: 4, property_name: 'isPartTaxInclusive', property_value: 'false' }]));
  expect(content(form)).toEqual([
    [1, 1, 250],
    [2, 1, 300],
    [2, 2.5, 50],
    [1, 3, 100],
  ]);
});

it('adds booked items to a draft only once, and does not bring removed ones back', () => {
  const begun = open({});
  begun.cart.services.setRows([approved(9, 10, 1)]);
  const form = open(booked);
  form.restore(draftOf(begun));
  expect(content(form)).toEqual([[9, 1, 10], ...BOOKED]);
  form.cart.services.entries()[1]!.remove();
  form.cart.parts.taxInclusive.set(false);
  const again = open(booked);
  again.restore(draftOf(form));
  expect(content(again)).toEqual(content(form));
});

it('merges a service that was booked separately and in a package, even before taxes are loaded', () => {
  const line = { service_id: 1, service_name: 'Oil change', quantity: 1, unit_price: 100, price: 100, tax_category };
  const oil = { service_package_id: 3, service_package_name: 'Oil', mrp: 118, services_json: [line], parts_json: [] };
  const catalogued = { ...service(1, 100), tax_category_id: 1, is_generic: true, vehicles: [] };
  const params = { ...booked, package: [oil as unknown as ServicePackage], extra_services: [catalogued], other_parts: [] };
  const begun = open({});
  begun.cart.services.setRows([{ ...approved(1, 100, 1), tax_category }]);
  const form = open(params);
  form.cart.setTaxes([tax_category, { ...tax_category, tax_category_id: 2 }]);
  expect(content(form)).toEqual([[1, 2, 100]]);
  expect(form.cart.totals().order.total).toBe(236);
  form.restore(draftOf(begun));
  expect(content(form)).toEqual([[1, 3, 100]]);
});

it('has no draft until the user has changed something', () => {
  const form = open({ ...booked, comment: 'Horn is silent\nBrakes squeal' });
  form.applyProperties(toGarageProperties([]));
  form.cart.setTaxes([tax_category]);
  form.cart.setCredit({ enabled: true, service_discount: 5, part_discount: 5 });
  form.setAppliedAppointment(5);
  expect([form.requests(), form.draft()]).toEqual([['Horn is silent', 'Brakes squeal'], undefined]);
  form.tags.set([{ tag_id: 1, tag_name: 'VIP', tag_color: 'red' }]);
  expect(form.draft()).toBeDefined();
  form.tags.set([]);
  form.cart.services.entries()[0]!.setDiscount(10);
  expect(form.draft()).toBeDefined();
  form.reset();
  expect(form.draft()).toBeDefined();
});

it.each([
  ['at the same price', 100, [3], 354],
  ['at another price', 80, [1, 2], 306.8],
])('adds a service of a booked package that was also approved at the inspection %s', (_, price, quantities, total) => {
  const line = { service_id: 1, service_name: 'Wash', quantity: 1, unit_price: 100, price: 118, tax_category, tax_inclusive: true };
  const care = { service_package_id: 3, service_package_name: 'Care', mrp: 118, services_json: [line], parts_json: [] };
  const form = open({
    appointment_id: 5,
    package: [care as unknown as ServicePackage],
    inspectionId: 6,
    inspectionServices: [{ ...approved(1, price, 2), service: { ...service(1, price), tax_category_id: 1 } }],
  });
  form.applyProperties(toGarageProperties([]));
  form.cart.setTaxes([tax_category, { ...tax_category, tax_category_id: 2 }]);
  expect(form.cart.services.rows().map(({ quantity }) => quantity)).toEqual(quantities);
  expect(form.cart.totals().order.total).toBe(total);
});

it("merges a booked and an approved service if the customer's own price is the approved one", () => {
  const form = open({ ...booked, inspectionId: 6, inspectionServices: [approved(1, 150, 1)] });
  form.cart.services.entries()[0]!.offer(150);
  form.mergeEqualRows();
  expect(content(form).slice(0, 2)).toEqual([
    [1, 2, 150],
    [2, 1, 300],
  ]);
  expect(form.draft()).toBeUndefined();
});

it('adds the items of an inspection only once, even if the order is started again', () => {
  const first = open({ ...booked, inspectionId: 6, inspectionServices: [approved(1, 200, 0.5), approved(3, 40, 2)] });
  expect(content(first).slice(0, 3)).toEqual([
    [1, 1.5, 200],
    [2, 1, 300],
    [3, 2, 40],
  ]);
  first.cart.services.entries()[1]!.setRate(320);
  const second = open({ ...booked, inspectionId: 6, inspectionServices: [approved(1, 200, 0.5)] });
  second.restore(draftOf(first));
  expect(content(second).slice(0, 3)).toEqual([
    [1, 1.5, 200],
    [2, 1, 320],
    [1, 3, 118],
  ]);
  // the draft of another vehicle is ignored without asking the user
  const other = open({ vehicleInfo: { user_car_id: 88 }, inspectionId: 9, inspectionServices: [approved(4, 5, 1)] });
  other.restore(draftOf(first));
  expect(content(other)).toEqual([[4, 1, 5]]);
});

it('changes only the quantities of a stored order, which then counts as edited', () => {
  const line = { service_name: 'S', unit_price: 100, price: 100, discount: 0, tax_category, tax_inclusive: false, done: true };
  const order = {
    order_id: 3,
    order_status: 'IN_PROGRESS',
    comments: 'Horn',
    parts_break_up: [],
    services_break_up: [
      { ...line, service_id: 1, quantity: 3, insurance_percentage: 40, description: 'By hand' },
      { ...line, service_id: 2, quantity: 1 },
    ],
  } as unknown as Order;
  const row = (id: number, quantity: number) => ({ ...approved(id, 100, quantity), tax_category });
  const form = open({ mode: 'EDIT', order, inspectionId: 6, inspectionServices: [row(1, -0.5), row(2, -1), row(3, 1)] });
  const { services_break_up, ...request } = form.request();
  expect(services_break_up).toMatchObject([
    { service_id: 1, quantity: 2.5, done: true, insurance_percentage: 40, description: 'By hand' },
    { service_id: 3, quantity: 1 },
  ]);
  expect(request).toMatchObject({ comments: 'Horn', inspection_id: 6 });
  expect(form.isEdited).toBe(true);
});
