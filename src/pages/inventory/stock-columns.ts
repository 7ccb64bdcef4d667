import type { Column } from '#shared/columns';
import type { StockMaster } from '#backend/stock';

interface Labels {
  name: string;
  stock: string;
  price: string;
  sales: string;
  rack: string;
}
export type StockColumns = Record<'name' | 'stock' | 'sales' | 'rack', Column<StockMaster>> & { price?: Column<StockMaster> };

/** `purchasePrice` is undefined if the user may not see it or there is no room for it. */
export function stockColumns(labels: Labels, purchasePrice?: (entry: StockMaster) => number | undefined): StockColumns {
  return {
    name: { label: labels.name, value: ({ part }) => part.part_display_name },
    stock: { label: labels.stock, value: ({ running_stock }) => running_stock, numeric: true, sortable: true },
    ...(purchasePrice && { price: { label: labels.price, value: purchasePrice, numeric: true } }),
    sales: { label: labels.sales, value: ({ part }) => part.mrp, numeric: true },
    rack: { label: labels.rack, value: ({ rack_id }) => rack_id },
  };
}
