import { Component, inject, linkedSignal, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { pageRef } from '../../../app/core/navigation';
import type { Country } from '../../../app/core/records';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { HeaderComponent } from '../../../app/shared/header.component';
import { matchingCountries } from './matching-countries';

interface Given {
  countries: Country[];
  selectedCountry?: Country;
  /** Only hands the choice back; otherwise it becomes the app's country. */
  restrictCountryStorage?: boolean;
}

@Component({
  imports: [FormsModule, HeaderComponent, IonContent, IonItem, IonList, IonRadio, IonRadioGroup, IonSearchbar, IonToolbar],
  template: `
    <app-header [headerTitle]="t('Select Country')">
      <ion-toolbar below>
        <ion-searchbar
          searchIcon="search"
          clearIcon="close"
          [attr.aria-label]="t('Search')"
          [placeholder]="t('Search')"
          [debounce]="0"
          [(ngModel)]="search"
        />
      </ion-toolbar>
    </app-header>
    <ion-content class="vm-plain">
      <ion-list>
        <ion-radio-group [value]="page.params.selectedCountry?.country_id" (ionChange)="choose($event.detail.value)">
          @for (country of shown(); track country.country_id) {
            <ion-item>
              <ion-radio labelPlacement="end" justify="start" [value]="country.country_id">
                <span dir="ltr">(+{{ country.phone_code }})</span> {{ country.country_name }}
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
  readonly page = pageRef<Given, { country: Country }>();
  readonly t = t;

  private readonly countries = this.page.params.countries ?? [];
  readonly search = signal<string | null | undefined>('');
  /** Blanks alone leave the rows as they are. */
  readonly shown = linkedSignal<string, Country[]>({
    source: () => this.search() ?? '',
    computation: (search, former) => (search && !search.trim() && former?.value) || matchingCountries(this.countries, search),
  });

  choose(id: number): void {
    const country = this.countries.find(({ country_id }) => country_id === id);
    if (!country) return;
    if (!this.page.params.restrictCountryStorage) this.storage.set('SYSTEM_COUNTRY', country);
    this.page.close({ country });
  }
}
