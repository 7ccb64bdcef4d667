import type { UtilService } from '#core/messages/util';
import type { TaxCategory } from '#backend/lists';

/** The tax of one row, out of the garage's categories. Undefined when nothing was chosen. */
export function chooseTax(
  util: UtilService,
  taxes: readonly TaxCategory[],
  present: TaxCategory | undefined,
): Promise<TaxCategory | undefined> {
  const choices = taxes.map((value) => ({ label: `${value.total_value}% ${value.tax_name}`, value }));
  const chosen = taxes.length === 1 ? taxes[0] : taxes.find(({ tax_category_id }) => tax_category_id === present?.tax_category_id);
  return util.choose('Tax category', choices, chosen, 'OK');
}
