import { Component } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { PriceWork } from '#blocks/catalogue/price-sheet/price-sheet';
import { priceTab, PriceTabComponent } from '#blocks/catalogue/price-sheet/price-tab.component';
import { vendorPrices } from './vendor-prices';

/** Edits the prices agreed with a vendor. */
@Component({
  imports: [HeaderComponent, PriceTabComponent],
  template: `
    <app-header [headerTitle]="t('Vendor pricing list')" [subtitle]="page.params.name" />
    <app-price-tab [tab]="tab" />
  `,
})
export default class VendorPricingPage {
  readonly page = pageRef<PageParams['VendorPricingPage'] & { typed?: PriceWork }>();
  readonly t = t;
  readonly tab = priceTab(vendorPrices(this.page.params.vendorId!, this.page.params.name), this.page.params.typed);

  constructor() {
    keepTyped(this.page, this.tab.sheet.work);
    askWhileUnsaved(() => this.tab.sheet.work());
  }
}
