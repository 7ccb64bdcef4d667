import { text } from '#core/words/text';
import { toNumber } from '#rules/money/rounding';
import { rowError } from '#rules/orders/row-error';
import { lacksVehicles } from './package-fitment';
import type { PackageForm } from './package-form';

/** The first error that prevents the package from being saved. */
export function packageError({ discount, fields, isEmpty, isGstActive, parts, price, services }: PackageForm): string | undefined {
  const { fitment, package_type, service_package_name } = fields();
  if (lacksVehicles(fitment)) return text('Please select class/model');
  if (isEmpty()) return text('Please select at least one service or part');
  const firstRowError = [...services.rows(), ...parts.rows()].map((row) => rowError(row, isGstActive)).find(Boolean);
  if (firstRowError) return firstRowError;
  if (toNumber(discount()) < 0 || price().mrp < 0) return text('Please enter valid discount');
  if (!package_type) return text('Please select package type');
  return service_package_name.trim() ? undefined : text('Package name should not be empty');
}
