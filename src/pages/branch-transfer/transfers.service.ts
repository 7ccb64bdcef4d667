import { inject, Injectable } from '@angular/core';
import { localTime } from '#core/words/dates';
import type { Garage } from '#core/session/records';
import { mayOpen, STOCK_KEEPERS } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { InterBranchTransferService, type StoredStockInRequest } from '#backend/transfers';
import { type BranchStock, isComplete, exceedsStock, type RequestLine, requestFor } from '#rules/transfers/request-lines';

/** Heading and text of an alert. */
export const INVALID_PARTS = [text('Invalid parts'), text('Please check the quantity')] as const;

export type Branch = Pick<Garage, 'garage_id' | 'garage_name'>;

export interface PartsRequest {
  /** The id of the branch that is asked for the parts. */
  from: number;
  lines: readonly RequestLine[];
  /** The stock of these parts in that branch, as far as it has been loaded. */
  stock: readonly BranchStock[];
}

/** Shared by the pages on which a branch requests parts. */
@Injectable({ providedIn: 'root' })
export class TransfersService {
  private readonly backend = inject(InterBranchTransferService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  get garage() {
    return this.storage.garage;
  }
  /** Users who may not change the stock can only view transfers. */
  get mayChange(): boolean {
    return mayOpen(this.storage.get('GARAGE_USER_INFO'), STOCK_KEEPERS);
  }
  timeOf({ created_at }: { created_at: string }): string {
    return localTime(created_at, this.garage.time_zone);
  }

  /** Reads the current version of a request. The backend returns requests only as a list. */
  async latest({ stock_in_request_id: id }: StoredStockInRequest): Promise<StoredStockInRequest | undefined> {
    for (let page = 0, isLast = false; !isLast; page++) {
      const response = await this.backend.getStockInRequestByGarageAndStatus(this.garage.garage_id, page);
      const found = response.stock_in_request_list.find(({ stock_in_request_id }) => stock_in_request_id === id);
      if (found) return found;
      isLast = response.last;
    }
    return undefined;
  }

  /** Lets the user choose another branch of the group. */
  async chooseBranch(previous?: Branch): Promise<Branch | undefined> {
    const { garage_id: own, group_id } = this.garage;
    const branches = group_id ? await this.backend.getGarageGroupByGarageId(own, group_id) : [];
    if (!branches.length) return void this.util.presentToast('Your garage has no other branches');
    const choices = branches.map(({ garage_id, garage_name }) => ({ label: garage_name, value: garage_id }));
    const chosen = await this.util.choose('Choose branch', choices, previous?.garage_id);
    const branch = branches.find(({ garage_id }) => garage_id === chosen);
    return branch && { garage_id: branch.garage_id, garage_name: branch.garage_name };
  }

  /** Asks for confirmation and checks the quantities before a request is saved. */
  async confirmRequest({ lines, stock }: PartsRequest, status: 'DRAFT' | 'REQUESTED'): Promise<boolean> {
    const question = status === 'DRAFT' ? text('Confirm draft') : text('Confirm request');
    if (!(await this.util.confirm(question, '', 'Confirm'))) return false;
    if (!isComplete(lines)) {
      await this.util.alert(...INVALID_PARTS);
      return false;
    }
    return !exceedsStock(lines, stock) || this.confirmExcess();
  }
  private confirmExcess(): Promise<boolean> {
    const question = text('The quantity is more than is available. Are you sure you want to proceed?');
    return this.util.confirm('Exceeded part quantity', question, 'Confirm');
  }

  /** Saves a new request, or updates `draft`, which must be the latest version. */
  async store({ from, lines }: PartsRequest, status: 'DRAFT' | 'REQUESTED', draft?: StoredStockInRequest): Promise<void> {
    const request = requestFor(from, status, lines, draft);
    if (draft) await this.backend.updateStockInRequest(this.garage.garage_id, draft.stock_in_request_id, request);
    else await this.backend.postStockInRequest(this.garage.garage_id, request);
  }

  /** Asks for confirmation. Returns whether the draft was deleted. */
  async deleteDraft({ stock_in_request_id, id }: StoredStockInRequest): Promise<boolean> {
    const question = text('Do you want to delete this draft?');
    if (!(await this.util.confirm('Delete draft', question, 'Delete request', 'Cancel', true))) return false;
    await this.backend.deleteIbtRequest(this.garage.garage_id, stock_in_request_id);
    void this.util.presentToast(t('Request {{id}} was deleted', { id }), 'done');
    return true;
  }
}
