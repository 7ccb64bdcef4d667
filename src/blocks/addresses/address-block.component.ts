import { booleanAttribute, Component, computed, inject, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction } from '#core/backend/busy';
import { t } from '#core/words/translation';
import { CountriesService } from '#blocks/customers/countries.service';
import { countryName } from '#blocks/customers/country-names';
import { type Address, ADDRESS_PARTS, type AddressPart } from '#rules/addresses/address';

/** The fields of a national address. */
@Component({
  selector: 'app-address-block',
  imports: [FormsModule, IonIcon, IonInput],
  host: { class: 'vm-fields' },
  template: `
    @for (part of parts; track part.name) {
      <ion-input
        labelPlacement="stacked"
        [label]="t(part.label) + (required() && part.name !== optional() ? ' *' : '')"
        [attr.data-field]="part.name"
        [inputmode]="required() && isNumber(part.name) ? 'numeric' : undefined"
        [ngModel]="address()[part.name]"
        (ngModelChange)="set(part.name, $event)"
      />
    }
    @if (withCountry()) {
      <button
        class="vm-pick"
        [attr.data-field]="required() ? 'country_code' : null"
        (click)="chooseCountry()"
        [disabled]="chooseCountry.busy()"
      >
        <span class="vm-fact"
          ><small>{{ t('Country') + (required() ? ' *' : '') }}</small
          >{{ countryText() }}</span
        >
        <ion-icon name="chevron-forward" />
      </button>
    }
  `,
})
export class AddressBlockComponent {
  readonly countries = inject(CountriesService);
  readonly t = t;
  readonly parts = ADDRESS_PARTS;

  readonly address = model.required<Address>();
  /** Marks all fields except `optional` as mandatory. Saudi invoices need the complete address. */
  readonly required = input(false, { transform: booleanAttribute });
  readonly optional = input<AddressPart | null>('additional_number');
  readonly withCountry = input(true);

  readonly countryText = computed(() => {
    const { country_code } = this.address();
    const country = this.countries.byCode(country_code);
    return country ? countryName(country) : country_code;
  });

  readonly isNumber = (part: AddressPart) => part === 'additional_number' || part === 'postal_code';

  set(part: keyof Address, value: string): void {
    this.address.update((address) => ({ ...address, [part]: value }));
  }

  chooseCountry = userAction(async () => {
    const country = await this.countries.choose(this.countries.byCode(this.address().country_code));
    if (country) this.set('country_code', country.country_code);
  });
}
