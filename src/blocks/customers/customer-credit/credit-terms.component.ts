import { Component, computed, inject, input, model } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { CustomerCredit } from '#backend/customers';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PriceLimits } from '#blocks/money/price-limits';
import { type NumberKind, WHOLE } from '#blocks/money/parse-number';

const TERMS = [
  { name: 'credit_limit', label: text('Credit limit'), isMandatory: true },
  { name: 'duration', label: text('Credit limit days'), isMandatory: true },
  { name: 'part_discount', label: text('Part discount %'), isMandatory: false },
  { name: 'service_discount', label: text('Service discount %'), isMandatory: false },
] as const;
export const CREDIT_NAMES = { withValue: Object.fromEntries(TERMS.map(({ name, label }) => [name, label])) };

/** How much a customer may owe and for how long, and the discounts for credit customers. */
@Component({
  selector: 'app-credit-terms',
  imports: [IonInput, NumberFieldDirective],
  host: { class: 'vm-fields' },
  template: `
    @for (term of TERMS; track term.name) {
      <ion-input
        labelPlacement="stacked"
        [attr.data-field]="term.name"
        [label]="t(term.label) + (term.name === 'credit_limit' ? currency : '') + (term.isMandatory ? ' *' : '')"
        [readonly]="readonly() || (!term.isMandatory && !mayChangePrices)"
        [kind]="takes()[term.name]"
        [appNumber]="terms()[term.name]"
        (typed)="set(term.name, $event)"
      />
    }
  `,
})
export class CreditTermsComponent {
  private readonly limits = inject(PriceLimits);
  readonly t = t;
  readonly TERMS = TERMS;
  readonly currency = ` (${inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol})`;
  readonly terms = model.required<Partial<CustomerCredit>>();
  readonly readonly = input(false);
  /** The stored terms. Their discounts stay valid even if they exceed what this user may give. */
  readonly granted = input<Partial<CustomerCredit>>();
  readonly mayChangePrices = this.limits.rights.mayChangePrices;
  readonly takes = computed((): Record<(typeof TERMS)[number]['name'], NumberKind> => ({
    credit_limit: {},
    duration: WHOLE,
    part_discount: this.limits.percent(this.granted()?.part_discount),
    service_discount: this.limits.percent(this.granted()?.service_discount),
  }));

  set(name: (typeof TERMS)[number]['name'], typed: string): void {
    this.terms.update((terms) => ({ ...terms, [name]: typed ? Number(typed) : null }));
  }
}
