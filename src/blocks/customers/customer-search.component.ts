import { Component, HostAttributeToken, inject, input, output, signal, viewChild } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { trackChanges } from '#core/backend/http';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { PagedList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import { type CustomerData, PEOPLE } from '#backend/customers';
import { customerQuery } from '#rules/customers/phone-number';

/**
 * A search field with results that cover the page until the user chooses one. Projected content is shown below the results. The attribute
 * `minChars` is the minimum length of the search text.
 */
@Component({
  selector: 'app-customer-search',
  imports: [IonCard, IonIcon, IonItem, IonLabel, IonSpinner, SearchBarComponent],
  host: { class: 'vm-search', '(focusout)': 'leave($event)' },
  template: `
    <app-search-bar [hint]="hint()" [minChars]="minChars" [query]="query()" (queryChange)="search($event)" (focusin)="reopen($event)" />
    @if (isOpen()) {
      <ion-card>
        @for (customer of results.rows(); track customer.user_id) {
          <ion-item class="vm-hit" button [detail]="false" (click)="choose(customer)">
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
        <ng-content />
      </ion-card>
    }
  `,
})
export class CustomerSearchComponent {
  readonly hint = input.required<string>();
  readonly find = input.required<(text: string) => Promise<CustomerData[]>>();
  readonly chosen = output<CustomerData>();
  readonly cleared = output();
  private readonly phoneCode = inject(StorageService).get('SYSTEM_COUNTRY')?.phone_code;
  private readonly bar = viewChild.required(SearchBarComponent);
  private readonly hasChanged = trackChanges(PEOPLE);
  readonly t = t;

  readonly minChars = Number(inject(new HostAttributeToken('minChars')));
  readonly query = signal('');
  readonly isOpen = signal(false);
  readonly results = new PagedList(
    async (_page, query) => ({ rows: await this.find()(customerQuery(query, this.phoneCode)), last: true }),
    { query: this.query },
  );

  search(typed: string): void {
    this.query.set(typed);
    this.isOpen.set(!!typed);
    if (typed) return void this.results.reload({ keepRows: true });
    this.results.clear();
    this.cleared.emit();
  }

  /**
   * Shows the previous results again when the user returns to the field, for example after choosing the wrong one of several customers with
   * the same name.
   */
  reopen(focus: FocusEvent): void {
    if (!this.results.rows().length || isWithin(focus)) return;
    if (this.hasChanged()) void this.results.reload({ keepRows: true });
    this.isOpen.set(true);
  }

  /**
   * Closes the results when the user goes to another field of the page, because they would cover it. They stay open if a dialog takes the
   * focus.
   */
  leave(focus: FocusEvent): void {
    const page = (focus.currentTarget as HTMLElement).closest('.ion-page');
    if (page?.contains(focus.relatedTarget as Node | null) && !isWithin(focus)) this.isOpen.set(false);
  }

  choose(customer: CustomerData): void {
    this.bar().settle();
    this.isOpen.set(false);
    this.chosen.emit(customer);
  }

  plates({ customer_details, reg_number }: CustomerData): string {
    const plates = customer_details?.user_cars?.map((car) => car.reg_number).join(',') || reg_number;
    return plates ? `(${plates})` : '';
  }
}

/** Whether the focus moves between elements inside the listening element. */
const isWithin = ({ currentTarget, relatedTarget }: FocusEvent) => (currentTarget as HTMLElement).contains(relatedTarget as Node | null);
