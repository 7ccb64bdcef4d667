/*
 * Shows which buy-and-get promotions fit one item of the cart, one card per rule with both
 * quantities and the discount in percent. The constructor starts the load, which hands the query
 * from the page's parameters to the discount service and fills the list with the returned rules.
 * The names of what is bought and given are looked up separately and arrive through a signal, so
 * the cards don't have to wait for them.
 */
import { Component, inject, signal } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { DiscountCodeService, type PromotionSuggestionQuery } from '#backend/discounts';
import { ruleNames, sideName, sidesOf, type ItemNames } from '#blocks/codes/rule-names';
import '../icons';

/** The buy-and-get promotions that an item of the cart could be part of. */
@Component({
  imports: [HeaderComponent, IonCard, IonContent, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('Show promotion')" />
    <ion-content>
      @for (rule of offers.rows(); track $index) {
        @let sides = sidesOf(rule);
        <ion-card>
          <div class="vm-body vm-stack">
            <div class="vm-bar">
              <span class="vm-chip">{{ t('Buy') }}</span>
              <span
                >{{ sides.buy.quantity }} x <bdi>{{ sideName(sides.buy, names()) }}</bdi></span
              >
            </div>
            <div class="vm-bar">
              <span class="vm-chip">{{ t('Get') }}</span>
              <span
                >{{ sides.get.quantity }} x <bdi>{{ sideName(sides.get, names()) }}</bdi></span
              >
              <b class="vm-end">{{ t('Discount') }}: {{ rule.discount }}%</b>
            </div>
          </div>
        </ion-card>
      }
      <app-list-end [list]="offers" emptyIcon="promotion" [emptyText]="t('No promotion for this item')">
        <bdi>{{ page.params.item }}</bdi>
      </app-list-end>
    </ion-content>
  `,
})
export default class ShowPromotionDialog {
  private readonly codes = inject(DiscountCodeService);
  private readonly findNames = ruleNames();
  readonly page = pageRef<{ query: PromotionSuggestionQuery; item: string }>();
  readonly t = t;
  readonly sideName = sideName;
  readonly sidesOf = sidesOf;

  /**
   * The cards are drawn with this empty map at first, and again once the names for the loaded
   * rules are set.
   */
  readonly names = signal<ItemNames>(new Map());
  readonly offers = singlePageList(async () => {
    // The caller has to pass a query; nothing here checks for it.
    const rules = await this.codes.getSuggestionForServiceAndParts(this.page.params.query!);
    // Not awaited, so the rules are returned without waiting for their names, and the outcome of
    // the lookup doesn't decide whether the list loads.
    void userAction(async () => this.names.set(await this.findNames(rules)))();
    return rules;
  });

  constructor() {
    void this.offers.reload();
  }
}
