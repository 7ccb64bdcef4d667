import { Injectable } from '@angular/core';
import { whenSet } from '#core/backend/address';
import type { Dated } from '#core/backend/changed-meanwhile';
import type { Garage } from '#core/session/records';
import { offers } from './backend-service';
import { Catalogue, type PartRecord } from './catalogue';
import { Garages } from './garages';
import { Lists } from './lists';
import type { Page } from './paging';
import { Stock } from './stock';
import type { TransferStatus } from './words';

const requests = (garageId: number) => `oms/garage/${garageId}/inter_branch_transfer/stock_in_request`;
const deliveries = (garageId: number) => `oms/garage/${garageId}/inter_branch_transfer/stock_out_request`;

/** A part that one branch asks another for. */
export interface StockInRequestPart {
  /** As the other branch has it in its list. */
  part_id: number;
  requested_quantity: number;
  /** Of a line that is stored already. */
  parts_stock_in_request_map_id?: number;
  /** What the other branch gives of it. Only what arrived with a quantity is taken in. */
  received_quantity?: number | null;
  /** The part came with an earlier delivery. */
  is_received?: boolean;
  /** Where the part is put when it arrives. */
  rack_id?: string;
}
export interface StockInRequest extends Dated {
  to_garage_id: number;
  status: TransferStatus;
  comment: string;
  parts_list: StockInRequestPart[];
}
export interface StoredStockInRequest extends StockInRequest {
  stock_in_request_id: number;
  /** The number that people know it by. */
  id: number;
  to_garage: Garage;
  created_at: string;
  parts_list: (StockInRequestPart & {
    /** The same part in the list of this branch. */
    part: PartRecord & { rack_id?: string };
  })[];
}
/** Only checked lines are sent with the next step. */
export type DeliveryLineStatus = 'CHECKED' | 'UNCHECKED' | 'DONE';
export interface StockOutRequestPart {
  part_id: number;
  requested_quantity: number;
  dispatched_quantity: number | null;
  parts_stock_out_request_map_id?: number;
  status?: DeliveryLineStatus;
}
export interface StockOutRequest extends Dated {
  /** The receiver, of a delivery that nobody asked for. */
  garage_id?: number;
  status: TransferStatus;
  comment: string;
  parts_list: StockOutRequestPart[];
}
export interface StoredStockOutRequest extends StockOutRequest {
  stock_out_request_id: number;
  /** The number that people of both branches know it by. */
  id: number;
  to_garage: Garage;
  created_at: string;
  parts_list: (StockOutRequestPart & { part: PartRecord })[];
}

/** Parts that go from one branch of a group to another. The garage is always the own one, on either side. */
@Injectable({ providedIn: 'root' })
export class InterBranchTransferService extends offers(Garages, Catalogue, Lists, Stock) {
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
