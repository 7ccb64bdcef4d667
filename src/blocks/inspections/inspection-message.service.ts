import { inject, Injectable } from '@angular/core';
import { chatLink } from '#core/screen/device';
import { OpenerService } from '#core/backend/opener';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import type { Inspection } from '#backend/inspections';

@Injectable({ providedIn: 'root' })
export class InspectionMessageService {
  private readonly backend = inject(CustomerService);
  private readonly opener = inject(OpenerService);

  /** Opens the chat with a message about the inspection, which the user sends. */
  async send({ garage_id, customer_id, inspection_id, vehicle_id }: Inspection, customer: CustomerData | undefined): Promise<void> {
    const phone = customer?.mobile_number;
    if (!phone) return;
    const requested = this.backend.getWhatsappMessage(garage_id, 'INSPECTION', { inspection_id, vehicle_id, customer_id });
    await this.opener.open(requested.then((message) => message && chatLink(phone, message)));
  }
}
