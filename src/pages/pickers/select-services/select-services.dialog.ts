import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '../../../app/core/analytics';
import { pageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { askedList } from '../../../app/shared/paged-list';
import { SearchBarComponent } from '../../../app/shared/search-bar.component';
import { CatalogueLookupService } from '../../../backend/catalogue';
import type { ServiceLineItem } from '../../../domain/orders/cart';
import { isSingleChoice, type Picked, PickerCart, type PickerParams } from '../picker-cart';
import { PickerHeaderComponent } from '../picker-header.component';

@Component({
  imports: [IonContent, IonToolbar, ListEndComponent, PickerHeaderComponent, SearchBarComponent],
  templateUrl: './select-services.dialog.html',
  styles: `
    small {
      white-space: nowrap;
    }
  `,
})
export default class SelectServicesDialog {
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<PickerParams<ServiceLineItem>, Picked<ServiceLineItem>>();
  readonly t = t;

  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly isSingleChoice = isSingleChoice(this.page.params);
  readonly cart = new PickerCart(this.page.params);

  readonly sought = signal('');
  readonly category = signal<string | undefined>(undefined);
  readonly list = askedList(
    () => ({ service_name: this.sought(), category_name: this.category() }),
    (page, filter) => this.load(page, filter),
  );

  constructor() {
    inject(AnalyticsService).trackView('SelectServices');
  }

  private async load(page_number: number, filter: { service_name: string; category_name: string | undefined }) {
    const { user_car, customerId: customer_id } = this.page.params;
    const { service_response_list, last } = await this.catalogue.getGarageServicesV2(this.storage.get('GARAGE_INFO')!.garage_id, {
      ...filter,
      page_number,
      model_id: user_car?.model_id,
      brand_id: user_car?.maker_id,
      customer_id,
    });
    const rows = service_response_list.map((service): ServiceLineItem => ({
      ...this.cart.newRow(service),
      offered: service.price,
      service,
    }));
    this.cart.meet(rows);
    return { rows, last };
  }

  turn(row: ServiceLineItem): void {
    const { service_id } = row.service;
    if (this.cart.byId().has(service_id)) this.cart.remove(service_id);
    else if (this.isSingleChoice) this.page.close({ cart: [row] });
    else this.cart.add(row);
  }

  choose(): void {
    this.page.close({ cart: [...this.cart.rows()] });
  }

  chooseAll(): void {
    this.page.close({ cart: [], selectedAll: true });
  }
}
