import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { NavigationService } from '#core/pages/navigation';
import { mayOpen, STOCK_AUDITORS, STOCK_COUNTERS } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import type { Columns } from '#shared/columns';
import { ListPageComponent } from '#shared/list-page.component';
import { PagedList } from '#shared/paged-list';
import { CellDirective, RowEndDirective, TableComponent } from '#shared/table.component';
import { type StockAudit, StockAuditService } from '#backend/audits';
import { AuditCounts } from '../audit-counts';
import type { Counts } from '../counts';
import '../icons';

/** Lists the garage's stock audits. */
@Component({
  imports: [CellDirective, IonButton, IonIcon, ListPageComponent, RowEndDirective, TableComponent],
  styles: `
    ion-button[expand] {
      margin-bottom: var(--vm-gap);
    }
  `,
  templateUrl: './stock-audit.page.html',
})
export default class StockAuditPage {
  private readonly backend = inject(StockAuditService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly garage = this.storage.garage;
  private readonly user = this.storage.get('GARAGE_USER_INFO');
  readonly t = t;

  readonly mayCount = mayOpen(this.user, STOCK_COUNTERS);
  readonly mayDelete = mayOpen(this.user, STOCK_AUDITORS);
  /** Counts on this device that aren't saved yet, by audit id. */
  private readonly unsaved = signal<Record<number, Counts>>({});
  readonly unsavedIn = ({ stock_audit_id }: StockAudit) => Object.keys(this.unsaved()[stock_audit_id] ?? {}).length;

  readonly columns = {
    begun: { label: text('Date'), value: ({ created_at }) => localTime(created_at, this.garage.time_zone) },
    changed: { label: text('Updated at'), value: ({ updated_at }) => localTime(updated_at, this.garage.time_zone) },
    mode: { label: text('Mode'), value: ({ partial }) => t(partial ? 'Partial' : 'Full') },
  } satisfies Columns<StockAudit>;
  readonly audits = new PagedList<StockAudit>(
    async (page) => {
      const { stock_audits, last } = await this.backend.getStockAuditReports(this.garage.garage_id, page);
      return { rows: stock_audits, last };
    },
    { id: 'stock_audit_id' },
  );

  ionViewWillEnter(): void {
    this.unsaved.set(this.storage.get('DRAFT_AUDIT_COUNTS') ?? {});
    void this.audits.reload({ keepRows: true });
  }

  begin = userAction(() => this.navigation.push('CreateStockAuditPage'));
  open = userAction((data: StockAudit, pageMode: 'View' | 'Edit') => this.navigation.push('EditStockAuditPage', { data, pageMode }));

  remove = userAction(async ({ stock_audit_id }: StockAudit) => {
    if (!(await this.util.confirm('Are you sure?', 'This action cannot be reverted', 'Delete', 'Cancel', true))) return;
    await this.backend.deleteStockAuditReport(stock_audit_id);
    new AuditCounts(this.storage, stock_audit_id).change(() => ({}));
    void this.util.presentToast('Stock audit deleted successfully', 'done');
    await this.audits.reload();
  });
}
