import { expect, it } from 'vitest';
import { percentOffAll, priceRights, refusedOffer } from './price-limits';

it.each([
  [{ roles: 'EDIT_ORDER' }, { mayChangePrices: true, maxDiscount: undefined, isUnlimited: true, mayDiscountByAmount: true }],
  [
    { roles: 'EDIT_ORDER', max_discount: 0 },
    { mayChangePrices: true, maxDiscount: 0, isUnlimited: false, mayDiscountByAmount: false },
  ],
  [
    { roles: 'GARAGE_OWNER', max_discount: 10 },
    { mayChangePrices: true, maxDiscount: 10, isUnlimited: false, mayDiscountByAmount: true },
  ],
  [
    { roles: 'EDIT_ORDER,PRICE_EDIT_RESTRICTED' },
    { mayChangePrices: false, maxDiscount: undefined, isUnlimited: false, mayDiscountByAmount: false },
  ],
])('gives %j the rights %j', (user, rights) => expect(priceRights({ user_id: 1, ...user })).toEqual(rights));

it.each<
  [
    string,
    maxDiscount: number | undefined,
    price: number,
    discount: number,
    granted: [price: number, discount: number],
    ReturnType<typeof refusedOffer>,
  ]
>([
  ['anything without a limit', undefined, 1, 99, [620, 0], undefined],
  ['the highest percent', 10, 620, 10, [620, 0], undefined],
  ['more than the highest percent', 10, 620, 10.5, [620, 0], 'percent'],
  ['any discount at all', 0, 620, 1, [620, 0], 'percent'],
  ['a price that is lower by the highest percent', 10, 558, 0, [620, 0], undefined],
  ['a price below that', 10, 557.99, 0, [620, 0], 'price'],
  ['a lower price with a percent on top', 10, 558, 10, [620, 0], 'price'],
  ['what a colleague has granted', 10, 400, 25, [400, 25], undefined],
  ['less than a colleague has granted', 10, 450, 20, [400, 25], undefined],
  ['more than a colleague has granted', 10, 390, 0, [400, 25], 'price'],
])('checks an offer: %s', (_what, maxDiscount, price, discount, [before, off], refused) =>
  expect(refusedOffer({ ...priceRights(null), maxDiscount }, { price, discount }, { price: before, discount: off }, 620)).toBe(refused),
);

it.each([
  ['the sum', 180, [100, 100], [0, 0], 10],
  ['one item', 190, [90, 100], [10, 0], 5],
  ['both items and their sum', 162, [90, 90], [10, 10], 19],
  ['nothing', 0, [], [], 0],
])('calculates the discount of a package if the user lowers %s', (_what, price, totals, lowered, percent) =>
  expect(
    percentOffAll(
      price,
      totals.map((total, index) => ({ total, lowered: lowered[index]! })),
    ),
  ).toBeCloseTo(percent),
);
