import type { Order, PartBreakupItem, ServiceBreakupItem } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import { csv, type Cell } from '#rules/files/csv';
import { round } from '#rules/money/rounding';

const GAP = [''];

function lines(name: string, items: readonly (PartBreakupItem | ServiceBreakupItem)[] | undefined): Cell[][] {
  if (!items) return [];
  const rows = items.map((item) => {
    const rate = round(item.unit_price ?? 0);
    const itemName = 'part_name' in item ? item.part_name : item.service_name;
    return [itemName, item.quantity, rate.toFixed(2), item.discount, round(rate * item.quantity).toFixed(2)];
  });
  return [[name, 'Quantity', 'Rate', 'Discount', 'Amount'], ...rows];
}

/** The orders of a vehicle, as a CSV file. */
export function vehicleTable({ reg_number, display_name, vin_number }: UserCar, orders: readonly Order[]): string {
  const rows: Cell[][] = [
    ['Registration No.', 'Vehicle Name', 'VIN No.'],
    [reg_number, display_name, vin_number],
    GAP,
    ...orders.flatMap(({ external_order_id, parts_break_up, services_break_up }) => [
      [`Order # ${external_order_id}`],
      GAP,
      ...lines('Part Name', parts_break_up),
      GAP,
      ...lines('Service Name', services_break_up),
      GAP,
      GAP,
    ]),
  ];
  return csv(rows);
}

export const tableName = ({ display_name }: UserCar) => `${display_name ?? ''}-details`.replaceAll(' ', '_') + '.csv';
