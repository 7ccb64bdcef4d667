import { Component, computed, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { guard } from '../../../app/core/busy';
import { isHandheld } from '../../../app/core/device';
import { t } from '../../../app/core/translation';
import { PagedList } from '../../../app/shared/paged-list';
import { RewriteDirective } from '../../../app/shared/rewrite.directive';
import { SearchFieldDirective } from '../../../app/shared/search-field.directive';
import { searchTrigger } from '../../../app/shared/search-trigger';
import { CustomerService } from '../../../backend/customer.service';
import type { CustomerData } from '../../../backend/customers';
import type { UserCar } from '../../../backend/vehicles';
import { soughtNumber } from '../../../domain/customers/phone-number';
import { withoutBlank } from '../../../domain/vehicles/vehicle-rules';
import { IntakeState, type Left, type Sought } from './intake.state';
import { PickingService } from './picking.service';
import { ScanningService } from './scanning.service';

interface Found {
  id: number;
  title: string | null;
  /** A VIN, or a phone number. Behind the title it would change places with an Arabic one. */
  number?: string | null;
  note?: string;
  vehicle?: UserCar;
  customer?: CustomerData;
}

const LEAST = 3;
const asTyped = (text: string) => text;

/** Finds a stored vehicle by its plate or VIN, or a customer by name. */
@Component({
  selector: 'app-intake-search',
  imports: [
    ...[FormsModule, RewriteDirective, SearchFieldDirective, IonButton, IonCard, IonIcon, IonItem, IonLabel],
    ...[IonSearchbar, IonSegment, IonSegmentButton, IonSpinner],
  ],
  templateUrl: './intake-search.component.html',
})
export class IntakeSearchComponent {
  private readonly backend = inject(CustomerService);
  private readonly picking = inject(PickingService);
  readonly scanning = inject(ScanningService);
  readonly state = inject(IntakeState);
  readonly t = t;

  takeUp = guard((left: Left) => this.picking.takeUp(left));

  readonly byPlate = computed(() => this.state.sought().by === 'reg_number');
  readonly hint = computed(() => t(this.byPlate() ? 'VIN/License Plate no.' : 'Customer Search'));
  readonly spelling = computed(() => (this.byPlate() ? withoutBlank : asTyped));
  private readonly text = computed(() => this.state.sought().text);

  readonly results = new PagedList(async (_page, sought) => ({ rows: await this.ask(sought), last: true }), {
    question: this.state.sought,
  });
  /** What the rows answer. */
  private asked = '';

  constructor() {
    searchTrigger(
      this.text,
      () => !this.state.intake() && this.find(),
      () => ({ pause: isHandheld() ? 250 : undefined }),
    );
  }

  searchBy(by: unknown): void {
    if (by === this.state.sought().by) return;
    this.state.search({ by: by as Sought['by'], text: '' });
    this.forget();
  }

  type(text: string | null | undefined): void {
    this.state.search({ text: text ?? '' });
    if (this.text().length < LEAST - 1) this.forget();
  }

  private forget(): void {
    this.asked = '';
    this.results.clear();
  }

  /** Also when the page is shown again: somebody may have got a vehicle meanwhile. */
  async find(): Promise<void> {
    if (this.text().trim().length < LEAST) return;
    this.asked = this.text();
    await this.results.reload({ keepRows: true });
  }

  private async ask({ by, text }: Sought): Promise<Found[]> {
    const { garage_id } = this.state.place.garage;
    if (by === 'reg_number') {
      const { user_vehicle_list } = await this.backend.getVehiclesByRegNoV3(text, garage_id);
      return user_vehicle_list.map((vehicle) => {
        const { user_car_id, reg_number = '', vin_number, display_name } = vehicle;
        return { id: user_car_id, title: reg_number, number: vin_number, note: display_name ?? '', vehicle };
      });
    }
    const name = soughtNumber(text, String(this.state.place.country.phone_code)) ?? text.trim();
    const { customer_list } = await this.backend.getGarageCustomerV2(garage_id, { name });
    return customer_list.map((customer) => {
      const { user_id, display_name, mobile_number, reg_number } = customer;
      return { id: user_id, title: display_name, number: mobile_number, note: reg_number, customer };
    });
  }

  choose = guard(({ vehicle, customer }: Found) => (customer ? this.picking.pickCustomer(customer) : this.picking.pickVehicle(vehicle!)));

  scanVehicle = guard(() => this.scanning.findVehicle());
  scanCustomer = guard(() => this.scanning.findCustomer());

  addNew = guard(async () => {
    const { by, text } = this.state.sought();
    if (by === 'reg_number' && (this.asked !== text || this.results.loading())) await this.find();
    await this.picking.addNew(this.results.rows().some(({ vehicle }) => vehicle?.reg_number === text));
  });
}
