import { Component, inject, input, model } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { CustomerCredit } from '#backend/customers';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PERCENT, WHOLE } from '#blocks/money/take-number';

const TERMS = [
  { name: 'credit_limit', label: text('Credit Limit'), isMandatory: true, takes: {} },
  { name: 'duration', label: text('Credit Limit Days'), isMandatory: true, takes: WHOLE },
  { name: 'part_discount', label: text('Part Discount %'), isMandatory: false, takes: PERCENT },
  { name: 'service_discount', label: text('Service Discount %'), isMandatory: false, takes: PERCENT },
] as const;

/** How much a customer may owe for how long, and the discounts that go with it. */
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
        [readonly]="readonly()"
        [takes]="term.takes"
        [appNumber]="terms()[term.name]"
        (typed)="set(term.name, $event)"
      />
    }
  `,
})
export class CreditTermsComponent {
  readonly t = t;
  readonly TERMS = TERMS;
  readonly currency = ` (${inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol})`;
  readonly terms = model.required<Partial<CustomerCredit>>();
  readonly readonly = input(false);

  set(name: (typeof TERMS)[number]['name'], typed: string): void {
    this.terms.update((terms) => ({ ...terms, [name]: typed ? Number(typed) : null }));
  }
}
