import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '#core/pages/analytics';
import { pageRef } from '#core/pages/navigation';
import { settings } from '#core/backend/settings';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { CheckDirective } from '#shared/check.directive';
import { HeaderComponent } from '#shared/header.component';
import { SearchBarComponent } from '#shared/search-bar.component';
import { places, positionOf } from '#blocks/addresses/places';
import { MapComponent } from './map.component';
import { type ChosenPlace, PlaceChoice } from './place-choice';

interface Params {
  /** The address that the user has typed so far. */
  address?: string;
  /** Its coordinates, if there are any. */
  geo_coordinates?: string;
}

/** Finds an address on the map. If there is no map, the user can type coordinates. */
@Component({
  imports: [
    CheckDirective,
    FormsModule,
    HeaderComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonInput,
    IonToolbar,
    MapComponent,
    NgTemplateOutlet,
    SearchBarComponent,
  ],
  styles: `
    ion-content.vm-plain {
      --padding-bottom: 0;
    }
    .whole {
      display: flex;
      flex-direction: column;
      height: 100%;
      margin: 0;
      border: 0;
    }
    .whole > .vm-options {
      max-height: 50%;
      overflow-y: auto;
    }
    app-map {
      flex: 1;
    }
  `,
  templateUrl: './customer-address-search.dialog.html',
})
export default class CustomerAddressSearchDialog {
  private readonly util = inject(UtilService);
  readonly page = pageRef<Params, ChosenPlace>();
  readonly t = t;

  readonly canSearch = places.isAvailable;
  readonly hasMap = signal(!!settings.MAP_TILES);
  readonly place = new PlaceChoice(places, this.page.params);
  readonly position = computed(() => positionOf(this.place.coordinates()));
  readonly isPosition = (typed: string) => !!positionOf(typed);

  constructor() {
    inject(AnalyticsService).trackView('CustomerAddressSearchPage');
  }

  done(): void {
    if (this.place.isValid) this.page.close(this.place.chosen);
    else void this.util.presentToast('Enter latitude and longitude, such as 12.9716, 77.5946');
  }
}
