import { text } from '#core/words/text';
import { CODE_REFUSALS } from '#rules/codes/checks';
import { refusedPercent } from '#rules/money/discount';
import { rateOf } from '#rules/money/line';
import type { PartLineItem } from '#rules/orders/cart';
import { rowError } from '#rules/orders/row-error';
import type { VehicleForm } from '#rules/vehicles/vehicle-form';
import type { Sale } from './sale';

/** Why the discount that was typed in a row isn't taken. */
export function refusedDiscount(row: PartLineItem): string | undefined {
  const refusal = refusedPercent(row.discount, undefined);
  if (refusal === 'negative') return text('Discount % cannot be negative');
  if (!refusal) return undefined;
  return row.hasDiscountValue ? text('Discount cannot be greater than part price') : text('Discount % cannot be greater than 100');
}

/** Why a row can't be sold. Nothing goes over the counter for free. */
export function lineError(row: PartLineItem, isTaxed: boolean): string | undefined {
  const isTaxMissing = isTaxed && !row.tax_category;
  return !isTaxMissing && !rateOf(row) ? text('Part rate should not be empty.') : rowError(row, isTaxed, true);
}

function vehicleError({ reg_number, model_id }: VehicleForm): string | undefined {
  const plate = reg_number?.trim();
  if (model_id && !plate) return text('To add a vehicle, please enter its number.');
  return plate && !model_id ? text('Please select brand and model') : undefined;
}

/** The first thing that keeps a sale from being billed. */
export function saleError({ code, customer, isTaxed, lines, newVehicle }: Sale): string | undefined {
  if (!customer()) return text('Please select customer');
  const error = newVehicle() && vehicleError(newVehicle()!);
  if (error) return error;
  if (!lines().length) return text('Please select at least one part');
  const ofLine = lines().map(({ row }) => lineError(row(), isTaxed));
  const refusal = code.refusal();
  return ofLine.find(Boolean) ?? (refusal && CODE_REFUSALS[refusal]);
}
