import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { pageRef } from '#core/pages/navigation';
import type { Country } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { SearchBarComponent } from '#shared/search-bar.component';
import { matchingCountries, namedCountries } from '../country-names';

interface Params {
  countries: Country[];
  selectedCountry?: Country;
  /** Only returns the choice. Otherwise, the country also becomes that of the app. */
  restrictCountryStorage?: boolean;
}

@Component({
  imports: [HeaderComponent, IonContent, IonItem, IonList, IonRadio, IonRadioGroup, IonToolbar, SearchBarComponent],
  template: `
    <app-header [headerTitle]="t('Select country')">
      <ion-toolbar below>
        <app-search-bar [pause]="0" [minChars]="1" [(query)]="query" />
      </ion-toolbar>
    </app-header>
    <ion-content class="vm-plain">
      <ion-list>
        <ion-radio-group [value]="selectedId" (ionChange)="choose($event.detail.value)">
          @for (row of shown(); track row.country.country_id) {
            @let country = row.country;
            <ion-item>
              <!-- a tap on the selected country changes nothing, so no event is fired, but it is still a choice -->
              <ion-radio
                labelPlacement="end"
                justify="start"
                [value]="country.country_id"
                (click)="country.country_id === selectedId && choose(country.country_id!)"
              >
                <span dir="ltr">(+{{ country.phone_code }})</span> {{ row.name }}
              </ion-radio>
            </ion-item>
          } @empty {
            <p class="vm-lead vm-below">{{ t('No country found') }}</p>
          }
        </ion-radio-group>
      </ion-list>
    </ion-content>
  `,
})
export default class SelectCountryDialog {
  private readonly storage = inject(StorageService);
  readonly page = pageRef<Params, { country: Country }>();
  readonly t = t;

  private readonly countries = this.page.params.countries ?? [];
  readonly selectedId = this.page.params.selectedCountry?.country_id;
  readonly query = signal('');
  private readonly named = computed(() => namedCountries(this.countries));
  readonly shown = computed(() => matchingCountries(this.named(), this.query()));

  choose(id: number): void {
    const country = this.countries.find(({ country_id }) => country_id === id);
    if (!country) return;
    if (!this.page.params.restrictCountryStorage) this.storage.set('SYSTEM_COUNTRY', country);
    this.page.close({ country });
  }
}
