import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '#core/pages/analytics';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { CATALOGUE_CREATORS, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import type { ServiceMaster } from '#backend/catalogue';
import { GarageItemsNewService } from '#backend/garage-items-new.service';
import type { ServiceLineItem } from '#rules/orders/cart';
import { STAYS_BILLED } from '#rules/orders/row-error';
import { AmountComponent } from '#blocks/money/amount.component';
import { serviceForm } from '#pages/catalogue/dialogs';
import { isSingleChoice, type PickerResult, PickerCart, type PickerParams } from '../picker-cart';
import { PickerHeaderComponent } from '../picker-header.component';

interface Params extends PickerParams<ServiceLineItem> {
  /** True: the user can't create services. */
  isAddService?: boolean;
}

@Component({
  imports: [AmountComponent, IonButton, IonContent, IonIcon, IonToolbar, ListEndComponent, PickerHeaderComponent, SearchBarComponent],
  templateUrl: './select-services.dialog.html',
  styles: `
    small {
      white-space: nowrap;
    }
  `,
})
export default class SelectServicesDialog {
  private readonly catalogue = inject(GarageItemsNewService);
  private readonly storage = inject(StorageService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<Params, PickerResult<ServiceLineItem>>();
  readonly t = t;

  readonly isSingleChoice = isSingleChoice(this.page.params);
  readonly canCreate = !this.page.params.isAddService && mayOpen(this.storage.get('GARAGE_USER_INFO'), CATALOGUE_CREATORS);
  readonly cart = new PickerCart(this.page.params);

  readonly query = signal('');
  readonly category = signal<string | undefined>(undefined);
  readonly list = reloadingList(
    () => ({ service_name: this.query(), category_name: this.category() }),
    (page, filter) => this.load(page, filter),
  );

  constructor() {
    inject(AnalyticsService).trackView('SelectServices');
    askWhileUnsaved(() => this.cart.isChanged);
  }

  private async load(page_number: number, filter: { service_name: string; category_name: string | undefined }) {
    const { user_car, customerId: customer_id } = this.page.params;
    const { service_response_list, last } = await this.catalogue.getGarageServicesV2(this.storage.garage.garage_id, {
      ...filter,
      page_number,
      model_id: user_car?.model_id,
      brand_id: user_car?.maker_id,
      customer_id,
    });
    const rows = service_response_list.map((service) => this.toRow(service));
    this.cart.updateFrom(rows);
    return { rows, last };
  }

  private toRow(service: ServiceMaster): ServiceLineItem {
    return { ...this.cart.newRow(service), offered: service.price, service };
  }

  toggle(row: ServiceLineItem): void {
    const { service_id } = row.service;
    if (this.cart.byId().get(service_id)?.billed) void this.util.presentToast(STAYS_BILLED);
    else if (this.cart.byId().has(service_id)) this.cart.remove(service_id);
    else this.add(row);
  }

  private add(row: ServiceLineItem): void {
    if (this.isSingleChoice) this.page.close({ cart: [row] });
    else this.cart.add(row);
  }

  /** Creates a service that the catalogue lacks, and selects it. */
  create = userAction(async () => {
    const service = await this.dialogs.open(serviceForm, { mode: 'CREATE', name: this.query().trim() });
    if (!service) return;
    if (this.cart.lacksTaxOf(service)) this.cart.addTaxes(await this.catalogue.getGarageTaxCategories().catch(() => []));
    this.add(this.toRow(service));
    // shows the whole list, which starts with the new service
    this.query.set('');
    this.category.set(undefined);
    await this.list.refresh();
  });

  choose(): void {
    this.page.close({ cart: [...this.cart.rows()] });
  }

  chooseAll(): void {
    this.page.close({ cart: [], selectedAll: true });
  }
}
