import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { type SheetAction, UtilService } from '#core/messages/util';
import type { CustomerData } from '#backend/customers';
import type { LogSubject } from '#backend/order-log';
import type { UserCar } from '#backend/vehicles';
import { ContactService } from './contact.service';

/** What a contact with a customer is about: a reminder, a review or the customer in general. */
export interface ContactDetails {
  subject: LogSubject & Pick<PageParams['ActivityLogPage'], 'type'>;
  customer: CustomerData | undefined;
  vehicle?: UserCar;
  /** The number by which users know the subject, for example an order number. */
  number?: string | number;
}

/** Opens pages that several screens of a customer link to, with the parameters that they need. */
@Injectable({ providedIn: 'root' })
export class CustomerPagesService {
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly contact = inject(ContactService);
  private readonly util = inject(UtilService);

  openActivityLog(customer: CustomerData): Promise<void> {
    // the title of the log has space for only one vehicle
    const { user_cars = [] } = customer.customer_details ?? {};
    const vehicle = user_cars.length === 1 ? user_cars[0] : undefined;
    return this.openLogOf({ subject: { type: 'CUSTOMER', type_id: customer.user_id }, customer, vehicle });
  }

  readonly openLogOf = userAction(({ subject, customer, vehicle, number }: ContactDetails) =>
    this.navigation.push('ActivityLogPage', {
      domain: 'GLOBAL',
      ...subject,
      garage_id: this.storage.garage.garage_id,
      order_id: number,
      customer_name: customer?.display_name ?? '',
      phone_number: customer?.mobile_number,
      vehicle_name: vehicle?.display_name ?? undefined,
      vehicle_number: vehicle?.reg_number ?? undefined,
    }),
  );

  /** Opens the menu behind the three dots of a card. */
  readonly showLogMenu = userAction((details: ContactDetails, further: readonly SheetAction[] = []) =>
    this.util.showActions(details.customer?.display_name ?? '', [
      { text: text('Activity log'), icon: 'history', run: () => this.openLogOf(details) },
      { text: text('Add note'), icon: 'note', run: () => this.contact.addNote(details.subject) },
      ...further,
    ]),
  );
}
