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
import { withoutBlank } from '#rules/vehicles/vehicle-rules';
import './icons';
import { LeftOffComponent } from '#shared/left-off.component';

export interface Search {
  by: 'reg_number' | 'customer_name';
  text: string;
}
export interface Found {
  id: number;
  title: string | null;
  /** A VIN, or a phone number. Behind the title it would change places with an Arabic one. */
  number?: string | null;
  note?: string;
  vehicle?: UserCar;
  customer?: CustomerData;
}
/** Whom an entry was about that was typed and not handed on. */
interface Left {
  plate?: string | null;
  name: string;
}

const MIN_SEARCH_LENGTH = 3;
const asTyped = (text: string) => text;

/**
 * Finds a stored vehicle by its plate, or a customer by name. What stands between its tags comes above the rows, so that it stays in
 * its place while they change, and what is marked with `above` above their card.
 */
@Component({
  selector: 'app-registration-search',
  imports: [
    LeftOffComponent,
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
  /** What stands in the empty field. */
  readonly hints = input.required<Record<Search['by'], string>>();
  readonly ask = input.required<(query: Search) => Promise<Found[]>>();
  readonly take = input.required<(found: Found) => Promise<void>>();
  /** Somebody was chosen: the rows have done their part. */
  readonly isDone = input(false);
  readonly locked = input(false);
  readonly left = input<Left>();
  readonly takeUp = input<() => Promise<void>>();
  readonly throwAway = input<() => void>();

  readonly spelling = computed(() => (this.query().by === 'reg_number' ? withoutBlank : asTyped));
  private readonly text = computed(() => this.query().text);

  readonly results = new PagedList(async (_page, query) => ({ rows: await this.ask()(query), last: true }), {
    question: this.query,
  });
  /** The text that the rows answer. */
  private asked = '';

  constructor() {
    searchTrigger(
      this.text,
      () => !this.isDone() && this.asked !== this.text() && this.find(),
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

  /** The field tells its text a moment late: after a hand scanner, Enter comes before. */
  findNow({ target }: Event): void {
    this.type((target as HTMLInputElement).value);
    void this.find();
  }

  private forget(): void {
    this.asked = '';
    this.results.clear();
  }

  /** Also when the page is shown again: somebody may have got a vehicle meanwhile. */
  async find(): Promise<void> {
    if (this.text().trim().length < MIN_SEARCH_LENGTH) return;
    this.asked = this.text();
    await this.results.reload({ keepRows: true });
  }

  /** The rows once they answer what stands in the field. */
  async settled(): Promise<Found[]> {
    if (this.asked !== this.text() || this.results.loading()) await this.find();
    return this.results.rows();
  }

  choose = userAction((found: Found) => this.take()(found));
  goOn = userAction(() => this.takeUp()?.());
}
