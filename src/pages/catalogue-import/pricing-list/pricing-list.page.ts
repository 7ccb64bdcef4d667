/*
 * Shows one customer's prices for services and for parts on two tabs of one page. Both tabs are
 * built at once from the customer in the page parameters, and the segment only hides one of them,
 * so the other stays alive while out of sight. One function gathers the unsaved work of both tabs
 * and serves both the keeping of typed values and the question before leaving. Typed work found in
 * the page parameters goes into the tabs when they are created.
 */
import { Component, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { PriceWork } from '#blocks/catalogue/price-sheet/price-sheet';
import { priceTab, PriceTabComponent } from '#blocks/catalogue/price-sheet/price-tab.component';
import { priceKinds } from './price-kinds';

/**
 * Either key may be missing, since a tab without unsaved work has nothing to hand over.
 */
type UnsavedPrices = Partial<Record<'service' | 'part', PriceWork>>;

/** Edits the prices that a customer pays instead of the usual ones. */
@Component({
  imports: [FormsModule, HeaderComponent, IonSegment, IonSegmentButton, IonToolbar, PriceTabComponent],
  template: `
    <app-header [headerTitle]="t('Customer price list')" [subtitle]="page.params.name">
      <ion-toolbar below>
        <ion-segment [(ngModel)]="shown" (ngModelChange)="refresh($event)">
          <ion-segment-button value="service">{{ t('Services') }}</ion-segment-button>
          <ion-segment-button value="part">{{ t('Parts') }}</ion-segment-button>
        </ion-segment>
      </ion-toolbar>
    </app-header>
    <app-price-tab [tab]="service" [hidden]="shown() !== 'service'" />
    <app-price-tab [tab]="part" [hidden]="shown() !== 'part'" />
  `,
})
export default class PricingListPage {
  readonly page = pageRef<PageParams['PricingListPage'] & { typed?: UnsavedPrices }>();
  readonly t = t;

  /**
   * Field initialisers run from top to bottom, so this needs `page` above it, and both tabs below
   * need this.
   */
  private readonly kinds = priceKinds(this.page.params.customerId!, this.page.params.name);
  readonly shown = signal<'service' | 'part'>('service');
  readonly service = priceTab(this.kinds.service, this.page.params.typed?.service);
  readonly part = priceTab(this.kinds.part, this.page.params.typed?.part);

  constructor() {
    // Gives undefined when neither tab has work, so that an object with two empty entries does not
    // pass for unsaved prices. With work on parts only, the result is { service: undefined, part:
    // work }.
    const unsavedPrices = () => {
      const prices = { service: this.service.sheet.work(), part: this.part.sheet.work() };
      return prices.service || prices.part ? prices : undefined;
    };
    keepTyped(this.page, unsavedPrices);
    askWhileUnsaved(unsavedPrices);
  }

  /** Reads the prices again, since an uploaded file or a colleague may have changed them. */
  refresh(shown: 'service' | 'part'): void {
    // The segment values double as the names of the two tab fields: 'part' refreshes
    // `this.part.list`. Rename a value and its field together.
    void this[shown].list.refresh();
  }
}
