import { Component, inject, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { CustomerCredit } from '#backend/customers';

const TERMS = [
  { name: 'credit_limit', label: text('Credit Limit'), isMandatory: true },
  { name: 'duration', label: text('Credit Limit Days'), isMandatory: true },
  { name: 'part_discount', label: text('Part Discount %'), isMandatory: false },
  { name: 'service_discount', label: text('Service Discount %'), isMandatory: false },
] as const;

/** How much a customer may owe for how long, and the discounts that go with it. */
@Component({
  selector: 'app-credit-terms',
  imports: [FormsModule, IonInput],
  host: { class: 'vm-fields' },
  template: `
    @for (term of TERMS; track term.name) {
      <ion-input
        labelPlacement="stacked"
        type="number"
        inputmode="decimal"
        [attr.data-field]="term.name"
        [label]="t(term.label) + (term.name === 'credit_limit' ? currency : '') + (term.isMandatory ? ' *' : '')"
        [readonly]="readonly()"
        [ngModel]="terms()[term.name]"
        (ngModelChange)="set(term.name, $event)"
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

  set(name: (typeof TERMS)[number]['name'], value: number): void {
    this.terms.update((terms) => ({ ...terms, [name]: value }));
  }
}
