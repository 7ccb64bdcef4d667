import { Component, HostAttributeToken, inject, input, output, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { t } from '../../app/core/translation';
import { PagedList } from '../../app/shared/paged-list';
import { searchTrigger } from '../../app/shared/search-trigger';
import type { CustomerData } from '../../backend/customers';

/** A search field whose answers lie over the page until one is chosen. The attribute `least` gives the fewest characters. */
@Component({
  selector: 'app-customer-search',
  imports: [FormsModule, IonCard, IonIcon, IonItem, IonLabel, IonSearchbar, IonSpinner],
  host: { class: 'vm-search' },
  template: `
    <ion-searchbar
      searchIcon="search"
      clearIcon="close"
      enterkeyhint="search"
      [attr.aria-label]="hint()"
      [placeholder]="hint()"
      [debounce]="0"
      [(ngModel)]="text"
      (ionFocus)="reopen()"
    />
    @if (isOpen()) {
      <ion-card>
        @for (customer of results.rows(); track customer.user_id) {
          <ion-item button [detail]="false" (click)="choose(customer)">
            <ion-label>
              <bdi>{{ customer.display_name }}</bdi>
              <p>
                <span dir="ltr">({{ customer.mobile_number }}) {{ plates(customer) }}</span>
              </p>
            </ion-label>
          </ion-item>
        }
        @if (results.loading()) {
          <ion-item role="status"><ion-spinner slot="start" />{{ t('Loading...') }}</ion-item>
        } @else if (results.failed()) {
          <ion-item button [detail]="false" (click)="results.more()"><ion-icon slot="start" name="refresh" />{{ t('Try again') }}</ion-item>
        } @else if (results.empty()) {
          <ion-item role="status">{{ t('No customer found') }}</ion-item>
        }
      </ion-card>
    }
  `,
})
export class CustomerSearchComponent {
  readonly hint = input.required<string>();
  readonly find = input.required<(text: string) => Promise<CustomerData[]>>();
  readonly chosen = output<CustomerData>();
  readonly cleared = output();
  readonly t = t;

  readonly text = signal<string | null | undefined>('');
  readonly isOpen = signal(false);
  readonly results = new PagedList<CustomerData>(async () => ({ rows: await this.find()(this.text()!.trim()), last: true }));

  constructor() {
    const least = Number(inject(new HostAttributeToken('least')));
    searchTrigger(this.text, (typed) => this.search(typed), { least });
  }

  private search(typed: string): void {
    this.isOpen.set(!!typed);
    if (typed) return void this.results.reload({ keepRows: true });
    this.results.clear();
    this.cleared.emit();
  }

  /** Whoever chose the wrong one of several namesakes finds the others again. */
  reopen(): void {
    if (this.results.rows().length) this.isOpen.set(true);
  }

  choose(customer: CustomerData): void {
    this.isOpen.set(false);
    this.chosen.emit(customer);
  }

  plates({ customer_details, reg_number }: CustomerData): string {
    const plates = customer_details?.user_cars?.map((car) => car.reg_number).join(',') || reg_number;
    return plates ? `(${plates})` : '';
  }
}
