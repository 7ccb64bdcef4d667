import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { trackChanges } from '#core/backend/http';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import type { GarageRating } from '#backend/engagement';
import { GarageService } from '#backend/garage.service';
import { NarrowingComponent } from '#blocks/orders/narrowing.component';
import { newOrderFilter } from '#blocks/orders/order-filter';
import { orderFilter } from '#pages/order-list/dialogs';
import '../icons';
import { FeedbackCardComponent } from './feedback-card.component';
import { type Feedback, fromRequest, fromReview } from './feedback';
import { PEOPLE } from '#backend/customers';

/** Lists the reviews of finished orders, and the requests that customers haven't answered yet. */
@Component({
  imports: [FeedbackCardComponent, FormsModule, IonButton, IonIcon, IonSegment, IonSegmentButton, ListPageComponent, NarrowingComponent],
  template: `
    <app-list-page
      [heading]="t('Feedback')"
      [list]="list()"
      emptyIcon="rating"
      [emptyText]="t(tab() === 'REVIEWS' ? 'No reviews found' : 'No feedback found')"
      [moreText]="t('Load more')"
    >
      <ion-button bar [attr.aria-label]="t('Filter')" (click)="chooseFilter()"><ion-icon slot="icon-only" name="filter" /></ion-button>
      <ion-segment [(ngModel)]="tab">
        <ion-segment-button value="REVIEWS">{{ t('Reviews') }} ({{ reviews.total() ?? 0 }})</ion-segment-button>
        <ion-segment-button value="SCHEDULED">{{ t('Scheduled') }} ({{ requests.rows().length }})</ion-segment-button>
      </ion-segment>
      <div class="vm-bar vm-centre">
        @if (garageRating().review_count) {
          <span class="vm-pair"
            ><ion-icon name="rating" /><b>{{ garageRating().average_rating }}</b> ({{ garageRating().review_count }})</span
          >
        }
      </div>
      <app-narrowing [by]="filter()" />
      <div class="vm-cards">
        @for (feedback of list().rows(); track feedback.key) {
          <app-feedback-card [feedback]="feedback" (showOrder)="showOrder(feedback)" (resend)="resend(feedback)" />
        }
      </div>
      <ng-container empty>{{ t('To ask a customer for feedback, switch on "Request service feedback?" in the order.') }}</ng-container>
    </app-list-page>
  `,
})
export default class GarageFeedbacksPage {
  private readonly backend = inject(GarageService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;

  readonly filter = signal(newOrderFilter({ ratings: [1, 2, 3, 4, 5] }));
  readonly garageRating = signal<GarageRating>({});

  readonly reviews = reloadingList(
    () => this.filter(),
    async (page, { range_values: { from, to }, ratings }) => {
      const response = await this.backend.getAllInternalReviewsV1(from, to, this.garageId, ratings, page);
      return { rows: response.customer_reviews.map(fromReview), last: response.last, total: response.total_elements };
    },
    'key',
  );
  readonly requests = reloadingList(
    () => this.filter().range_values,
    async (page, { from, to }) => {
      for (let next = page + 1; ; next++) {
        const { order_feedback_map_response_list: all, last } = await this.backend.orderFeedbackV3(this.garageId, from, to, next - 1);
        const rows = all.map(fromRequest).filter(({ status }) => status === 'PENDING');
        // if all customers on a page have answered, continues with the next page
        if (rows.length || last) return { rows, last, next };
      }
    },
    'key',
  );
  readonly tab = signal<'REVIEWS' | 'SCHEDULED'>('REVIEWS');
  readonly list = computed(() => (this.tab() === 'REVIEWS' ? this.reviews : this.requests));

  constructor() {
    void this.loadRating();
  }
  private readonly hasChanged = trackChanges(PEOPLE);
  ionViewWillEnter(): void {
    if (this.hasChanged()) for (const list of [this.reviews, this.requests]) void list.refresh();
  }
  private readonly loadRating = userAction(async () => this.garageRating.set(await this.backend.getGarageRating(this.garageId)));

  chooseFilter = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter(), choices: ['period', 'ratings'], pastOnly: true });
    if (filter) this.filter.set(filter);
  });

  resend = userAction(async ({ customer, order: { obfuscated_order_id }, status: feedback_status }: Feedback) => {
    if (!(await this.util.confirm('Are you sure?', 'Do you want to resend the feedback request?', 'Yes', 'No'))) return;
    const request = { customer_id: customer.user_id, garage_id: this.garageId, obfuscated_order_id, feedback_status };
    await this.backend.resendFeedbackLink(request);
    await this.util.presentToast('Feedback requested successfully.', 'done');
  });

  showOrder = userAction(async ({ order: { order_id } }: Feedback) => {
    const { orders } = await this.backend.getOrdersForGarageV3(this.garageId, { order_id });
    if (orders[0]) await this.navigation.push('OrderDetails', { order: orders[0] });
  });
}
