import { Component, computed, inject, input, output } from '@angular/core';
import { localTime } from '#core/words/dates';
import { isDesktop, platformName } from '#core/screen/device';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ContactService } from '#blocks/customers/contact.service';
import { type ContactDetails, CustomerPagesService } from '#blocks/customers/customer-pages.service';
import '../icons';
import type { Feedback } from './feedback';

/** A review, or a request that the customer hasn't answered yet. */
@Component({
  selector: 'app-feedback-card',
  templateUrl: './feedback-card.component.html',
  styles: `
    .star {
      color: var(--vm-off);
    }
    .filled {
      color: var(--vm-amber);
    }
  `,
})
export class FeedbackCardComponent {
  readonly contact = inject(ContactService);
  readonly pages = inject(CustomerPagesService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly isDesktop = isDesktop();
  readonly hasWhatsApp = platformName() === 'Android';
  readonly stars = [1, 2, 3, 4, 5];
  readonly t = t;

  readonly feedback = input.required<Feedback>();
  readonly showOrder = output();
  readonly resend = output();

  readonly time = computed(() => localTime(this.feedback().created_at, this.zone));
  readonly phone = computed(() => this.feedback().customer.mobile_number);
  readonly contactDetails = computed((): ContactDetails => {
    const { order, customer } = this.feedback();
    const [vehicle] = customer.customer_details?.user_cars ?? [];
    return { subject: { type: 'ORDER', type_id: order.order_id }, customer, vehicle, number: order.external_order_id };
  });
}
