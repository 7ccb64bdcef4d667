import { expect, it } from 'vitest';
import type { Order } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import { tableName, vehicleTable } from './vehicle-export';

it('exports a vehicle and its orders as a CSV file', () => {
  const van = { user_car_id: 1, display_name: 'Blue Van 2', reg_number: 'KA 1' } as UserCar;
  const order = {
    external_order_id: 10482,
    parts_break_up: [{ part_name: '5" hose', quantity: 4, unit_price: 0.125, discount: 10 }],
    services_break_up: [],
  } as unknown as Order;
  expect(tableName(van)).toBe('Blue_Van_2-details.csv');
  expect(vehicleTable(van, [order]).split('\r\n')).toEqual([
    '\uFEFF"Registration No.","Vehicle Name","VIN No."',
    '"KA 1","Blue Van 2",',
    '""',
    '"Order # 10482"',
    '""',
    '"Part Name","Quantity","Rate","Discount","Amount"',
    '"5"" hose",4,"0.13",10,"0.52"',
    '""',
    '"Service Name","Quantity","Rate","Discount","Amount"',
    '""',
    '""',
    '',
  ]);
});
