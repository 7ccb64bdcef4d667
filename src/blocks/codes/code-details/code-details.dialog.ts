import { Component, computed, inject, signal } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { timeSpan } from '#core/words/elapsed';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { CatalogueLookupService } from '#backend/catalogue';
import type { DiscountCode } from '#backend/discounts';
import type { Amount } from '#rules/money/rounding';
import { dayNames, discountText, validityText } from '../display';
import { ruleNames, sideName, sidesOf, type ItemNames, type RuleSide } from '../rule-names';

interface Fact {
  name: string;
  value: Amount;
}

@Component({
  imports: [HeaderComponent, IonCard, IonContent],
  template: `
    <app-header [headerTitle]="t('Promotion details')" />
    <ion-content>
      @for (group of groups(); track $index) {
        <ion-card>
          @if (group.heading) {
            <div class="vm-head">
              <h2>{{ group.heading }}</h2>
            </div>
          }
          <div class="vm-body vm-stack">
            @for (fact of group.facts; track $index) {
              <div class="vm-bar">
                <span class="vm-label">{{ fact.name }}</span>
                <bdi class="vm-end">{{ fact.value }}</bdi>
              </div>
            }
          </div>
        </ion-card>
      }
    </ion-content>
  `,
})
export default class CodeDetailsDialog {
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly storage = inject(StorageService);
  private readonly findNames = ruleNames();
  readonly page = pageRef<{ code: DiscountCode }>();
  readonly t = t;

  private readonly code = this.page.params.code!;
  private readonly names = signal<ItemNames>(new Map());
  private readonly services = signal<string[]>([]);
  private readonly parts = signal<string[]>([]);

  readonly groups = computed(() => {
    const { code } = this;
    const { promotion_rule: rule } = code;
    const sides = rule?.buy_item_number ? sidesOf(rule) : undefined;
    const currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol ?? '';
    const money = (value: number | null | undefined) => value && discountText('AMOUNT', value, currency);
    const side = (ruleSide: RuleSide | undefined) => {
      const name = ruleSide && sideName(ruleSide, this.names());
      return name && `${ruleSide.quantity} x ${name}`;
    };
    const general: Fact[] = [
      { name: t('Code'), value: code.discount_code },
      { name: t('Validity'), value: validityText(code, this.storage.get('GARAGE_INFO')?.time_zone) },
      { name: t('Description'), value: code.description },
      { name: t('Days'), value: dayNames(code) },
      { name: t('Discount'), value: rule?.discount && `${rule.discount}%` },
      { name: t('Buy'), value: side(sides?.buy) },
      { name: t('Get'), value: side(sides?.get) },
    ];
    const discount: Fact[] = [
      { name: t('Value'), value: discountText(code.discount_type, code.discount_value, currency) },
      { name: t('Min order value'), value: money(code.minimum_order_amount) },
      { name: t('Maximum discount'), value: code.discount_type === 'AMOUNT' ? '' : money(code.max_discount) },
      { name: t('Services'), value: this.services().join(', ') },
      { name: t('Parts'), value: this.parts().join(', ') },
    ];
    const cashback: Fact[] = [
      { name: t('Loyalty cashback value'), value: discountText(code.loyalty_discount_type, code.loyalty_discount_value, currency) },
      { name: t('Min order value'), value: money(code.loyalty_minimum_order_amount) },
      { name: t('Cashback valid for'), value: code.loyalty_validity && timeSpan(code.loyalty_validity, 'day') },
      { name: t('Maximum cashback'), value: money(code.max_cashback) },
    ];
    return [
      { heading: '', facts: general },
      { heading: t('Discount coupon'), facts: code.discount_value ? discount : [] },
      { heading: t('Loyalty cashback'), facts: code.loyalty_discount_value ? cashback : [] },
    ]
      .map(({ heading, facts }) => ({ heading, facts: facts.filter(({ value }) => value) }))
      .filter(({ facts }) => facts.length);
  });

  constructor() {
    const { promotion_rule, services_list, parts_list } = this.code;
    const find = (load: () => Promise<void>) => void userAction(load)();
    if (promotion_rule?.buy_item_number) find(async () => this.names.set(await this.findNames([promotion_rule])));
    if (services_list?.length)
      find(async () => this.services.set((await this.catalogue.getServicesByIds(services_list)).map(({ service_name }) => service_name)));
    if (parts_list?.length)
      find(async () => this.parts.set((await this.catalogue.getPartsByIds(parts_list)).map(({ part_name }) => part_name)));
  }
}
