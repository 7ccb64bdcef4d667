import { expect, it } from 'vitest';
import type { PageParams } from '#core/pages/page-table';
import type { Garage, GarageUser } from '#core/session/records';
import { toGarageProperties } from '#backend/garage-properties';
import type { CustomerAmcPackage } from '#backend/contracts';
import type { DiscountCode } from '#backend/discounts';
import type { Order } from '#backend/orders';
import { orderError } from './order-errors';
import { OrderForm } from './order-form';

const garage: Garage = { garage_id: 4, garage_name: 'G', time_zone: 'Asia/Kolkata', is_tax_applicable: true };
const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const service = { service: { service_id: 1, service_display_name: 'Wash', price: 100 }, quantity: 1, discount: 0, tax_category };
const part = { part: { part_id: 1, part_display_name: 'Filter', mrp: 100 }, quantity: 1, discount: 0, tax_category };

const visit = { userInfo: { user_id: 7, display_name: 'A' }, vehicleInfo: { user_car_id: 8 } };
const open = (params: Partial<PageParams['CreateRepairOrder']> = {}, user: Partial<GarageUser> = {}) =>
  new OrderForm({ params: { ...visit, ...params }, garage, user: { user_id: 1, ...user }, upload: () => Promise.resolve('stored.png') });
const garageProperties = (stored: Record<string, string>) =>
  toGarageProperties(Object.entries(stored).map(([property_name, property_value]) => ({ garage_id: 4, property_name, property_value })));
const asSent = (value: unknown) => JSON.parse(JSON.stringify(value)) as unknown;

const stored: Order = {
  order_id: 3,
  external_order_id: 10401,
  order_status: 'IN_PROGRESS',
  order_type: 'AMC',
  garage_id: 4,
  customer_id: 7,
  user_car_id: 8,
  paid_amount: 0,
  due_amount: 118,
  discount: 0,
  created_at: '2025-12-20T03:30:00',
  total_invoice_amount: 118,
  appointment_id: 5,
  inspection_id: 6,
  customer_amc_package_id: 9,
  discount_code_id: 2,
  discount_code: 'TEN',
  fuel_tank_value: 40,
  labour_estimate: 100,
  parts_estimate: 0,
  odometer_reading: 48210,
  item_wise_discount: true,
  amc_invoice: false,
  split_bill_enabled: false,
  insurance_company_id: 11,
  packages: [{ package_id: 1, package_name: 'P', price: 5 }],
  services_break_up: [
    { service_id: 1, service_name: 'Wash', quantity: 1, unit_price: 100, price: 100, discount: 0, tax_category, tax_inclusive: false },
  ],
  parts_break_up: [],
  tags: [{ tag_id: 1, tag_name: 'Fleet', tag_color: '#000' }],
  comments: 'Brakes squeal,AC',
  garage_recommendation: '1. Coolant\n',
  order_properties: [{ key: 'SIGNATURE', value: 'data:' }],
  pre_service_images: ['before.png'],
  post_service_images: ['after.png'],
  estimated_delivery_time: '2025-12-24T12:00:00',
};

it('sends an unchanged order as it was stored', () => {
  const { order_id, external_order_id, order_status, tags, ...kept } = stored;
  const { paid_amount, due_amount, discount, created_at, ...request } = kept;
  expect(asSent(open({ mode: 'EDIT', order: stored }).request())).toEqual({
    ...request,
    status: order_status,
    tag_ids: [1],
    // in the garage's time zone, like all times that pages pass on
    estimated_delivery_time: '2025-12-24T17:30',
  });
});

/** Opens the order again after it was stored, as a user who may give a discount of up to 10 %. */
const openAgain = (form: OrderForm) =>
  open(
    { mode: 'EDIT', order: { ...stored, ...(asSent(form.request()) as Order), customer_amc_package_id: undefined } },
    { max_discount: 10 },
  );
const inCart = ({ cart }: OrderForm) => [
  cart.discount.option(),
  Number(cart.discount.value()),
  ...[...cart.services.entries(), ...cart.parts.entries()].map((entry) => Number(entry.entered().discount)),
  cart.totals().order.total,
];

it('shows the discount on a stored order as it was typed', () => {
  const form = open();
  form.cart.services.taxInclusive.set(false);
  form.cart.parts.taxInclusive.set(false);
  form.cart.services.setRows([{ ...service, discount: 10 }]);
  form.cart.parts.setRows([{ ...part, quantity: 2 }]);
  form.cart.discount.enter(58);
  const again = openAgain(form);
  expect([inCart(again), again.isEdited]).toEqual([['A', 58, 10, 0, 273.76], false]);
  // the owner has given more than this user may give
  expect(orderError(again, '2025-12-23')).toBeUndefined();
  again.cart.parts.entries()[0]!.setQuantity(4);
  expect(inCart(again)).toEqual(['A', 58, 10, 0, 509.76]);
  expect([again.cart.discount.enter(59), again.cart.discount.enter('')]).toEqual(['aboveLimit', undefined]);
  expect([inCart(again), again.request().whole_discount]).toEqual([['A', 0, 10, 0, 578.2], null]);
});

it('lets users who may not change prices save an order whose discount is too high by now, but not bill it', () => {
  const form = open();
  form.cart.parts.setRows([part]);
  form.cart.discount.enter(80);
  const smaller = { ...stored, ...(asSent(form.request()) as Order) };
  smaller.parts_break_up[0]!.quantity = 0.5;
  const errorFor = (mode: 'EDIT' | 'PREPARE_INVOICE', roles?: string) =>
    orderError(open({ mode, order: smaller }, { roles }), '2025-12-23');
  expect(errorFor('EDIT', 'PRICE_EDIT_RESTRICTED')).toBeUndefined();
  for (const error of [errorFor('EDIT'), errorFor('PREPARE_INVOICE', 'PRICE_EDIT_RESTRICTED')]) expect(error).toMatch(/^Discount/);
});

it('keeps the original terms of a code, and refuses an order that no longer meets them', () => {
  const code = { discount_code_id: 5, discount_code: 'FEST', status: true, valid_from: '2024-01-01T00:00:00', garage_id: [4] };
  const form = open();
  form.cart.parts.setRows([part, { ...part, part: { ...part.part, part_id: 2 }, discount: 20 }]);
  form.cart.code.apply({ ...code, discount_type: 'PERCENTAGE', discount_value: 15, minimum_order_amount: 150 });
  const again = openAgain(form);
  expect(inCart(again).slice(2)).toEqual([0, 20, 153]);
  // the garage has changed the code since, and ended it
  again.cart.code.recognize({ ...code, status: false, discount_type: 'PERCENTAGE', discount_value: 50, max_discount: 1 });
  again.cart.parts.entries()[0]!.setQuantity(2);
  expect([inCart(again).at(-1), orderError(again, '2025-12-23')]).toEqual([238, undefined]);
  again.cart.parts.entries()[0]!.remove();
  expect(orderError(again, '2025-12-23')).toMatch(/minimum order value/);
  again.cart.code.remove();
  expect([inCart(again).slice(2), orderError(again, '2025-12-23')]).toEqual([[20, 80], undefined]);
});

it('uses the current terms of a code for an older order only after its cart has changed', () => {
  const order = { ...stored, services_break_up: [{ ...stored.services_break_up[0]!, discount: 15 }], total_invoice_amount: 100.3 };
  const form = open({ mode: 'EDIT', order: { ...order, customer_amc_package_id: undefined } });
  // the code gave 15 % when it was applied to the order
  form.cart.code.recognize({ discount_code_id: 2, discount_type: 'PERCENTAGE', discount_value: 50 });
  expect([form.cart.totals().order.total, form.request().whole_discount]).toEqual([100.3, undefined]);
  form.cart.services.entries()[0]!.setQuantity(2);
  expect([form.cart.totals().order.total, form.request().whole_discount?.discount_value]).toEqual([118, 50]);
});

it('compares the minimum of a code with the value including tax if the order is a counter sale', () => {
  const form = open();
  form.cart.parts.taxInclusive.set(false);
  form.cart.parts.setRows([{ ...part, quantity: 4 }]);
  const terms = { discount_type: 'AMOUNT', discount_value: 50, minimum_order_amount: 450 } as const;
  const code = { discount_code_id: 5, discount_code: 'FEST', status: true, valid_from: '2024-01-01T00:00:00', garage_id: [4] };
  form.cart.code.apply({ ...code, ...terms });
  const errorOf = (order_type: Order['order_type']) => {
    const order = { ...stored, ...(asSent(form.request()) as Order), order_type };
    return orderError(open({ mode: 'EDIT', order }), '2025-12-23');
  };
  expect(errorOf('COUNTER_SALE')).toBeUndefined();
  expect(errorOf('REPAIR_ORDER')).toMatch(/minimum order value/);
});

it('uses the creation date of an invoice that has no date of its own', () => {
  const invoice = { order_id: 3, garage_id: 4, created_at: '2025-12-20T04:10:30' };
  expect(open({ mode: 'PREPARE_INVOICE', order: { ...stored, invoice } }).bill.date()).toBe('2025-12-20T09:40');
});

it("applies the garage's settings only to what is not set yet", () => {
  const requested = { isServiceTaxInclusive: 'true', isPartTaxInclusive: 'true', isRepairNotification: 'true', isFeedback: 'true' };
  const edited = open({ mode: 'EDIT', order: stored });
  const created = open({ mode: 'CREATE' });
  created.notify.set(false);
  created.deliveryTime.set('2025-12-24T10:00');
  for (const form of [edited, created]) form.applyProperties(garageProperties(requested));
  const state = ({ cart, notify, bill, deliveryTime }: OrderForm) => [cart.terms(), notify(), bill.feedback(), deliveryTime()];
  expect(state(edited)).toEqual([
    { isGstActive: true, serviceTaxInclusive: false, partTaxInclusive: true },
    false,
    true,
    '2025-12-24T17:30',
  ]);
  expect(state(created)).toEqual([
    { isGstActive: true, serviceTaxInclusive: true, partTaxInclusive: true },
    false,
    true,
    '2025-12-24T10:00',
  ]);
});

it('restores a draft, and adds the requests of another visit', () => {
  const form = open({ comment: 'Brakes', odometer: 100 });
  expect(form.draft()).toBeUndefined();
  form.cart.services.setRows([service]);
  form.cart.services.taxInclusive.set(true);
  form.cart.discount.enter(10);
  form.requests.set(['Brakes', 'AC']);
  form.odometer.set(120);
  form.before.load(['before.png']);
  const draft = asSent(form.draft()) as NonNullable<ReturnType<OrderForm['draft']>>;

  const again = open({ comment: 'Brakes', odometer: 100 });
  again.restore(draft);
  again.applyProperties(garageProperties({}));
  const { order_fulfilment_date, estimated_delivery_time, ...request } = again.request();
  expect(form.request()).toMatchObject(request);

  const later = open({ comment: 'Horn', odometer: 500 });
  later.restore(draft);
  expect(later.request()).toMatchObject({
    comments: 'Horn,Brakes,AC',
    odometer_reading: 500,
    total_invoice_amount: request.total_invoice_amount,
  });
  expect(later.request().uuid).not.toBe(request.uuid);
});

it('stores the contract that an order uses, and restores it only from a draft for the same vehicle', () => {
  const form = open();
  form.cart.services.setRows([service]);
  expect(form.request()).toMatchObject({ order_type: 'REPAIR_ORDER' });
  form.cart.contract.setCurrent({
    customer_package_id: 9,
    services: [],
    parts: [],
    discount_on_services: 50,
  } as unknown as CustomerAmcPackage);
  form.cart.contract.apply();
  const used = { order_type: 'AMC', customer_amc_package_id: 9, total_invoice_amount: 59 };
  expect(form.request()).toMatchObject(used);

  const draft = asSent(form.draft()) as NonNullable<ReturnType<OrderForm['draft']>>;
  const [again, other] = [open({ comment: 'Horn' }), open({ vehicleInfo: { user_car_id: 88 } })];
  for (const orderForm of [again, other]) orderForm.restore(draft);
  expect(again.request()).toMatchObject(used);
  expect(other.request()).toMatchObject({ order_type: 'REPAIR_ORDER', total_invoice_amount: 118 });
  expect(other.request()).not.toHaveProperty('customer_amc_package_id');
});

it('restores a draft without the discounts agreed with another customer', () => {
  const form = open();
  form.cart.services.setRows([service, service]);
  form.cart.setCredit({ enabled: true, service_discount: 10 });
  form.cart.services.entries()[1]!.setDiscount(3);
  const draft = form.draft()!;
  const discounts = (next: OrderForm, service_discount?: number) => {
    next.restore(draft);
    if (service_discount) next.cart.setCredit({ enabled: true, service_discount });
    return next.cart.services.rows().map(({ discount }) => discount);
  };
  const other = () => open({ userInfo: { user_id: 70, display_name: 'B' } });
  expect([discounts(open()), discounts(other()), discounts(other(), 5)]).toEqual([
    [10, 3],
    [0, 3],
    [5, 3],
  ]);
});

it("counts only the user's changes to a stored order as edits, and restores them after a reload", () => {
  const params = { mode: 'PREPARE_INVOICE', order: stored } as const;
  const form = open(params);
  form.cart.setTaxes([{ ...tax_category, tax_category_id: 2, total_value: 5 }]);
  form.cart.setCredit({ enabled: true, service_discount: 10 });
  form.applyProperties(garageProperties({}));
  expect(form.isEdited).toBe(false);

  form.cart.services.entries()[0]!.setQuantity('2');
  form.deliveryTime.set('2025-12-01T10:00');
  form.after.load(['after.png', 'later.png']);
  form.bill.adjustment.set('-5');
  form.bill.notify.set(true);
  const again = open(params);
  again.restore(asSent(form.draft()) as NonNullable<ReturnType<OrderForm['draft']>>);
  expect(again.isEdited).toBe(true);
  expect(again.request()).toEqual(form.request());
  again.applyProperties(garageProperties({}));
  expect([again.bill.adjustment(), again.bill.notify()]).toEqual(['-5', true]);
});

const code = { discount_code_id: 7, discount_code: 'TWENTY', discount_type: 'PERCENTAGE', discount_value: 20 } as DiscountCode;

/** Two users open the same order. The second one to save merges what the first one has stored. */
function merged(theirs: (form: OrderForm) => void, mine: (form: OrderForm) => void, keepsMine = true, done?: boolean) {
  const order: Order = {
    ...stored,
    order_type: 'REPAIR_ORDER',
    customer_amc_package_id: undefined,
    discount_code_id: null,
    parts_break_up: [],
  };
  const [first, form] = [open({ mode: 'EDIT', order }), open({ mode: 'EDIT', order })];
  theirs(first);
  mine(form);
  const latest = { ...order, ...(asSent(first.request()) as Order), estimated_delivery_time: order.estimated_delivery_time };
  latest.services_break_up[0]!.done = done;
  const differences = form.differences(latest);
  form.rebase(latest);
  for (const { apply } of differences) apply(keepsMine);
  const request = form.request();
  const { services_break_up, parts_break_up, comments, garage_recommendation, post_service_images, total_invoice_amount } = request;
  return {
    request,
    both: differences.flatMap(({ conflicts }) => conflicts.map(({ name, now }) => (now ? `${name} (${now})` : name))),
    lines: [...services_break_up, ...parts_break_up].map(({ quantity, ...line }) => [
      'part_id' in line ? line.part_name : 'Wash',
      quantity,
    ]),
    notes: [comments, garage_recommendation, post_service_images],
    whole: request.whole_discount?.discount_value,
    total: total_invoice_amount,
  };
}

it("keeps a colleague's changes where the user has changed nothing", () => {
  const theirs = (form: OrderForm) => {
    form.recommendation.set('The brakes are worn');
    form.after.load(['after.png', 'theirs.png']);
    form.cart.parts.setRows([{ ...part, quantity: 2 }]);
  };
  const mine = (form: OrderForm) => {
    form.requests.set(['Wash it']);
    form.after.load(['mine.png']);
    form.cart.services.entries()[0]!.setQuantity(3);
  };
  expect(merged(theirs, mine)).toMatchObject({
    both: [],
    lines: [
      ['Wash', 3],
      ['Filter', 2],
    ],
    notes: ['Wash it', 'The brakes are worn', ['theirs.png', 'mine.png']],
    // by default, the rates of parts include tax
    total: 554,
  });
});

it.each([
  [true, 3, 'Mine', 354],
  [false, 2, 'Theirs', 236],
])("reports what two users have changed, and keeps one version (the current user's: %s)", (keepsMine, quantity, advice, total) => {
  const change = (count: number, text: string) => (form: OrderForm) => {
    form.recommendation.set(text);
    form.cart.services.entries()[0]!.setQuantity(count);
  };
  expect(merged(change(2, 'Theirs'), change(3, 'Mine'), keepsMine)).toMatchObject({
    both: ['Wash', 'Garage recommendations (Theirs)'],
    lines: [['Wash', quantity]],
    notes: ['Brakes squeal,AC', advice, ['after.png']],
    total,
  });
});

it.each<[string, (form: OrderForm) => unknown, (form: OrderForm) => unknown, object]>([
  [
    'another item, and then a discount on the order',
    ({ cart }) => cart.parts.setRows([part]),
    ({ cart }) => cart.discount.enter(20),
    {
      lines: [
        ['Wash', 1, 10.8257],
        ['Filter', 1, 10.8257],
      ],
      whole_discount: { discount_value: 20 },
    },
  ],
  [
    'a discount on the order, and then another item',
    ({ cart }) => cart.discount.enter(20),
    ({ cart }) => cart.parts.setRows([part]),
    {
      lines: [
        ['Wash', 1, 10.8257],
        ['Filter', 1, 10.8257],
      ],
      whole_discount: { discount_value: 20 },
    },
  ],
  [
    'another item entered without tax, and a percent for all services',
    ({ cart }) => {
      cart.parts.taxInclusive.set(false);
      cart.parts.setRows([part]);
    },
    ({ cart }) => cart.services.discountAll(10),
    {
      lines: [
        ['Wash', 1, 10],
        ['Filter', 1, 0],
      ],
      total_invoice_amount: 224.2,
    },
  ],
  [
    'two requests',
    ({ requests }) => requests.set(['Brakes squeal', 'AC', 'Wipers']),
    ({ requests }) => requests.set(['Horn', 'Brakes squeal']),
    { comments: 'Brakes squeal,Wipers,Horn' },
  ],
  [
    'two custom fields',
    ({ fields }) => fields.set({ Key: '12' }),
    ({ fields }) => fields.set({ Bonnet: 'dent' }),
    { order_properties: [{ key: 'SIGNATURE' }, { key: 'Key', value: '12' }, { key: 'Bonnet', value: 'dent' }] },
  ],
  [
    'a code, and a recommendation',
    ({ cart }) => cart.code.apply(code),
    ({ recommendation }) => recommendation.set('Rotate the tyres'),
    { lines: [['Wash', 1, 20]], discount_code_id: 7, total_invoice_amount: 94.4 },
  ],
  [
    'a recommendation, and a code together with a percent for all services',
    ({ recommendation }) => recommendation.set('Rotate the tyres'),
    ({ cart }) => {
      cart.code.apply({ ...code, applicable_for: 'SERVICE', services_list: [1] });
      cart.services.discountAll(10);
    },
    { lines: [['Wash', 1, 20]], total_invoice_amount: 94.4 },
  ],
  [
    'the description and the quantity of an item',
    ({ cart }) => cart.services.entries()[0]!.set({ description: 'Inside, too' }),
    ({ cart }) => cart.services.entries()[0]!.setQuantity(2),
    { lines: [['Wash', 2, 0]], services_break_up: [{ description: 'Inside, too' }] },
  ],
])('merges different changes of two users without a question: %s', (_, theirs, mine, expected) => {
  const { both, request } = merged(theirs, mine, true, true);
  const lines = [...request.services_break_up, ...request.parts_break_up];
  expect(both).toEqual([]);
  expect({
    ...request,
    lines: lines.map((line) => ['part_id' in line ? line.part_name : 'Wash', line.quantity, line.discount]),
  }).toMatchObject(expected);
  // services are marked as done on another page
  expect(lines[0]!.done).toBe(true);
});

it.each<[string, (form: OrderForm) => unknown]>([
  ['on the order', ({ cart }) => cart.discount.enter(20)],
  ['in a row', ({ cart }) => cart.services.entries()[0]!.setDiscount(20)],
])('asks which version to keep if one user adds a discount %s and the other splits the bill', (_, discount) => {
  const share = ({ cart }: OrderForm) => cart.split.turnOn();
  const [discounted, shared] = [
    { total: 94.4, request: { split_bill_enabled: false } },
    { total: 118, whole: undefined, request: { split_bill_enabled: true } },
  ];
  for (const [theirs, mine, stored, typed] of [
    [share, discount, shared, discounted],
    [discount, share, discounted, shared],
  ] as const) {
    expect(merged(theirs, mine)).toMatchObject({ both: ['Discount', 'Insurance'], ...typed });
    expect(merged(theirs, mine, false)).toMatchObject(stored);
  }
});

it('keeps nothing after the form was reset', () => {
  const form = open();
  form.cart.parts.setRows([part]);
  form.tags.set(stored.tags!);
  form.before.load(['before.png']);
  form.reset();
  expect(form.draft()).toBeUndefined();
  expect(form.request()).toMatchObject({ tag_ids: [], pre_service_images: [], comments: '', total_invoice_amount: 0 });
});

it('reports the first error of a new order', () => {
  const form = open();
  const error = () => orderError(form, '2025-12-23');
  expect(error()).toMatch(/^Please select/);
  form.properties.set(garageProperties({ isTagMandatory: 'true' }));
  form.cart.parts.setRows([part]);
  expect(error()).toMatch(/tag$/);
  form.tags.set(stored.tags!);
  // only services need a delivery time
  expect(error()).toBeUndefined();
  form.cart.services.setRows([service]);
  expect(error()).toMatch(/delivery time$/);
  form.deliveryTime.set('2025-12-24T10:00');
  form.cart.discount.enter(150);
  form.cart.parts.entries()[0]!.remove();
  expect(error()).toMatch(/base amount$/);
});
