import { text } from '#core/words/text';
import { CODE_REFUSALS } from '#rules/codes/checks';
import { refusedPercent } from '#rules/money/discount';
import { rateOf } from '#rules/money/line';
import type { PartLineItem } from '#rules/orders/cart';
import { rowError } from '#rules/orders/row-error';
import type { VehicleForm } from '#rules/vehicles/vehicle-form';
import type { Sale } from './sale';

/** Why a discount that the user typed in a row is refused. */
export function refusedDiscount(row: PartLineItem): string | undefined {
  const refusal = refusedPercent(row.discount, undefined);
  if (refusal === 'negative') return text('Discount % cannot be negative');
  if (!refusal) return undefined;
  return row.hasDiscountValue ? text('Discount cannot be greater than part price') : text('Discount % cannot be greater than 100');
}

/** Why a part can't be sold. It must have a price. */
export function lineError(row: PartLineItem, isTaxed: boolean): string | undefined {
  const isTaxMissing = isTaxed && !row.tax_category;
  return !isTaxMissing && !rateOf(row) ? text('Part rate should not be empty.') : rowError(row, isTaxed, true);
}

function vehicleError({ reg_number, model_id }: VehicleForm): string | undefined {
  const plate = reg_number?.trim();
  if (model_id && !plate) return text('To add a vehicle, please enter its number.');
  return plate && !model_id ? text('Please select brand and model') : undefined;
}

/** The first error that prevents the sale. */
export function saleError({ code, customer, isTaxed, lines, newVehicle }: Sale): string | undefined {
  if (!customer()) return text('Please select customer');
  const error = newVehicle() && vehicleError(newVehicle()!);
  if (error) return error;
  if (!lines().length) return text('Please select at least one part');
  const lineErrors = lines().map(({ row }) => lineError(row(), isTaxed));
  const refusal = code.refusal();
  return lineErrors.find(Boolean) ?? (refusal && CODE_REFUSALS[refusal]);
}
