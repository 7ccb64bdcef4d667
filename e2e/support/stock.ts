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

/** The entry of the part with this number in the stock of a garage. */
export async function findStock(page: Page, garage_id: number, part_number: string): Promise<StockMaster | undefined> {
  const path = `oms/stock/v2?garage_id=${garage_id}&search_string=${part_number}`;
  const { stock_master_response_list: found } = await send<{ stock_master_response_list: StockMaster[] }>(page, 'GET', path);
  return found.find(({ part }) => part.part_number === part_number);
}

/** The stock of the part with this number in the branches Indiranagar and Koramangala. */
export const stockOfBranches = (page: Page, part_number: string) =>
  Promise.all([1, 4].map(async (garage_id) => (await findStock(page, garage_id, part_number))?.running_stock ?? 0));
