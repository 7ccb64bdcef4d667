import { Component, computed, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { t } from '#core/words/translation';
import { CheckDirective } from '#shared/check.directive';
import { countryName } from '#blocks/customers/country-names';
import { phoneCodeText } from '#rules/customers/phone-number';
import { GarageForm } from './garage-form';

/** Edits the garage's phone number, email, country, time zone and currency. */
@Component({
  selector: 'app-contact-card',
  imports: [CheckDirective, FormsModule, IonCard, IonIcon, IonInput, IonSelect, IonSelectOption],
  template: `
    <ion-card>
      <ion-input
        labelPlacement="stacked"
        [label]="t('Garage contact no') + phoneCodeText(form.country()?.phone_code) + ' *'"
        type="tel"
        inputmode="numeric"
        autocomplete="tel-national"
        maxlength="20"
        [check]="isPhone"
        [errorText]="t(form.phoneError() ?? '')"
        [ngModel]="form.profile().mobile_number"
        (ngModelChange)="form.set({ mobile_number: $event })"
      />
      <ion-input
        labelPlacement="stacked"
        [label]="t('Email') + ' *'"
        type="email"
        autocomplete="email"
        [check]="form.isEmail"
        [errorText]="t('Please enter a valid email')"
        [ngModel]="form.profile().email"
        (ngModelChange)="form.set({ email: $event })"
      />
      @if (form.edited) {
        <button class="vm-pick" (click)="form.chooseCountry()" [disabled]="form.chooseCountry.busy()">
          <span class="vm-fact"
            ><small>{{ t('Country') }}</small
            ><span [class.vm-empty]="!form.country()">{{ countryText() ?? t('Select country') }}</span></span
          >
          <ion-icon name="chevron-forward" />
        </button>
      }
      <button class="vm-pick" (click)="form.chooseTimeZone()" [disabled]="form.chooseTimeZone.busy()">
        <span class="vm-fact"
          ><small>{{ t('Select timezone') }}</small
          >{{ form.timeZone() }}</span
        >
        <ion-icon name="chevron-forward" />
      </button>
      <ion-select
        labelPlacement="stacked"
        [label]="t('Currency')"
        interface="popover"
        toggleIcon="chevron-down"
        [ngModel]="form.currencyCode()"
        (ngModelChange)="form.set({ currency_code: $event })"
      >
        @for (currency of form.currencies(); track currency.currency_code) {
          <ion-select-option [value]="currency.currency_code"
            >{{ currency.currency_code }} {{ currency.currency_symbol }}&lrm;</ion-select-option
          >
        }
      </ion-select>
    </ion-card>
  `,
})
export class ContactCardComponent {
  readonly form = inject(GarageForm);
  readonly t = t;
  readonly phoneCodeText = phoneCodeText;
  /** Checks the typed text, because the form isn't updated yet when the field is checked. */
  readonly isPhone = (typed: string) => !this.form.errorOf(typed);
  readonly countryText = computed(() => {
    const country = this.form.country();
    return country && countryName(country);
  });

  constructor() {
    this.form.completeLists();
  }
}
