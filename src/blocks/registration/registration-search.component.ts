import { Component, computed, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { userAction } from '#core/backend/busy';
import { isHandheld } from '#core/screen/device';
import { t } from '#core/words/translation';
import { PagedList } from '#shared/paged-list';
import { RewriteDirective } from '#shared/rewrite.directive';
import { SearchFieldDirective } from '#shared/search-field.directive';
import { searchTrigger } from '#shared/search-trigger';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { withoutSpaces } from '#rules/vehicles/vehicle-rules';
import './icons';
import { UnfinishedInputComponent } from '#shared/unfinished-input.component';

export interface Search {
  by: 'reg_number' | 'customer_name';
  text: string;
}
export interface Found {
  id: number;
  title: string | null;
  /** A VIN or phone number. It isn't part of the title, because the browser would show them in the wrong order if the title is Arabic. */
  number?: string | null;
  note?: string;
  vehicle?: UserCar;
  customer?: CustomerData;
}
/** The plate and customer of an unfinished entry. */
interface Left {
  plate?: string | null;
  name: string;
}

const MIN_SEARCH_LENGTH = 3;
const asTyped = (text: string) => text;

/**
 * Finds a stored vehicle by its plate, or a customer by name. Projected content is shown above the results, so that it doesn't move when
 * they change. Content with the attribute `above` is shown above their card.
 */
@Component({
  selector: 'app-registration-search',
  imports: [
    UnfinishedInputComponent,
    FormsModule,
    RewriteDirective,
    SearchFieldDirective,
    IonCard,
    IonIcon,
    IonItem,
    IonLabel,
    IonSearchbar,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
  ],
  templateUrl: './registration-search.component.html',
})
export class RegistrationSearchComponent {
  readonly t = t;
  readonly query = model<Search>({ by: 'reg_number', text: '' });
  /** The placeholder texts of the search field. */
  readonly hints = input.required<Record<Search['by'], string>>();
  readonly search = input.required<(query: Search) => Promise<Found[]>>();
  readonly take = input.required<(found: Found) => Promise<void>>();
  /** The user has chosen a result, so that no search is needed any more. */
  readonly isDone = input(false);
  readonly locked = input(false);
  readonly left = input<Left>();
  readonly resume = input<() => Promise<void>>();
  readonly discard = input<() => void>();

  readonly spelling = computed(() => (this.query().by === 'reg_number' ? withoutSpaces : asTyped));
  private readonly text = computed(() => this.query().text);

  readonly results = new PagedList(async (_page, query) => ({ rows: await this.search()(query), last: true }), {
    query: this.query,
  });
  /** The text that the current results belong to. */
  private searchedText = '';

  constructor() {
    searchTrigger(
      this.text,
      () => !this.isDone() && this.searchedText !== this.text() && this.find(),
      () => ({ pause: isHandheld() ? 250 : undefined }),
    );
  }

  searchBy(by: unknown): void {
    if (by === this.query().by) return;
    this.query.set({ by: by as Search['by'], text: '' });
    this.forget();
  }

  type(text: string | null | undefined): void {
    this.query.update(({ by }) => ({ by, text: text ?? '' }));
    if (this.text().length < MIN_SEARCH_LENGTH - 1) this.forget();
  }

  /** Reads the text from the field, which reports it with a delay. A barcode scanner sends Enter before that. */
  findNow({ target }: Event): void {
    this.type((target as HTMLInputElement).value);
    void this.find();
  }

  private forget(): void {
    this.searchedText = '';
    this.results.clear();
  }

  /** Also called when the page is shown again, because a customer may have got a vehicle meanwhile. */
  async find(): Promise<void> {
    if (this.text().trim().length < MIN_SEARCH_LENGTH) return;
    this.searchedText = this.text();
    await this.results.reload({ keepRows: true });
  }

  /** Waits until the results belong to the text in the field, and returns them. */
  async settled(): Promise<Found[]> {
    if (this.searchedText !== this.text() || this.results.loading()) await this.find();
    return this.results.rows();
  }

  choose = userAction((found: Found) => this.take()(found));
  resumeEntry = userAction(() => this.resume()?.());
}
