import { computed, inject, Injectable, signal } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { InterBranchTransferService } from '#backend/transfers';
import type { Amount } from '#rules/money/rounding';
import { missingParts, stockChooser } from '../dialogs';
import { type Branch, INVALID_PARTS, TransfersService } from '../transfers.service';
import { EXCEEDS_STOCK, exceedsStock, newDeliveryRequest, type DeliveryLine, lacksQuantity } from './delivery-lines';
import { OwnStock } from './own-stock';

export interface DeliveryDraft {
  /** The branch that receives the parts. */
  branch?: Branch;
  lines: readonly DeliveryLine[];
}

/** Creates a delivery to a branch that hasn't requested it. */
@Injectable()
export class NewDelivery {
  private readonly backend = inject(InterBranchTransferService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly transfers = inject(TransfersService);
  private readonly garageId = this.transfers.garage.garage_id;
  private readonly stock = inject(OwnStock);
  private readonly page = pageRef<{ typed?: DeliveryDraft }>();

  private readonly draft = signal<DeliveryDraft>(this.page.params.typed ?? { lines: [] });
  private readonly isStored = signal(false);
  readonly branch = computed(() => this.draft().branch);
  readonly lines = computed(() => this.draft().lines);

  constructor() {
    keepTyped(this.page, () => (this.isStored() ? undefined : this.draft()));
    askWhileUnsaved(() => !this.isStored() && this.lines().length);
    void this.stock.read(this.lines().map(({ part }) => part.part_id));
  }

  private set(changes: Partial<DeliveryDraft>): void {
    this.draft.update((draft) => ({ ...draft, ...changes }));
  }
  setQuantity(index: number, released: Amount): void {
    this.set({ lines: this.lines().with(index, { ...this.lines()[index]!, released }) });
  }
  remove(index: number): void {
    this.set({ lines: this.lines().toSpliced(index, 1) });
  }

  chooseBranch = userAction(async () => {
    const branch = await this.transfers.chooseBranch(this.branch());
    if (!branch) return;
    this.set({ branch });
    await this.chooseParts();
    await this.removeMissingParts();
  });
  addParts = userAction(async () => {
    if (await this.chooseParts()) await this.removeMissingParts();
  });

  private async chooseParts(): Promise<boolean> {
    const chosen = this.lines().map(({ part }) => ({
      part_id: part.part_id,
      part,
      running_stock: this.stock.quantities().get(part.part_id),
    }));
    const heading = text('Choose parts');
    const picked = await this.dialogs.open(stockChooser, { heading, garageId: this.garageId, chosen });
    if (!picked) return false;
    this.stock.add(picked);
    const existing = new Map(this.lines().map((line) => [line.part.part_id, line]));
    this.set({ lines: picked.map(({ part }) => existing.get(part.part_id) ?? { part, released: undefined }) });
    return true;
  }

  /** Removes the parts that aren't in the receiving branch's list, since it couldn't receive them. Returns whether there were any. */
  private async removeMissingParts(): Promise<boolean> {
    const { branch, lines } = this.draft();
    if (!branch || !lines.length) return false;
    const parts = lines.map(({ part }) => part);
    const missing = await this.backend.checkPartsExistInMyGarage(branch.garage_id, parts);
    if (!missing.length) return false;
    await this.dialogs.open(missingParts, { parts: missing, isOtherBranch: true });
    const missingIds = new Set(missing.map(({ part_id }) => part_id));
    this.set({ lines: this.lines().filter(({ part }) => !missingIds.has(part.part_id)) });
    return true;
  }

  send = userAction(async () => {
    const question = text('Are you sure you want to create a new inter-branch delivery request?');
    if (!(await this.util.confirm('Create inter-branch delivery request', question, 'Create new request'))) return;
    const lines = this.lines();
    if (lacksQuantity(lines)) return this.util.alert(...INVALID_PARTS);
    if (exceedsStock(lines, this.stock.quantities())) return this.util.presentToast(EXCEEDS_STOCK);
    if (await this.removeMissingParts()) return;
    await this.backend.postStockOutRequest(this.garageId, newDeliveryRequest(this.branch()!.garage_id, lines));
    this.isStored.set(true);
    void this.util.presentToast('Saved', 'done');
    this.page.close();
  });
}
