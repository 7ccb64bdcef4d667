import type { UtilService } from '#core/messages/util';
import { text } from '#core/words/text';
import type { TaxCategory } from '#backend/lists';
import type { PriceLimits } from '#blocks/money/price-limits';
import type { ItemRow } from '#blocks/orders/item-row';
import { taxRateOf } from '#rules/money/tax';

/**
 * Lets the user choose the tax category of a row. Users who may not change prices can't choose a lower rate than the original one, because
 * that would make the row cheaper.
 */
export async function chooseTax(util: UtilService, { rights }: PriceLimits, taxes: readonly TaxCategory[], item: ItemRow): Promise<void> {
  const { tax_category, came_with_tax = taxRateOf(tax_category) } = item.row();
  const offered = rights.mayChangePrices ? taxes : taxes.filter((tax) => taxRateOf(tax) >= came_with_tax);
  const choices = offered.map((value) => ({ label: `${value.total_value}% ${value.tax_name}`, value }));
  const current = offered.find(({ tax_category_id }) => tax_category_id === tax_category?.tax_category_id);
  const message = offered.length < taxes.length ? text("Lower rates are not offered, because you can't change prices.") : '';
  const chosen = await util.choose('Tax category', choices, offered.length === 1 ? offered[0] : current, 'OK', message);
  if (chosen) item.setTax(chosen);
}
