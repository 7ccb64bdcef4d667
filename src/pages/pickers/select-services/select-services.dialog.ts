import { Component, effect, inject, signal, untracked } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '../../../app/core/analytics';
import { pageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { PagedList } from '../../../app/shared/paged-list';
import { searchTrigger } from '../../../app/shared/search-trigger';
import { CatalogueLookupService } from '../../../backend/catalogue';
import type { ServiceLineItem } from '../../../domain/orders/cart';
import { isSingleChoice, type Picked, PickerCart, type PickerParams } from '../picker-cart';
import { PickerHeaderComponent } from '../picker-header.component';

@Component({
  imports: [FormsModule, IonContent, IonSearchbar, IonToolbar, ListEndComponent, PickerHeaderComponent],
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

  readonly search = signal<string | null | undefined>('');
  readonly category = signal<string | undefined>(undefined);
  private readonly sought = signal('');
  readonly list = new PagedList((page) => this.load(page));

  constructor() {
    inject(AnalyticsService).trackView('SelectServices');
    searchTrigger(this.search, (text) => this.sought.set(text), { pause: 250 });
    effect(() => {
      this.sought();
      this.category();
      untracked(() => void this.list.reload());
    });
  }

  private async load(page_number: number) {
    const { user_car, customerId: customer_id } = this.page.params;
    const { service_response_list, last } = await this.catalogue.getGarageServicesV2(this.storage.get('GARAGE_INFO')!.garage_id, {
      page_number,
      model_id: user_car?.model_id,
      brand_id: user_car?.maker_id,
      service_name: this.sought(),
      category_name: this.category(),
      customer_id,
    });
    const rows = service_response_list.map((service): ServiceLineItem => ({ ...this.cart.newRow(service), service }));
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
