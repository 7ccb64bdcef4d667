import { Injectable } from '@angular/core';
import { whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import type { Garage } from '#core/session/records';
import { mixin } from './backend-service';
import { Catalogue, type PartRecord } from './catalogue';
import { Garages } from './garages';
import { Lists } from './lists';
import type { Page } from './paging';
import { Stock } from './stock';
import type { TransferStatus } from './value-types';

const requests = (garageId: number) => `oms/garage/${garageId}/inter_branch_transfer/stock_in_request`;
const deliveries = (garageId: number) => `oms/garage/${garageId}/inter_branch_transfer/stock_out_request`;

/** A part that one branch requests from another. */
export interface StockInRequestPart {
  /** The part's id in the catalogue of the other branch. */
  part_id: number;
  requested_quantity: number;
  /** Only set for lines that are already stored. */
  parts_stock_in_request_map_id?: number;
  /** The quantity that the other branch has sent. When a delivery is received, only lines with a quantity are added to the stock. */
  received_quantity?: number | null;
  /** The part arrived with an earlier delivery. */
  is_received?: boolean;
  /** Where the part will be stored. */
  rack_id?: string;
}
export interface StockInRequest extends Versioned {
  to_garage_id: number;
  status: TransferStatus;
  comment: string;
  parts_list: StockInRequestPart[];
}
export interface StoredStockInRequest extends StockInRequest {
  stock_in_request_id: number;
  /** The number that is shown to users. */
  id: number;
  to_garage: Garage;
  created_at: string;
  parts_list: (StockInRequestPart & {
    /** The same part in the catalogue of this branch. */
    part: PartRecord & { rack_id?: string };
  })[];
}
/** Only checked lines are part of the next delivery. */
export type DeliveryLineStatus = 'CHECKED' | 'UNCHECKED' | 'DONE';
export interface StockOutRequestPart {
  part_id: number;
  requested_quantity: number;
  dispatched_quantity: number | null;
  parts_stock_out_request_map_id?: number;
  status?: DeliveryLineStatus;
}
export interface StockOutRequest extends Versioned {
  /** The branch that receives the parts. Only for a delivery that wasn't requested. */
  garage_id?: number;
  status: TransferStatus;
  comment: string;
  parts_list: StockOutRequestPart[];
}
export interface StoredStockOutRequest extends StockOutRequest {
  stock_out_request_id: number;
  /** The number that is shown to users of both branches. */
  id: number;
  to_garage: Garage;
  created_at: string;
  parts_list: (StockOutRequestPart & { part: PartRecord })[];
}

/** Transfers of parts between the branches of a group. `garageId` is always the user's own garage, whether it sends or receives. */
@Injectable({ providedIn: 'root' })
export class InterBranchTransferService extends mixin(Garages, Catalogue, Lists, Stock) {
  getStockInRequestByGarageAndStatus(
    garageId: number,
    page_number: number,
    statuses: readonly TransferStatus[] = [],
    to_garage_id?: number,
  ) {
    const query = { page_number, statuses: whenSet(statuses), to_garage_id: whenSet(to_garage_id) };
    return this.get<Page<StoredStockInRequest, 'stock_in_request_list'>>(requests(garageId), query);
  }
  postStockInRequest(garageId: number, request: StockInRequest) {
    return this.post<StoredStockInRequest>(`${requests(garageId)}/`, request);
  }
  updateStockInRequest(garageId: number, requestId: number, request: StockInRequest) {
    return this.put<StoredStockInRequest>(`${requests(garageId)}/${requestId}`, request);
  }
  deleteIbtRequest(garageId: number, requestId: number) {
    return this.delete<object>(`${requests(garageId)}/${requestId}`);
  }
  getStockOutRequestByGarageAndStatus(garageId: number, page_number: number, statuses: readonly TransferStatus[] = []) {
    const query = { page_number, statuses: whenSet(statuses) };
    return this.get<Page<StoredStockOutRequest, 'stock_out_request_list'>>(deliveries(garageId), query);
  }
  postStockOutRequest(garage_id: number, delivery: StockOutRequest) {
    return this.post<StoredStockOutRequest>(deliveries(garage_id), delivery, { garage_id });
  }
  updateStockOutRequest(garageId: number, deliveryId: number, delivery: StockOutRequest) {
    return this.put<StoredStockOutRequest>(`${deliveries(garageId)}/${deliveryId}`, delivery);
  }
}
