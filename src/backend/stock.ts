import { pickWhenSet, whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import type { Garage } from '#core/session/records';
import { BackendService } from './backend-service';
import type { PartRecord } from './catalogue';
import type { Page } from './paging';
import type { OrderStatus, PartStockStatus, PartType } from './value-types';

const STOCK = 'oms/stock';
const MOVEMENTS = 'oms/stock_outflow';

interface StockEntry extends Versioned {
  part_id: number;
  garage_id: number;
  active?: boolean;
  /** Where the part is stored. */
  rack_id?: string;
  /** The highest quantity to keep in stock. */
  capacity?: number | null;
  /** The lowest quantity to keep in stock. */
  alert_threshold?: number | null;
  running_stock?: number;
  /** The vendor that the part is bought from. */
  vendor_id?: number | null;
}
/** The stock of a part in a garage. */
export interface StockMaster extends StockEntry {
  stock_master_id: number;
  part: PartRecord;
}
/** The prices are saved with the part. A price that is left out doesn't change. */
export interface StockItemRequest extends StockEntry {
  type: PartType;
  mrp?: number | null;
  purchase_price?: number | null;
}
/** All conditions can be combined. */
export interface StockFilter {
  is_below_threshold?: boolean;
  page_number?: number;
  model_ids?: readonly number[];
  brand_ids?: readonly number[];
  search_string?: string;
  include_generic_parts?: boolean;
  part_ids?: readonly number[];
  vendor_id?: number;
  is_out_of_stock?: boolean;
  inventory_sort_by?: 'LAST_USED_DATE' | 'INVENTORY_COUNT';
  descending?: boolean;
  category_name?: string;
  manufacturer_ids?: readonly number[];
}
export interface InventorySummary {
  total_parts: number;
  total_stock_quantity: number;
  /** Including tax. */
  total_stock_value: number;
  /** Parts used for orders that have no invoice yet. `total_non_invoiced_stock_price` is their value. */
  total_non_invoiced_stock_quantity: number;
  total_non_invoiced_stock_price: number;
}
/** A change of a part's stock. */
export interface StockHistoryEntry {
  date: string;
  stock_flow: 'STOCK_IN' | 'STOCK_OUT';
  quantity: number;
  modified_by_type: 'MANUAL' | 'SYSTEM' | 'STOCK_AUDIT' | 'INTERBRANCH_STOCK_TRANSFER' | 'CSV_UPLOAD' | 'CREDIT_NOTE' | 'ORDER_RETURN';
  /** The number of the order that the part was used for. */
  reference_number?: string;
  order_status?: OrderStatus;
  created_by_name?: string;
  branch_name?: string;
  vendor_name?: string;
  purchase_price?: number;
}
/** A part that was handed out for an order. */
export interface StockOutflowEntry {
  part_id: number;
  issuer_name?: string;
  comment?: string;
  part_stock_status: PartStockStatus;
}
/** A customer asked for a part that wasn't in stock. */
export interface LostSale {
  garage_id: number;
  part_id?: number;
  part_name: string;
  customer_name?: string;
  mobile_number?: string;
  reason: string;
}
export interface BranchStockSummary {
  garage: Garage;
  stock_master_response: StockMaster;
}

export abstract class Stock extends BackendService {
  getStockMasterV2(garage_id: number, filter: StockFilter) {
    const { inventory_sort_by, descending = false, manufacturer_ids } = filter;
    return this.get<Page<StockMaster, 'stock_master_response_list'>>(`${STOCK}/v2`, {
      garage_id,
      ...pickWhenSet(filter, 'is_below_threshold', 'page_number', 'model_ids', 'brand_ids', 'search_string', 'include_generic_parts'),
      ...pickWhenSet(filter, 'part_ids', 'vendor_id', 'is_out_of_stock'),
      ...(inventory_sort_by && { inventory_sort_by, sort_isDescending: descending }),
      category_name: whenSet(filter.category_name),
      ...(manufacturer_ids?.length && { is_manufacturer: true, manufacturer_ids }),
    });
  }
  getGarageStockInfo(garage_id: number, is_below_threshold = false, part_ids: readonly number[] = []) {
    return this.get<StockMaster[]>(STOCK, { garage_id, is_below_threshold, part_ids: whenSet(part_ids) });
  }
  getInventorySummary(garage_id = this.garageId) {
    return this.get<InventorySummary>(`${STOCK}/summary`, { garage_id });
  }
  getPartsNotInStock(garage_id: number, page_number: number, search_string?: string) {
    const query = { garage_id, page_number, search_string: whenSet(search_string) };
    return this.get<Page<PartRecord, 'part_response_list'>>(`${STOCK}/not_available/part`, query);
  }
  /** Returns the stock of a part in the other branches of the group. */
  getStockSummaryForGroup(garageId: number, groupId: number, part_id: number) {
    return this.get<BranchStockSummary[]>(`${STOCK}/garage/${garageId}/group/${groupId}`, { part_id });
  }
  createStock(item: StockItemRequest) {
    return this.post<StockMaster>(STOCK, item, undefined, { unique: 'part_id' });
  }
  updateStock(stockMasterId: number, item: StockItemRequest) {
    return this.put<StockMaster>(`${STOCK}/${stockMasterId}`, item);
  }
  getPartStockHistory(part_id: number) {
    return this.get<StockHistoryEntry[]>(`${MOVEMENTS}/history`, { part_id });
  }
  getStockOutFlow(order_id: number) {
    return this.get<StockOutflowEntry[]>(`${MOVEMENTS}/order_history`, { order_id });
  }
  createLostSale(lost: LostSale) {
    return this.post<LostSale>('oms/lost_sale', lost);
  }
}
