import { inject, Injectable } from '@angular/core';
import { localTime } from '#core/words/dates';
import type { Garage } from '#core/session/records';
import { mayOpen, STOCK_KEEPERS } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { InterBranchTransferService, type StoredStockInRequest } from '#backend/transfers';
import { type BranchStock, isComplete, isMoreThanThere, type RequestLine, requestFor } from '#rules/transfers/request-lines';

/** Heading and text. */
export const INVALID_PARTS = [text('Invalid parts'), text('Please check the quantity')] as const;

export type Branch = Pick<Garage, 'garage_id' | 'garage_name'>;

export interface Wanted {
  /** The branch that is asked. */
  from: number;
  lines: readonly RequestLine[];
  /** What that branch is known to have of these parts. */
  stock: readonly BranchStock[];
}

/** What the pages of a branch that asks for parts have in common. */
@Injectable({ providedIn: 'root' })
export class TransfersService {
  private readonly backend = inject(InterBranchTransferService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  get garage() {
    return this.storage.garage;
  }
  /** Only stock keepers change a transfer. Others look at it. */
  get mayChange(): boolean {
    return mayOpen(this.storage.get('GARAGE_USER_INFO'), STOCK_KEEPERS);
  }
  timeOf({ created_at }: { created_at: string }): string {
    return localTime(created_at, this.garage.time_zone);
  }

  /** The request as it stands now. Requests can only be read as a list. */
  async latest({ stock_in_request_id: id }: StoredStockInRequest): Promise<StoredStockInRequest | undefined> {
    for (let page = 0, isLast = false; !isLast; page++) {
      const answer = await this.backend.getStockInRequestByGarageAndStatus(this.garage.garage_id, page);
      const found = answer.stock_in_request_list.find(({ stock_in_request_id }) => stock_in_request_id === id);
      if (found) return found;
      isLast = answer.last;
    }
    return undefined;
  }

  /** Chooses another branch of the group. */
  async chooseBranch(previous?: Branch): Promise<Branch | undefined> {
    const { garage_id: own, group_id } = this.garage;
    const branches = group_id ? await this.backend.getGarageGroupByGarageId(own, group_id) : [];
    if (!branches.length) return void this.util.presentToast('Your garage has no other branches');
    const choices = branches.map(({ garage_id, garage_name }) => ({ label: garage_name, value: garage_id }));
    const chosen = await this.util.choose('Choose branch', choices, previous?.garage_id);
    const branch = branches.find(({ garage_id }) => garage_id === chosen);
    return branch && { garage_id: branch.garage_id, garage_name: branch.garage_name };
  }

  /** The questions and checks before a request is stored. */
  async confirmRequest({ lines, stock }: Wanted, status: 'DRAFT' | 'REQUESTED'): Promise<boolean> {
    const question = status === 'DRAFT' ? text('Confirm draft') : text('Confirm request');
    if (!(await this.util.confirm(question, '', 'Confirm'))) return false;
    if (!isComplete(lines)) {
      await this.util.alert(...INVALID_PARTS);
      return false;
    }
    return !isMoreThanThere(lines, stock) || this.confirmExcess();
  }
  private confirmExcess(): Promise<boolean> {
    const question = text('The quantity is more than is available. Are you sure you want to proceed?');
    return this.util.confirm('Exceeded part quantity', question, 'Confirm');
  }

  /** Stores a new request, or the draft as it was read last. */
  async store({ from, lines }: Wanted, status: 'DRAFT' | 'REQUESTED', draft?: StoredStockInRequest): Promise<void> {
    const request = requestFor(from, status, lines, draft);
    if (draft) await this.backend.updateStockInRequest(this.garage.garage_id, draft.stock_in_request_id, request);
    else await this.backend.postStockInRequest(this.garage.garage_id, request);
  }

  /** Asks first, and tells whether the draft is gone. */
  async deleteDraft({ stock_in_request_id, id }: StoredStockInRequest): Promise<boolean> {
    const question = text('Do you want to delete this draft?');
    if (!(await this.util.confirm('Delete draft', question, 'Delete request', 'Cancel', true))) return false;
    await this.backend.deleteIbtRequest(this.garage.garage_id, stock_in_request_id);
    void this.util.presentToast(t('Request {{id}} was deleted', { id }), 'done');
    return true;
  }
}
