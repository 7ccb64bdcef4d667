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
import { singlePageList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import { type AuditSheet, type StockAudit, type StockAuditEntry, type StockAuditPart, StockAuditService } from '#backend/audits';
import { categoryPicker } from '#blocks/catalogue-import/dialogs';
import { AuditCounts } from '../audit-counts';
import { enter, type Entry, linesToSend, toText, markSent, withoutStored } from '../counts';
import { sheetAfter } from '../sheet-after';
import { AuditLineComponent } from './audit-line.component';
import { AuditPagesComponent } from './audit-pages.component';
import '../icons';

/** Shorter texts would match too many parts. */
const MIN_SEARCH_LENGTH = 3;

/** The parts of a stock audit, page by page. Several users may count different parts at the same time, over hours. */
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

  /** `afterLine` is the id of the line after which the list continues. */
  readonly query = signal({ index: 0, afterLine: 0, searchText: '', category: '', isUncountedOnly: false });
  readonly sheets = singlePageList(async () => {
    const { index, afterLine, searchText, category, isUncountedOnly } = this.query();
    const name = searchText.length < MIN_SEARCH_LENGTH ? '' : searchText;
    const loadSheet = async (page: number): Promise<AuditSheet> => {
      const requested = this.backend.getStockAuditReportForEdit(this.id, page, this.garageId, isUncountedOnly, name, category);
      const sheet = await this.leaveIfDeleted(requested);
      // colleagues have counted meanwhile, so the list of uncounted parts has fewer pages
      return page && !sheet.stock_audit_part_maps.length ? loadSheet(Math.max(0, sheet.total_pages - 1)) : sheet;
    };
    return [await (afterLine ? sheetAfter(afterLine, index, loadSheet) : loadSheet(index))];
  });
  readonly sheet = computed(() => this.sheets.rows()[0]);
  readonly lines = computed(() => this.sheet()?.stock_audit_part_maps ?? []);
  readonly stats = signal({ audited: 0, non_audited: 0 });

  private readonly counts = new AuditCounts(this.storage, this.id);
  readonly unsaved = this.counts.unsaved;
  readonly unsavedNumber = computed(() => Object.keys(this.unsaved()).length);

  private dropCounts = userAction(async () => {
    if (!this.unsavedNumber()) return;
    await this.util.alert('This audit was completed before your last counts were saved', toText(this.unsaved()));
    this.counts.change(() => ({}));
  });

  ionViewWillEnter(): void {
    void this.load();
  }

  setQuery(changes: Partial<ReturnType<typeof this.query>>): Promise<void> {
    this.query.update((previous) => ({ ...previous, index: 0, afterLine: 0, ...changes }));
    return this.load();
  }

  private async load(): Promise<void> {
    const loaded = this.sheets.reload({ keepRows: true });
    void this.loadStats();
    await loaded;
    // a colleague may have completed the audit
    const status = this.sheet()?.status;
    if (status !== 'COMPLETED') return;
    if (this.isOpen()) this.updateAudit({ status });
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
    // without a connection the counts stay on this device, and the user can still change the page
    if (this.isCounting()) await succeeds(this.save());
    const goesOn = this.query().isUncountedOnly && index === number + 1;
    await this.loader.during(this.setQuery(goesOn ? { index: number, afterLine: last } : { index }));
    await this.content().scrollToTop();
  });

  saveDraft = userAction(async () => {
    if (await this.save()) await this.navigation.backTo('StockAuditPage');
  });

  adjust = userAction(async () => {
    if (!(await this.save())) return;
    const stats = await this.loader.during(this.leaveIfDeleted(this.backend.getStockAuditStats(this.id)));
    this.stats.set(stats);
    const { partial } = this.audit();
    if (!partial && stats.non_audited)
      return this.util.alert('Incomplete audit', 'All stock items should be audited to complete the process');
    if (!stats.audited) return this.util.alert('Error!', 'Nothing has been counted yet');
    const question = 'Do you want to adjust the stock to what was counted?';
    if (!(await this.util.confirm('Perform adjustment', question, 'Confirm'))) return;
    await this.change(this.backend.putStockAuditReport(this.id, this.garageId, [], partial));
    this.updateAudit({ status: 'COMPLETED' });
    await this.navigation.backTo('StockAuditPage');
  });

  private async save(): Promise<boolean> {
    const counts = this.unsaved();
    const lines = linesToSend(counts, this.id, Date.now());
    if (!lines.length) return true;
    this.counts.change(markSent);
    await this.change(this.backend.updateStockAuditParts(this.id, lines));
    this.show(lines);
    this.counts.change((current) => withoutStored(current, counts));
    return true;
  }

  /**
   * Reads the audit again if the change was refused, because a colleague may have completed the audit, or the response to its completion
   * was lost.
   */
  private async change(sent: Promise<object>): Promise<void> {
    try {
      await this.leaveIfDeleted(sent);
    } catch (error) {
      if (error instanceof ReportedError && error.status === 400) void this.load();
      throw error;
    }
  }

  /** Leaves the page if the response says that a colleague has deleted the audit. */
  private async leaveIfDeleted<T>(requested: Promise<T>): Promise<T> {
    try {
      return await requested;
    } catch (error) {
      if (error instanceof ReportedError && error.status === 404) void this.leaveDeleted();
      throw error;
    }
  }

  private leaveDeleted = userAction(async () => {
    this.counts.change(() => ({}));
    // the response may arrive after the user has left the page
    if (!this.navigation.isAt('EditStockAuditPage')) return;
    void this.util.presentToast('This audit was deleted');
    await this.navigation.backTo('StockAuditPage');
  });

  /** Shows the saved counts in the lines until they are loaded again. */
  private show(stored: readonly StockAuditEntry[]): void {
    const entries = new Map(stored.map((entry) => [entry.part_id, entry]));
    const withEntry = (line: StockAuditPart) => ({ ...line, ...entries.get(line.part_id), stock_master: line.stock_master });
    this.sheets.replace(
      () => true,
      (sheet) => ({ ...sheet, stock_audit_part_maps: sheet.stock_audit_part_maps.map(withEntry) }),
    );
  }

  private updateAudit(changes: Partial<StockAudit>): void {
    this.audit.update((audit) => ({ ...audit, ...changes }));
    this.page.keep({ data: this.audit() });
  }

  chooseCategory = userAction(async () => {
    const chosen = await this.dialogs.open(categoryPicker, { type: 'PART', allow_leaf_selection_only: true });
    if (chosen) await this.setQuery({ category: chosen.selectedNode.name });
  });

  refresh = userAction(async () => {
    const loaded = this.loader.during(this.setQuery({}));
    if (!this.audit().csv_link) {
      const csv_link = await this.backend.getCsvReport(this.id);
      if (csv_link) this.updateAudit({ csv_link });
    }
    await loaded;
  });

  showOptions = userAction(() =>
    this.util.showActions(
      'Select option',
      [{ text: text('Generate / download CSV report'), icon: 'table', immediate: true, run: () => this.openReport() }],
      'Cancel',
    ),
  );

  private openReport = userAction(async () => {
    const { csv_link } = this.audit();
    if (csv_link) return openLink(csv_link);
    await this.leaveIfDeleted(this.backend.postCsvReport(this.id));
    await this.util.alert('CSV report request', REPORT_REQUESTED);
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

const REPORT_REQUESTED = text('Your table is being created. Press "Refresh" in a few minutes.');
