import { Component, computed, effect, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { type FilterKind, missingIn, namesIn } from '../filter-kinds';
import { FilterValuesService } from '../filter-values.service';
import '../icons';
import { KeptFilterService } from '../kept-filter.service';

const ITEMS = [
  { kind: 'generic', flag: 'isGenericItem', label: text('Generic parts') },
  { kind: 'manufacturer', flag: 'isManufactureItem', label: text('Select manufacturer') },
  { kind: 'brand', flag: 'isBrandItem', label: text('Select brand model') },
  { kind: 'vendor', flag: 'isVendorItem', label: text('Select vendor') },
  { kind: 'category', flag: 'isCategory', label: text('Select part category') },
] as const;

/** Filters the inventory or the list of another page. Only one kind of filter can apply at a time. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonCardContent, IonContent, IonFooter, IonIcon],
  templateUrl: './filter-component.page.html',
})
export default class FilterPage {
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly values = inject(FilterValuesService);
  private readonly kept = inject(KeptFilterService);
  readonly page = pageRef<PageParams['FilterComponent']>();
  readonly t = t;

  readonly items = ITEMS.filter(({ flag }) => this.page.params[flag]);
  readonly kind = signal(this.page.params.kind);
  readonly filter = signal(this.page.params.filter ?? {});
  readonly names = computed(() => namesIn(this.filter()));

  constructor() {
    effect(() => this.page.keep({ kind: this.kind(), filter: this.filter() }));
  }

  choose = userAction(async (kind: FilterKind) => {
    const previous = kind === this.kind() ? this.filter() : {};
    this.kind.set(kind);
    this.filter.set(previous);
    this.filter.set({ ...previous, ...(await this.values.choose(kind, previous)) });
  });

  apply = userAction(async () => {
    const kind = this.kind();
    const missing = kind ? missingIn(kind, this.filter()) : text('Please select at least one filter');
    if (missing) return this.util.presentToast(missing);
    const { page, status } = this.page.params;
    if (page) return this.navigation.push(page, { status, vendorId: this.filter().vendor?.garage_vendor_id });
    this.kept.filter.set(this.filter());
    await this.navigation.push('InventoryNewPage');
  });
}
