import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { timeSpan } from '#core/words/elapsed';
import { t } from '#core/words/translation';
import type { DiscountCode } from '#backend/discounts';
import { dayNames, discountText, isCodeExpired, validityText } from './display';

const ITEMS = { SERVICE: text('Some services'), PART: text('Some parts'), ALL: text('Some services and parts') };

/** The summary of a code in a list: its discount, when it is valid and how often it can be used. */
@Component({
  selector: 'app-code-facts',
  template: `
    @let details = code();
    <div class="vm-bar">
      <bdi class="vm-chip">{{ details.discount_code }}</bdi>
      @if (isExpired()) {
        <span class="vm-status" style="--c: var(--vm-danger)">{{ t('Expired') }}</span>
      }
      @if (!details.status) {
        <span class="vm-status" style="--c: var(--vm-muted)">{{ t('Inactive') }}</span>
      }
      <small class="vm-end vm-label">{{ limit() }}</small>
    </div>
    @if (details.description) {
      <span
        ><bdi>{{ details.description }}</bdi></span
      >
    }
    <div class="vm-bar">
      @for (fact of facts(); track fact.name) {
        <span class="vm-pair"
          ><span class="vm-label">{{ fact.name }}</span
          ><b
            ><bdi>{{ fact.value }}</bdi></b
          ></span
        >
      }
    </div>
  `,
  styles: `
    :host {
      flex: 1;
      padding-block: 10px;
    }
  `,
  host: { class: 'vm-stack' },
})
export class CodeFactsComponent {
  private readonly storage = inject(StorageService);
  private readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol ?? '';
  private readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  readonly code = input.required<DiscountCode>();
  /** Also shows how often the code was used. */
  readonly withUses = input(false, { transform: booleanAttribute });
  readonly t = t;

  readonly isExpired = computed(() => isCodeExpired(this.code()));
  readonly limit = computed(() => {
    const { max_usage_count, unlimited, used_count = 0 } = this.code();
    const limit = unlimited ? t('Unlimited') : max_usage_count;
    return [this.withUses() ? `${used_count} / ${limit ?? 0}` : limit, dayNames(this.code())].filter(Boolean).join(' · ');
  });
  readonly facts = computed(() => {
    const code = this.code();
    const money = (value: number) => discountText('AMOUNT', value, this.currency);
    return [
      { name: t('Promotion name'), value: code.promotion_name },
      { name: t('Discount'), value: code.discount_value && discountText(code.discount_type, code.discount_value, this.currency) },
      { name: t('Discount'), value: code.promotion_rule?.discount && `${code.promotion_rule.discount}%` },
      { name: t('Minimum order value'), value: code.minimum_order_amount && money(code.minimum_order_amount) },
      { name: t('Applicable for'), value: code.applicable_for && t(ITEMS[code.applicable_for]) },
      {
        name: t('Loyalty cashback'),
        value: code.loyalty_discount_value && discountText(code.loyalty_discount_type, code.loyalty_discount_value, this.currency),
      },
      { name: t('Cashback valid for'), value: code.loyalty_validity && timeSpan(code.loyalty_validity, 'day') },
      { name: t('Minimum order value'), value: code.loyalty_minimum_order_amount && money(code.loyalty_minimum_order_amount) },
      { name: t('Validity'), value: validityText(code, this.zone) },
    ].filter(({ value }) => value);
  });
}
