import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import { GarageService } from '#backend/garage.service';
import type { ServicePackage } from '#backend/packages';
import type { UserCar } from '#backend/vehicles';
import { formatAmount } from '#rules/money/rounding';
import { packageDetails, packageEditor } from '#pages/packages/dialogs';
import '../icons';

interface Params {
  /** The packages that are selected at first. The caller's list isn't changed. */
  selected_packages: readonly ServicePackage[];
  /** Only packages for this vehicle are listed. */
  user_car?: Pick<UserCar, 'maker_id' | 'model_id'>;
}

/** Selects packages for a vehicle. The user may also deselect all of them. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon, IonToolbar, ListEndComponent, SearchBarComponent],
  templateUrl: './select-service-package.dialog.html',
  styles: `
    .vm-pick {
      padding-block: 8px;
    }
  `,
})
export default class SelectServicePackageDialog {
  private readonly service = inject(GarageService);
  private readonly dialogs = inject(DialogService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<Params, ServicePackage[]>();
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;

  readonly chosen = signal(this.page.params.selected_packages ?? []);
  readonly chosenIds = computed(() => new Set(this.chosen().map(({ service_package_id }) => service_package_id)));

  readonly query = signal('');
  readonly list = reloadingList(
    () => this.query(),
    async (page_number, package_name) => {
      const { maker_id, model_id } = this.page.params.user_car ?? {};
      const { garage_id } = this.storage.garage;
      const vehicleFilter = { brand_id: maker_id ?? undefined, model_id: model_id ?? undefined };
      const { content, last } = await this.service.getGaragePackagesV1(garage_id, {
        active: true,
        ...vehicleFilter,
        package_name,
        page_number,
      });
      return { rows: content.filter(({ active }) => active), last };
    },
    'service_package_id',
  );
  /**
   * The packages that were selected at first come first, because the list lacks those that are no longer in use. A search only covers the
   * list.
   */
  readonly shown = computed(() => {
    const selected = this.query() ? [] : (this.page.params.selected_packages ?? []);
    const isSelected = (servicePackage: ServicePackage) =>
      selected.some(({ service_package_id }) => service_package_id === servicePackage.service_package_id);
    return [...selected, ...this.list.rows().filter((row) => !isSelected(row))];
  });

  constructor() {
    inject(AnalyticsService).trackView('SelectServicePackagePage');
    askBeforeLosing(() => [...this.chosenIds()].sort());
  }

  toggle(servicePackage: ServicePackage): void {
    const others = this.chosen().filter(({ service_package_id }) => service_package_id !== servicePackage.service_package_id);
    this.chosen.set(this.chosenIds().has(servicePackage.service_package_id) ? others : [...others, servicePackage]);
  }

  choose(): void {
    this.page.close([...this.chosen()]);
  }

  showDetails = userAction((pkg: ServicePackage) => this.dialogs.open(packageDetails, { package_data: { pkg } }));

  create = userAction(async () => {
    await this.dialogs.open(packageEditor, {});
    await this.list.reload({ keepRows: true });
  });
}
