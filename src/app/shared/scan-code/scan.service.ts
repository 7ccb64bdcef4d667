import { inject, Injectable } from '@angular/core';
import { isHandheld } from '../../core/device';
import { DialogService } from '../../core/dialogs';
import { text } from '../../core/translation';
import { UtilService } from '../../core/util';
import { scanCode } from '../dialogs';

/** Reads barcodes and QR codes with the camera of a phone or tablet. */
@Injectable({ providedIn: 'root' })
export class ScanService {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly isAvailable = isHandheld();

  /** The code's text. Undefined when there is none, which the user is told. */
  async scan(): Promise<string | undefined> {
    const result = await this.dialogs.open(scanCode, {});
    if (result?.text) return result.text;
    const reason = result?.failed ? text('Something went wrong please scan again') : text(result ? 'Invalid barcode' : 'Please scan code');
    return void (await this.util.presentToast(reason));
  }
}
