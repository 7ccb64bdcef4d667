import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { InterBranchTransferService, type StoredStockInRequest } from '#backend/transfers';
import type { TransferStatus } from '#backend/value-types';
import { QuantityCellComponent } from '#blocks/money/quantity-cell.component';
import { toNumber } from '#rules/money/rounding';
import {
  isSameRequest,
  type BranchStock,
  linesOf,
  mergeLines,
  requestFor,
  type RequestLine,
  stockFor,
  withChosen,
} from '#rules/transfers/request-lines';
import { mayStep, statusForRequester, statusAfterReceiving } from '#rules/transfers/steps';
import { missingParts, stockChooser } from '../dialogs';
import '../icons';
import { type Stage, STAGES } from '../stages';
import { TransferStatusComponent } from '../transfer-status.component';
import { type Branch, TransfersService, type PartsRequest } from '../transfers.service';

/** What the user has entered on this page and not saved yet. */
export interface RequestDraft {
  /** The branch that is asked for the parts. */
  branch?: Branch;
  lines: readonly RequestLine[];
}

const stageOf = ({ isArriving, received }: RequestLine): Stage => (isArriving ? 'sent' : received ? 'done' : 'requested');

const UNANSWERED: readonly TransferStatus[] = ['DRAFT', 'REQUESTED', 'PARTIAL_RESERVED', 'CANCELLED'];

/** Requests parts from another branch, shows the progress, and books the parts in when they arrive. */
@Component({
  imports: [HeaderComponent, QuantityCellComponent, TransferStatusComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon],
  styles: `
    .rack {
      grid-column: 1 / -1;
    }
    .vm-tag {
      margin-inline-end: var(--vm-pad);
    }
  `,
  templateUrl: './create-inter-branch-transfer-request.page.html',
})
export default class CreateInterBranchTransferRequestPage {
  private readonly backend = inject(InterBranchTransferService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly transfers = inject(TransfersService);
  private readonly page = pageRef<PageParams['CreateInterBranchTransferRequestPage']>();
  readonly t = t;
  readonly toNumber = toNumber;
  readonly statusForRequester = statusForRequester;
  private readonly garageId = this.transfers.garage.garage_id;

  /** The request with which the page was opened, until it has been read again. */
  readonly request = signal(this.page.params.stockinRequest);
  private readonly status = computed(() => this.request()?.status ?? 'DRAFT');
  readonly mayWrite = computed(() => mayStep('asks', 'write', this.status()));
  readonly mayReceive = computed(() => mayStep('asks', 'receive', this.status()));
  readonly mayChange = this.transfers.mayChange;
  readonly isEditable = computed(() => this.mayWrite() && this.mayChange);
  readonly heading = computed(() => {
    if (!this.request()) return text('Create inter-branch transfer request');
    return this.mayWrite() ? text('Update inter-branch transfer request') : text('View inter-branch transfer request');
  });
  /** Whether the other branch has decided what it sends, or had sent some parts before the request was cancelled. */
  readonly isAnswered = computed(() => !UNANSWERED.includes(this.status()) || this.draft().lines.some(({ received }) => !!received));

  private readonly stored = computed<RequestDraft>(() => {
    const request = this.request();
    return request ? { branch: request.to_garage, lines: linesOf(request) } : { lines: [] };
  });
  private readonly changed = signal(this.page.params.typed);
  /** The unsaved changes, as long as this branch may change the request. */
  private readonly typed = computed(() => {
    const changed = this.mayWrite() || this.mayReceive() ? this.changed() : undefined;
    return JSON.stringify(changed) === JSON.stringify(this.stored()) ? undefined : changed;
  });
  readonly draft = computed(() => {
    const [typed, stored] = [this.typed(), this.stored()];
    if (!typed || this.mayWrite()) return typed ?? stored;
    // more parts may have arrived since the user entered the racks
    const racks = new Map(typed.lines.map(({ mapId, rack }) => [mapId, rack]));
    const lines = stored.lines.map((line) => (line.isArriving ? { ...line, rack: racks.get(line.mapId) ?? line.rack } : line));
    return { ...stored, lines };
  });
  /** The stock of the other branch, as far as it has been loaded. */
  private readonly stock = signal<readonly BranchStock[]>([]);
  readonly rows = computed(() =>
    this.draft().lines.map((line) => ({
      line,
      available: stockFor(line, this.stock())?.running_stock,
      stage: this.mayReceive() ? STAGES[stageOf(line)] : undefined,
    })),
  );

  constructor() {
    keepTyped(this.page, this.typed);
    askWhileUnsaved(() => this.typed());
  }

  /** Stock and request may have changed while another page was open or since the browser stored them. */
  ionViewWillEnter(): void {
    void this.refresh();
    void this.readStock();
  }
  private readonly refresh = userAction(() => this.read());

  /** Reads the request again, since the other branch processes it and colleagues may edit the same draft. */
  private async read(): Promise<void> {
    const opened = this.request();
    if (!opened) return;
    const latest = await this.transfers.latest(opened);
    if (this.isEditable()) this.merge(latest);
    else if (!latest) return;
    this.request.set(latest);
    this.page.keep({ stockinRequest: latest });
  }
  /** Merges the user's changes with those that a colleague has made to the same draft. */
  private merge(latest: StoredStockInRequest | undefined): void {
    const { branch, lines } = this.draft();
    if (!latest) {
      this.changed.set({ branch, lines: lines.map(({ partId, part, quantity }) => ({ partId, part, quantity })) });
      return void this.util.presentToast('This draft has been deleted. You can save its parts as a new request.');
    }
    if (!this.typed()) return;
    const stored = linesOf(latest);
    const merged = mergeLines(lines, linesOf(this.request()!), stored);
    const isDraft = latest.status === 'DRAFT';
    this.changed.set(isDraft ? { branch, lines: merged } : undefined);
    if (!isDraft && !isSameRequest(merged, stored)) void this.util.presentToast('This request was already sent, without your changes');
  }
  /**
   * Whether the draft is still as the user sees it. If a colleague has changed it, the user has to check the merged draft before saving it.
   */
  private async checkUnchanged(): Promise<boolean> {
    const [{ lines }, request] = [this.draft(), this.request()];
    await this.read();
    if (!this.mayWrite() || !this.request() !== !request) return false;
    if (isSameRequest(lines, this.draft().lines)) return true;
    void this.util.presentToast('A colleague has just changed this request. Please check it again');
    return false;
  }
  private readonly readStock = userAction(async () => {
    const { branch, lines } = this.draft();
    if (!branch || !lines.length) return;
    const part_ids = lines.map(({ partId }) => partId);
    const { stock_master_response_list } = await this.backend.getStockMasterV2(branch.garage_id, { page_number: 0, part_ids });
    if (this.draft().branch?.garage_id === branch.garage_id) this.stock.set(stock_master_response_list);
  });

  private set(changes: Partial<RequestDraft>): void {
    this.changed.set({ ...this.draft(), ...changes });
  }
  setLine(index: number, changes: Partial<RequestLine>): void {
    const { lines } = this.draft();
    this.set({ lines: lines.with(index, { ...lines[index]!, ...changes }) });
  }
  remove(index: number): void {
    this.set({ lines: this.draft().lines.toSpliced(index, 1) });
  }

  chooseBranch = userAction(async () => {
    const { branch: previous } = this.draft();
    const branch = await this.transfers.chooseBranch(previous);
    if (!branch) return;
    if (branch.garage_id !== previous?.garage_id) {
      this.stock.set([]);
      this.changed.set({ branch, lines: [] });
    }
    await this.chooseParts();
  });

  addParts = userAction(() => this.chooseParts());

  private async chooseParts(): Promise<void> {
    const garageId = this.draft().branch!.garage_id;
    const before = this.draft().lines.flatMap((line) => stockFor(line, this.stock()) ?? []);
    const chosen = await this.dialogs.open(stockChooser, { heading: text('Choose parts'), garageId, chosen: before });
    if (!chosen) return;
    this.stock.update((existing) => [...chosen, ...existing]);
    this.set({ lines: withChosen(this.draft().lines, before, chosen) });
    await this.addOrRemoveMissingParts();
  }

  /**
   * Offers to add parts that are missing in this branch's list, since it can't receive them otherwise. Removes them if the user declines.
   */
  private async addOrRemoveMissingParts(): Promise<void> {
    const parts = this.draft().lines.map(({ part }) => part);
    const missing = parts.length ? await this.backend.checkPartsExistInMyGarage(this.garageId, parts) : [];
    if (!missing.length || (await this.dialogs.open(missingParts, { parts: missing })) !== 'skipped') return;
    this.set({ lines: this.draft().lines.filter(({ part }) => !missing.some(({ part_id }) => part_id === part.part_id)) });
  }

  save = userAction(async (status: 'DRAFT' | 'REQUESTED') => {
    if (!(await this.transfers.confirmRequest(this.partsRequest(), status)) || !(await this.checkUnchanged())) return;
    await this.finish(this.transfers.store(this.partsRequest(), status, this.request()));
  });
  private partsRequest(): PartsRequest {
    const { branch, lines } = this.draft();
    return { from: branch!.garage_id, lines, stock: this.stock() };
  }

  receive = userAction(async () => {
    if (!(await this.util.confirm('Parts received', 'Are you sure you have received the requested parts?', 'Confirm'))) return;
    const { to_garage_id, stock_in_request_id } = this.request()!;
    const { lines } = this.draft();
    const isComplete = lines.every((line) => !!line.received);
    const request = requestFor(to_garage_id, statusAfterReceiving(this.status(), isComplete), lines);
    const work = this.backend.updateStockInRequest(this.garageId, stock_in_request_id, request);
    await this.finish(work);
    if (mayStep('asks', 'receive', (await work).status)) void this.util.presentToast('More parts are on their way');
  });

  private async finish(work: Promise<unknown>): Promise<void> {
    try {
      await work;
    } catch (error) {
      // the step was refused, or it succeeded and only the response was lost: shows the current state of the request
      await this.refresh();
      throw error;
    }
    this.changed.set(undefined);
    void this.util.presentToast('Saved', 'done');
    this.page.close();
  }
}
