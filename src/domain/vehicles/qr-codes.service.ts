import { inject, Injectable } from '@angular/core';
import { CustomerService } from '../../backend/customer.service';
import type { QrCode } from '../../backend/vehicles';

@Injectable({ providedIn: 'root' })
export class QrCodesService {
  private readonly backend = inject(CustomerService);

  /** Those that the vehicle itself bears: the backend lists the codes of all its owner's vehicles, page by page. */
  async codesOf(garageId: number, { user_id, user_car_id }: { user_id: number; user_car_id: number }): Promise<QrCode[]> {
    const codes: QrCode[] = [];
    for (let number = 0, last = false; !last; number++) {
      const page = await this.backend.getQRCode(garageId, number, user_id);
      codes.push(...page.qr_codes);
      last = page.last || !page.qr_codes.length;
    }
    return codes.filter(({ vehicle_id }) => vehicle_id === user_car_id);
  }
}
