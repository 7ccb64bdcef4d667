import type { Page } from '@playwright/test';
import type { TaxCategory } from '#backend/lists';
import type { StockMaster } from '#backend/stock';
import { send } from './test';

export const entryOf = async (page: Page, part_id: number): Promise<StockMaster | undefined> =>
  (await send<StockMaster[]>(page, 'GET', `oms/stock?garage_id=1&part_ids=${part_id}`))[0];
/** The stock of a part. */
export const stockOf = async (page: Page, part_id: number) => (await entryOf(page, part_id))?.running_stock ?? 0;

/** The id of the garage's tax category with this rate, in percent. */
export async function taxOf(page: Page, rate: number): Promise<number> {
  const taxes = await send<TaxCategory[]>(page, 'GET', 'oms/tax_category?garage_id=1&all=false');
  return taxes.find(({ total_value }) => total_value === rate)!.tax_category_id;
}
