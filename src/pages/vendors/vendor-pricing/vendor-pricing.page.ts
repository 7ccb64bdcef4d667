import { Component, inject } from '@angular/core';
import { askBeforeLeaving } from '../../../app/core/ask-before-leaving';
import { keepTyped } from '../../../app/core/keep-typed';
import { pageRef } from '../../../app/core/navigation';
import type { PageParams } from '../../../app/core/page-table';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import type { PriceWork } from '../../../domain/catalogue/price-sheet/price-sheet';
import { priceTab, PriceTabComponent } from '../../../domain/catalogue/price-sheet/price-tab.component';
import { vendorPrices } from './vendor-prices';

/** What parts cost that are bought from one vendor. */
@Component({
  imports: [HeaderComponent, PriceTabComponent],
  template: `
    <app-header [headerTitle]="t('Vendor Pricing List')" [subtitle]="page.params.name" />
    <app-price-tab [tab]="tab" />
  `,
})
export default class VendorPricingPage {
  private readonly util = inject(UtilService);
  readonly page = pageRef<PageParams['VendorPricingPage'] & { typed?: PriceWork }>();
  readonly t = t;
  readonly tab = priceTab(vendorPrices(this.page.params.vendorId!, this.page.params.name), this.page.params.typed);

  constructor() {
    keepTyped(this.page, this.tab.sheet.work);
    askBeforeLeaving(async () => !this.tab.sheet.work() || this.util.confirmLoss());
  }
}
