import { inject, Injectable } from '@angular/core';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { ScanService } from '#shared/scan-code/scan.service';
import { CustomerService } from '#backend/customer.service';
import type { QrCode } from '#backend/vehicles';

interface OwnedVehicle {
  user_id: number;
  user_car_id: number;
}
/** The texts of the question that a page asks before a code is permanently attached to a vehicle. */
interface Wording {
  header: string;
  question: string;
  confirm: string;
  /** The messages if no code can be read. */
  scanning?: Parameters<ScanService['scan']>[0];
}

/** The printed codes by which a vehicle is found at its next visit. */
@Injectable({ providedIn: 'root' })
export class QrCodesService {
  private readonly backend = inject(CustomerService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly scanner = inject(ScanService);

  /** The codes of this vehicle. The backend returns those of all the owner's vehicles, in several pages. */
  async codesOf({ user_id, user_car_id }: OwnedVehicle): Promise<QrCode[]> {
    const codes: QrCode[] = [];
    for (let number = 0, last = false; !last; number++) {
      const page = await this.backend.getQRCode(this.garageId, number, user_id);
      codes.push(...page.qr_codes);
      last = page.last || !page.qr_codes.length;
    }
    return codes.filter(({ vehicle_id }) => vehicle_id === user_car_id);
  }

  /** Shows the vehicle's codes, or attaches a code if it has none. Codes can't be detached, so a vehicle gets only one. */
  async open(vehicle: OwnedVehicle, wording: Wording): Promise<void> {
    const qr_codes = await this.codesOf(vehicle);
    if (qr_codes.length) await this.navigation.push('AttachQrPage', { qrPaginatedData: { qr_codes } });
    else if (this.scanner.isAvailable) await this.attach(vehicle, wording);
    else await this.util.presentToast('No QR code yet. Scan one with a phone or tablet.');
  }

  private async attach({ user_id: customer_id, user_car_id: vehicle_id }: OwnedVehicle, wording: Wording): Promise<void> {
    const code = await this.scanner.scan(wording.scanning);
    if (!code || !(await this.util.confirm(wording.header, wording.question, wording.confirm))) return;
    await this.backend.attachQRCode({ garage_id: this.garageId, customer_id, vehicle_id, code });
    await this.util.presentToast(text('Customer attached to barcode'), 'done');
  }

  private get garageId(): number {
    return this.storage.garage.garage_id;
  }
}
