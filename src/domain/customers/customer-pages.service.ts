import { inject, Injectable } from '@angular/core';
import { NavigationService } from '../../app/core/navigation';
import { StorageService } from '../../app/core/session';
import type { CustomerData } from '../../backend/customers';

/** The pages that several screens of a customer lead to, with what these need to know. */
@Injectable({ providedIn: 'root' })
export class CustomerPagesService {
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);

  openActivityLog({ user_id, display_name, mobile_number, customer_details }: CustomerData): Promise<void> {
    // the log's title has room for one vehicle
    const { user_cars = [] } = customer_details ?? {};
    const vehicle = user_cars.length === 1 ? user_cars[0] : undefined;
    return this.navigation.push('ActivityLogPage', {
      ...{ domain: 'GLOBAL', type: 'CUSTOMER', type_id: user_id, garage_id: this.storage.get('GARAGE_INFO')!.garage_id },
      customer_name: display_name,
      phone_number: mobile_number,
      vehicle_name: vehicle?.display_name ?? undefined,
      vehicle_number: vehicle?.reg_number ?? undefined,
    });
  }
}
