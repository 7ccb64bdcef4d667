import { computed, inject, Injectable, signal } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction, succeeds } from '#core/backend/busy';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { InterBranchTransferService, type StoredStockOutRequest } from '#backend/transfers';
import { mayStep } from '#rules/transfers/steps';
import { deliveryUpdate, type Answer, answerError, type Answers, requestedLines, exceedsRequest } from './delivery-lines';
import { OwnStock } from './own-stock';

/** Processes a delivery that another branch has requested: this branch rejects it, or reserves the parts and sends them. */
@Injectable()
export class RequestedDelivery {
  private readonly backend = inject(InterBranchTransferService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly stock = inject(OwnStock);
  private readonly page = pageRef<{ stockoutRequestData: StoredStockOutRequest; typed?: Answers }>();

  readonly record = signal(this.page.params.stockoutRequestData!);
  private readonly answers = signal<Answers>(this.page.params.typed ?? {});
  private readonly isStored = signal(false);
  readonly lines = computed(() => requestedLines(this.record(), this.answers()));
  readonly mayReserve = computed(() => mayStep('gives', 'reserve', this.record().status));
  readonly mayReject = computed(() => mayStep('gives', 'reject', this.record().status));
  readonly mayDispatch = computed(() => mayStep('gives', 'dispatch', this.record().status));
  private readonly isEdited = computed(() => this.lines().some(({ id, isOpen }) => isOpen && this.answers()[id]));

  constructor() {
    keepTyped(this.page, () => (this.isStored() ? undefined : this.answers()));
    askWhileUnsaved(() => !this.isStored() && this.isEdited());
    void this.refresh();
  }

  answer(id: number, input: Answer): void {
    this.answers.update((answers) => ({ ...answers, [id]: { ...answers[id], ...input } }));
  }

  /**
   * Reads the delivery again, since the other branch or a colleague may have changed it, or a step may have succeeded although its response
   * was lost.
   */
  private async refresh(): Promise<void> {
    await Promise.all([succeeds(this.read()), this.stock.read(this.lines().map(({ part }) => part.part_id))]);
  }
  /** The backend returns deliveries only as a list. */
  private async read(): Promise<void> {
    const { stock_out_request_id: id } = this.record();
    for (let page = 0, isLast = false; !isLast; page++) {
      const response = await this.backend.getStockOutRequestByGarageAndStatus(this.garageId, page);
      const found = response.stock_out_request_list.find(({ stock_out_request_id }) => stock_out_request_id === id);
      if (found) return this.record.set(found);
      isLast = response.last;
    }
  }

  reject = userAction(async () => {
    const question = text("Are you sure you want to reject the request? This can't be undone.");
    if (await this.util.confirm('Reject request', question, 'Confirm', 'Cancel', true)) await this.send('reject');
  });
  reserve = userAction(async () => {
    const question = exceedsRequest(this.lines())
      ? text('You are reserving more than requested quantity')
      : text("Are you sure you want to reserve the parts? This can't be undone.");
    if (await this.util.confirm('Reserve parts', question, 'Confirm')) await this.send('reserve');
  });
  dispatch = userAction(async () => {
    const question = text("Are you sure you want to send the parts? This can't be undone.");
    if (await this.util.confirm('Transit request', question, 'Transit request')) await this.send('dispatch');
  });

  readonly isBusy = computed(() => this.reject.busy() || this.reserve.busy() || this.dispatch.busy());

  private async send(step: 'reserve' | 'dispatch' | 'reject'): Promise<void> {
    const inputError = step === 'reject' ? undefined : answerError(step, this.lines(), this.stock.quantities());
    if (inputError) return this.util.presentToast(inputError);
    const { stock_out_request_id: id, updated_at } = this.record();
    const version = step === 'reject' ? { updated_at } : {};
    try {
      await this.backend.updateStockOutRequest(this.garageId, id, { ...deliveryUpdate(step, this.lines()), ...version });
    } catch (error) {
      await this.refresh();
      throw error;
    }
    this.isStored.set(true);
    void this.util.presentToast('Saved', 'done');
    this.page.close();
  }
}
