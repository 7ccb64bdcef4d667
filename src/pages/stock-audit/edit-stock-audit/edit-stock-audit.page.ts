import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction, ReportedError, succeeds } from '#core/backend/busy';
import { openLink } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { mayOpen, STOCK_AUDITORS, STOCK_COUNTERS } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { wholeList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import { type AuditSheet, type StockAudit, type StockAuditEntry, type StockAuditPart, StockAuditService } from '#backend/audits';
import { categoryPicker } from '#blocks/catalogue-import/dialogs';
import { AuditCounts } from '../audit-counts';
import { enter, type Entry, linesToSend, listed, markSent, withoutStored } from '../counts';
import { sheetBehind } from '../sheet-behind';
import { AuditLineComponent } from './audit-line.component';
import { AuditPagesComponent } from './audit-pages.component';
import '../icons';

/** Shorter texts would find half the shelves. */
const MIN_SEARCH_LENGTH = 3;

/** The shelves of one audit, page by page: several people count them over hours, each a part. */
@Component({
  imports: [
    AuditLineComponent,
    AuditPagesComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    SearchBarComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToggle,
  ],
  templateUrl: './edit-stock-audit.page.html',
})
export default class EditStockAuditPage {
  private readonly backend = inject(StockAuditService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly user = this.storage.get('GARAGE_USER_INFO');
  private readonly garageId = this.storage.garage.garage_id;
  readonly content = viewChild.required(IonContent);
  readonly page = pageRef<PageParams['EditStockAuditPage']>();
  readonly t = t;

  readonly audit = signal(this.page.params.data!);
  private readonly id = this.audit().stock_audit_id;
  readonly isOpen = computed(() => this.audit().status !== 'COMPLETED');
  readonly isEditing = computed(() => this.page.params.pageMode === 'Edit' && this.isOpen());
  readonly heading = computed(() => (this.isEditing() ? text('Edit stock audit') : text('View stock audit')));
  readonly mayCount = mayOpen(this.user, STOCK_COUNTERS);
  readonly mayAdjust = mayOpen(this.user, STOCK_AUDITORS);
  readonly isCounting = computed(() => this.isEditing() && this.mayCount);

  /** `behind`: the line after which the list goes on. */
  readonly question = signal({ index: 0, behind: 0, sought: '', category: '', isUncountedOnly: false });
  readonly sheets = wholeList(async () => {
    const { index, behind, sought, category, isUncountedOnly } = this.question();
    const name = sought.length < MIN_SEARCH_LENGTH ? '' : sought;
    const ask = async (page: number): Promise<AuditSheet> => {
      const requested = this.backend.getStockAuditReportForEdit(this.id, page, this.garageId, isUncountedOnly, name, category);
      const sheet = await this.unlessDeleted(requested);
      // others have counted meanwhile, and the list of what is left has fewer pages
      return page && !sheet.stock_audit_part_maps.length ? ask(Math.max(0, sheet.total_pages - 1)) : sheet;
    };
    return [await (behind ? sheetBehind(behind, index, ask) : ask(index))];
  });
  readonly sheet = computed(() => this.sheets.rows()[0]);
  readonly lines = computed(() => this.sheet()?.stock_audit_part_maps ?? []);
  readonly stats = signal({ audited: 0, non_audited: 0 });

  private readonly counts = new AuditCounts(this.storage, this.id);
  readonly waiting = this.counts.waiting;
  readonly waitingNumber = computed(() => Object.keys(this.waiting()).length);

  private dropCounts = userAction(async () => {
    if (!this.waitingNumber()) return;
    await this.util.alert('This audit was completed before your last counts were saved', listed(this.waiting()));
    this.counts.change(() => ({}));
  });

  ionViewWillEnter(): void {
    void this.load();
  }

  ask(question: Partial<ReturnType<typeof this.question>>): Promise<void> {
    this.question.update((previous) => ({ ...previous, index: 0, behind: 0, ...question }));
    return this.load();
  }

  private async load(): Promise<void> {
    const loaded = this.sheets.reload({ keepRows: true });
    void this.loadStats();
    await loaded;
    // a colleague may have completed it
    const status = this.sheet()?.status;
    if (status !== 'COMPLETED') return;
    if (this.isOpen()) this.renew({ status });
    void this.dropCounts();
  }

  private async loadStats(): Promise<void> {
    await succeeds(this.backend.getStockAuditStats(this.id).then((stats) => this.stats.set(stats)));
  }

  enter(line: StockAuditPart, entry: Entry): void {
    const now = Date.now();
    this.counts.change((counts) => enter(counts, line, entry, now));
  }

  turnTo = userAction(async (index: number) => {
    const { number } = this.sheet()!;
    const last = this.lines().at(-1)?.stock_audit_part_map_id;
    // without a connection the counts wait here, and the move is tried all the same
    if (this.isCounting()) await succeeds(this.save());
    const goesOn = this.question().isUncountedOnly && index === number + 1;
    await this.loader.during(this.ask(goesOn ? { index: number, behind: last } : { index }));
    await this.content().scrollToTop();
  });

  saveDraft = userAction(async () => {
    if (await this.save()) await this.navigation.backTo('StockAuditPage');
  });

  adjust = userAction(async () => {
    if (!(await this.save())) return;
    const stats = await this.loader.during(this.unlessDeleted(this.backend.getStockAuditStats(this.id)));
    this.stats.set(stats);
    const { partial } = this.audit();
    if (!partial && stats.non_audited)
      return this.util.alert('Incomplete audit', 'All stock items should be audited to complete the process');
    if (!stats.audited) return this.util.alert('Error!', 'Nothing was counted yet');
    const question = 'Do you want to adjust the stock to what was counted?';
    if (!(await this.util.confirm('Perform adjustment', question, 'Confirm'))) return;
    await this.change(this.backend.putStockAuditReport(this.id, this.garageId, [], partial));
    this.renew({ status: 'COMPLETED' });
    await this.navigation.backTo('StockAuditPage');
  });

  /** False when something has to be put right first. */
  private async save(): Promise<boolean> {
    const counts = this.waiting();
    const lines = linesToSend(counts, this.id, Date.now());
    if (!lines.length) return true;
    this.counts.change(markSent);
    await this.change(this.backend.updateStockAuditParts(this.id, lines));
    this.show(lines);
    this.counts.change((held) => withoutStored(held, counts));
    return true;
  }

  /** A colleague may have completed the audit, or the answer to its completion got lost. */
  private async change(sent: Promise<object>): Promise<void> {
    try {
      await this.unlessDeleted(sent);
    } catch (error) {
      if (error instanceof ReportedError && error.status === 400) void this.load();
      throw error;
    }
  }

  /** Every answer about this audit may be that a colleague has deleted it. */
  private async unlessDeleted<T>(requested: Promise<T>): Promise<T> {
    try {
      return await requested;
    } catch (error) {
      if (error instanceof ReportedError && error.status === 404) void this.leaveDeleted();
      throw error;
    }
  }

  private leaveDeleted = userAction(async () => {
    this.counts.change(() => ({}));
    // an answer may come late
    if (!this.navigation.isAt('EditStockAuditPage')) return;
    void this.util.presentToast('This audit was deleted');
    await this.navigation.backTo('StockAuditPage');
  });

  /** The lines on the screen keep what was stored, until they are asked for again. */
  private show(stored: readonly StockAuditEntry[]): void {
    const entries = new Map(stored.map((entry) => [entry.part_id, entry]));
    const renewed = (line: StockAuditPart) => ({ ...line, ...entries.get(line.part_id), stock_master: line.stock_master });
    this.sheets.replace(
      () => true,
      (sheet) => ({ ...sheet, stock_audit_part_maps: sheet.stock_audit_part_maps.map(renewed) }),
    );
  }

  private renew(changes: Partial<StockAudit>): void {
    this.audit.update((audit) => ({ ...audit, ...changes }));
    this.page.keep({ data: this.audit() });
  }

  chooseCategory = userAction(async () => {
    const chosen = await this.dialogs.open(categoryPicker, { type: 'PART', allow_leaf_selection_only: true });
    if (chosen) await this.ask({ category: chosen.selectedNode.name });
  });

  refresh = userAction(async () => {
    const loaded = this.loader.during(this.ask({}));
    if (!this.audit().csv_link) {
      const csv_link = await this.backend.getCsvReport(this.id);
      if (csv_link) this.renew({ csv_link });
    }
    await loaded;
  });

  showOptions = userAction(() =>
    this.util.actions(
      'Select option',
      [{ text: text('Generate / download CSV report'), icon: 'table', atOnce: true, run: () => this.openReport() }],
      'Cancel',
    ),
  );

  private openReport = userAction(async () => {
    const { csv_link } = this.audit();
    if (csv_link) return openLink(csv_link);
    await this.unlessDeleted(this.backend.postCsvReport(this.id));
    await this.util.alert('CSV report request', REPORT_ASKED);
  });

  showItem = userAction(({ stock_master }: StockAuditPart) =>
    this.navigation.push('InventoryNewStockPage', {
      mode: 'EDIT',
      stock_data: stock_master!,
      selected_part: stock_master!.part,
      from_stock_audit: true,
    }),
  );
}

const REPORT_ASKED = text('Your table is being made. Press "Refresh" in a few minutes.');
