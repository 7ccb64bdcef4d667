import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPickerComponent } from '#shared/list-picker.component';
import { reloadingList } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { customerQuery, searchedNumber } from '#rules/customers/phone-number';
import { QuickCustomerComponent } from '../add-customer-modal/quick-customer.component';

interface Params {
  isSelectMultipleCustomer?: boolean;
  selectedCustomers?: CustomerData[];
  /** The vehicle that gets a new owner. */
  selectedVehicle?: UserCar;
  customerId?: number;
}

const MIN_SEARCH_LENGTH = 3;

/** Chooses one or several customers, or the new owner of a vehicle. Returns an empty list if the user has chosen none. */
@Component({
  imports: [IonButton, IonFooter, ListPickerComponent, QuickCustomerComponent],
  template: `
    @if (isAdding()) {
      <app-quick-customer embedded [name]="name()" [number]="number()" (added)="addCustomer($event)" (cancelled)="isAdding.set(false)" />
    } @else {
      <app-list-picker
        searchesBackend
        key="user_id"
        label="display_name"
        [heading]="t(vehicle ? 'Change ownership' : 'Select customer')"
        [emptyText]="t('No customers found')"
        [list]="customers"
        [query]="query()"
        (queryChange)="search($event)"
        [multiple]="isMultiple"
        [(ticked)]="chosen"
        [chosenId]="chosen()[0]?.user_id"
        (choose)="chosen.set([$event])"
      >
        <ng-template #row let-customer>
          <span class="vm-pair"
            ><bdi>{{ customer.display_name }}</bdi>
            @if (customer.mobile_number) {
              <span dir="ltr">({{ customer.mobile_number }})</span>
            }
          </span>
        </ng-template>
        <ion-footer>
          <div class="vm-foot vm-halves">
            @if (isMultiple || vehicle) {
              <ion-button fill="outline" (click)="isAdding.set(true)">{{ t('Add new customer') }}</ion-button>
            }
            @if (vehicle) {
              <ion-button (click)="changeOwner()" [disabled]="!chosen().length || !vehicle.reg_number || changeOwner.busy()">
                {{ t('Change ownership') }}
              </ion-button>
            } @else {
              <ion-button (click)="page.close([...chosen()])">{{ t('Submit') }}</ion-button>
            }
          </div>
        </ion-footer>
      </app-list-picker>
    }
  `,
})
export default class SelectCustomerDialog {
  private readonly backend = inject(CustomerService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<Params, CustomerData[]>();
  readonly t = t;

  private readonly phoneCode = String(this.storage.get('SYSTEM_COUNTRY')?.phone_code ?? '');
  readonly vehicle = this.page.params.selectedVehicle;
  readonly isMultiple = !!this.page.params.isSelectMultipleCustomer;
  readonly chosen = signal<readonly CustomerData[]>(this.page.params.selectedCustomers ?? []);

  readonly query = signal('');
  private readonly searchText = computed(() =>
    this.query().trim().length < MIN_SEARCH_LENGTH ? '' : customerQuery(this.query(), this.phoneCode),
  );
  private readonly added = signal<CustomerData[]>([]);
  readonly customers = reloadingList(
    () => ({ text: this.searchText(), added: this.added() }),
    async (page, { text, added }) => {
      const { garage_id } = this.storage.garage;
      const { customer_list, last } = await this.backend.searchCustomerLuceneV2(garage_id, page, text || undefined);
      const first = page || text ? [] : added;
      const isFirst = ({ user_id }: CustomerData) => first.some((customer) => customer.user_id === user_id);
      const others = customer_list.filter(
        (customer) => !isFirst(customer) && !(this.vehicle && customer.user_id === this.page.params.customerId),
      );
      return { rows: [...first, ...others], last };
    },
    'user_id',
  );

  /** The form for a new customer is open. It starts with the name or number from the search. */
  readonly isAdding = signal(false);
  readonly number = computed(() => searchedNumber(this.query(), this.phoneCode) ?? '');
  readonly name = computed(() => (this.number() ? '' : this.query().trim()));

  search(text: string): void {
    this.query.set(text);
    // the new owner must be visible, so a search clears the choice
    if (this.vehicle) this.chosen.set([]);
  }

  addCustomer(customer: CustomerData): void {
    this.isAdding.set(false);
    this.query.set('');
    this.added.update((added) => [customer, ...added]);
    if (!this.isMultiple) this.chosen.set([customer]);
  }

  changeOwner = userAction(async () => {
    const [owner] = this.chosen();
    const vehicle = this.vehicle!;
    const names = { vehicle: [vehicle.display_name, vehicle.reg_number].filter(Boolean).join(', '), owner: owner!.display_name };
    const question = t('{{vehicle}} and all its orders will be transferred to {{owner}}.', names);
    if (!(await this.util.confirm('Are you sure?', question, 'Confirm'))) return;
    if (owner!.user_id === this.page.params.customerId)
      return this.util.presentToast('Please choose a different customer to change ownership');
    await this.backend.updateVehicleOwnership(vehicle.user_car_id, owner!.user_id);
    this.page.close([owner!]);
    await this.util.presentToast(t('Ownership of vehicle {{vehicle}} changed to {{owner}}', names), 'done');
  });
}
