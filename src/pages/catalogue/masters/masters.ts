import { computed, inject, Injectable, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { CATALOGUE_WRITERS, EDIT_INVENTORY, EDIT_SERVICE_PARTS, GARAGE_OWNER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { reloadingList } from '#shared/paged-list';
import type { PartRecord, ServiceMaster } from '#backend/catalogue';
import { GarageItemsNewService } from '#backend/garage-items-new.service';
import type { TaxCategory } from '#backend/lists';
import type { ItemType } from '#backend/value-types';
import { afterUpload } from '#blocks/catalogue/after-upload';
import type { csvUploadHistory } from '#pages/catalogue-import/dialogs';

const EDITORS = [GARAGE_OWNER, EDIT_INVENTORY, EDIT_SERVICE_PARTS];

/** The garage's services and parts, shared by the newer and the older list. */
@Injectable()
export class Masters {
  private readonly backend = inject(GarageItemsNewService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly user = this.storage.get('GARAGE_USER_INFO');
  private readonly garage = this.storage.garage;

  private readonly afterUpload = afterUpload();

  /** Users who may add services and parts may also upload them as a CSV file. */
  readonly canAdd = mayOpen(this.user, CATALOGUE_WRITERS);
  readonly canEdit = mayOpen(this.user, EDITORS);
  readonly isTaxed = this.garage.is_tax_applicable;

  /** The search text of each list. */
  readonly query = { SERVICE: signal(''), PART: signal('') };
  readonly services = reloadingList(
    this.query.SERVICE,
    async (page_number, service_name) => {
      const response = await this.backend.getGarageServicesV2(this.garage.garage_id, { page_number, service_name });
      return { rows: response.service_response_list, last: response.last, total: response.total_elements };
    },
    'service_id',
  );
  readonly parts = reloadingList(
    this.query.PART,
    async (page_number, part_name) => {
      const response = await this.backend.getGaragePartsV2(this.garage.garage_id, { page_number, part_name });
      return { rows: response.part_response_list, last: response.last, total: response.total_elements };
    },
    'part_id',
  );

  private readonly taxes = signal<TaxCategory[]>([]);
  private readonly percents = computed(
    () => new Map(this.taxes().map(({ tax_category_id, total_value }) => [tax_category_id, total_value])),
  );

  listOf(type: ItemType) {
    return type === 'SERVICE' ? this.services : this.parts;
  }

  taxOf({ tax_category_id }: { tax_category_id?: number }): number | undefined {
    return this.percents().get(tax_category_id!);
  }

  /** Runs each time the page is shown, since colleagues or the forms opened from it may have changed the data. */
  refresh(): void {
    void this.services.refresh();
    void this.parts.refresh();
    this.backend.getGarageTaxCategories().then(
      (taxes) => this.taxes.set(taxes),
      () => undefined,
    );
  }

  /** Shows all entries of a list from the start, and removes the search texts. */
  restart(type: ItemType): void {
    if (!this.query[type]()) void this.listOf(type).reload({ keepRows: true });
    for (const searchText of Object.values(this.query)) searchText.set('');
  }

  showHistory = userAction((item: ServiceMaster | PartRecord) =>
    this.navigation.push(
      'MasterServicesPartsHistoryPage',
      'service_id' in item
        ? { item_id: item.service_id, item_type: 'SERVICE', item_name: item.service_display_name }
        : { item_id: item.part_id, item_type: 'PART', item_name: item.part_display_name },
    ),
  );

  uploadCsv = userAction(async (type: ItemType, screen: typeof csvUploadHistory) => {
    const params =
      type === 'SERVICE'
        ? { type: 'services', heading: text('Service CSV upload history') }
        : { type: 'parts', heading: text('Parts CSV upload history') };
    const upload = await this.dialogs.open(screen, params);
    if (upload) this.afterUpload(upload, () => this.listOf(type).refresh());
  });

  manageCategories = userAction((type: ItemType) => this.navigation.push('MultiLevelCategoryPage', { type }));
}
