import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { type SheetAction, UtilService } from '#core/messages/util';
import type { CustomerData } from '#backend/customers';
import type { LoggedThing } from '#backend/order-log';
import type { UserCar } from '#backend/vehicles';
import { ContactService } from './contact.service';

/** What people talk about with a customer: a reminder, a review, or all there is. */
export interface CustomerMatter {
  about: LoggedThing & Pick<PageParams['ActivityLogPage'], 'type'>;
  customer: CustomerData | undefined;
  vehicle?: UserCar;
  /** The number by which people know the matter. */
  number?: string | number;
}

/** The pages that several screens of a customer lead to, with what these need to know. */
@Injectable({ providedIn: 'root' })
export class CustomerPagesService {
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly contact = inject(ContactService);
  private readonly util = inject(UtilService);

  openActivityLog(customer: CustomerData): Promise<void> {
    // the log's title has room for one vehicle
    const { user_cars = [] } = customer.customer_details ?? {};
    const vehicle = user_cars.length === 1 ? user_cars[0] : undefined;
    return this.openLogOf({ about: { type: 'CUSTOMER', type_id: customer.user_id }, customer, vehicle });
  }

  readonly openLogOf = userAction(({ about, customer, vehicle, number }: CustomerMatter) =>
    this.navigation.push('ActivityLogPage', {
      domain: 'GLOBAL',
      ...about,
      garage_id: this.storage.garage.garage_id,
      order_id: number,
      customer_name: customer?.display_name ?? '',
      phone_number: customer?.mobile_number,
      vehicle_name: vehicle?.display_name ?? undefined,
      vehicle_number: vehicle?.reg_number ?? undefined,
    }),
  );

  /** The menu behind the three dots of a card. */
  readonly showLogMenu = userAction((matter: CustomerMatter, further: readonly SheetAction[] = []) =>
    this.util.actions(matter.customer?.display_name ?? '', [
      { text: text('Activity log'), icon: 'history', run: () => this.openLogOf(matter) },
      { text: text('Add note'), icon: 'note', run: () => this.contact.addNote(matter.about) },
      ...further,
    ]),
  );
}
