import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { trackChanges } from '#core/backend/http';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList } from '#shared/paged-list';
import { SearchFieldDirective } from '#shared/search-field.directive';
import { type VehicleSearchEntry, type VehicleSearchField, VehicleService } from '#backend/vehicles';
import '../icons';
import { PEOPLE } from '#backend/customers';

const FIELDS: { name: VehicleSearchField; label: string; hint: string; capitals?: true }[] = [
  { name: 'reg_number', label: text('Reg no.'), hint: text('Registration number'), capitals: true },
  { name: 'customer_name', label: text('Customer'), hint: text('Customer name') },
  { name: 'vin_number', label: text('VIN'), hint: text('VIN (chassis number)'), capitals: true },
];

/** Searches all vehicles that the garage has stored, regardless of the owner. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    SearchFieldDirective,
    IonButton,
    IonContent,
    IonIcon,
    IonSearchbar,
    IonSegment,
    IonSegmentButton,
  ],
  styles: `
    form {
      align-items: start;
      display: flex;
      gap: 8px;
    }
  `,
  templateUrl: './vehicle-search.page.html',
})
export default class VehicleSearchPage {
  private readonly vehicles = inject(VehicleService);
  private readonly navigation = inject(NavigationService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;
  readonly FIELDS = FIELDS;

  readonly field = signal(FIELDS[0]!);
  readonly typed = signal<string | null | undefined>('');
  /** Whether the user has searched since choosing the field. */
  readonly hasSearched = signal(false);
  readonly results = new PagedList(
    async (page, { text, name }) => {
      const { vehicle_response: rows, last } = await this.vehicles.searchVehicleCustomer(text, this.garageId, page, name);
      return { rows, last };
    },
    { query: () => ({ text: this.typed() ?? '', name: this.field().name }) },
  );

  private readonly hasChanged = trackChanges(PEOPLE);
  ionViewWillEnter(): void {
    if (this.hasChanged()) void this.results.refresh();
  }

  chooseField(name: unknown): void {
    this.field.set(FIELDS.find((field) => field.name === name)!);
    this.typed.set('');
    this.hasSearched.set(false);
    this.results.clear();
  }

  /** `typed` is passed by the event, because the model of the field is updated with a delay, and a hand scanner sends Enter before that. */
  search(typed: string | null | undefined): void {
    if (this.results.loading()) return;
    this.typed.set(typed);
    this.hasSearched.set(true);
    void this.results.reload();
  }

  open = userAction((vehicle_data: VehicleSearchEntry) => this.navigation.push('VehicleHistoryPage', { vehicle_data }));
}
