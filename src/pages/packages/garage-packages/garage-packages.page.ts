import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { EDIT_ORDER, GARAGE_OWNER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { GarageService } from '#backend/garage.service';
import type { ServicePackage } from '#backend/packages';
import { formatAmount } from '#rules/money/rounding';
import type { PackageDraft } from '../create-service-package/package-form';
import { packageEditor } from '../dialogs';
import '../icons';

/** Lists the garage's active and inactive service packages. */
@Component({
  imports: [FormsModule, IonButton, IonIcon, IonSegment, IonSegmentButton, ListPageComponent],
  templateUrl: './garage-packages.page.html',
  styles: `
    p {
      flex: 1;
      padding: 8px var(--vm-pad);
      font-size: var(--vm-13);
    }
  `,
})
export default class GaragePackagesPage {
  private readonly service = inject(GarageService);
  private readonly dialogs = inject(DialogService);
  private readonly storage = inject(StorageService);
  private readonly garageId = this.storage.garage.garage_id;
  private readonly page = pageRef<PageParams['GaragePackagesPage']>();
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly canEdit = mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, EDIT_ORDER]);
  readonly t = t;
  readonly formatAmount = formatAmount;

  readonly tab = signal<'ACTIVE' | 'INACTIVE'>('ACTIVE');
  readonly query = signal('');
  readonly packages = reloadingList(
    () => ({ active: this.tab() === 'ACTIVE', package_name: this.query() }),
    async (page_number, filter) => {
      const { content, last, total_elements } = await this.service.getGaragePackagesV1(this.garageId, { ...filter, page_number });
      return { rows: content, last, total: total_elements };
    },
    'service_package_id',
  );

  show(tab: 'ACTIVE' | 'INACTIVE'): void {
    this.tab.set(tab);
    this.query.set('');
  }

  constructor() {
    const { editing } = this.page.params;
    if (editing) void this.edit(editing.package_data, editing.draft);
  }

  edit = userAction(async (package_data?: ServicePackage, draft?: PackageDraft) => {
    let isOpen = true;
    const keep = (typed: PackageDraft, basePackage?: ServicePackage) =>
      isOpen && this.page.keep({ editing: { package_data: basePackage, draft: typed } });
    const stored = await this.dialogs.open(packageEditor, { package_data, draft, keep });
    isOpen = false;
    this.page.keep({ editing: undefined });
    if (stored) await this.packages.reload({ keepRows: true });
  });
}
