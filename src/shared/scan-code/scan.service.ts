import { inject, Injectable } from '@angular/core';
import { isHandheld } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { scanCode } from '#shared/dialogs';

const REASONS: Record<'failed' | 'empty' | 'cancelled', string> = {
  failed: text('Something went wrong, please scan again'),
  empty: text('Invalid barcode'),
  cancelled: text('Please scan code'),
};

/** Scans barcodes and QR codes with the camera of a phone or tablet. */
@Injectable({ providedIn: 'root' })
export class ScanService {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly isAvailable = isHandheld();

  /** Returns the text of the code. If there is none, tells the user why and returns undefined. `reasons` replaces the default messages. */
  async scan(reasons: Partial<typeof REASONS> = {}): Promise<string | undefined> {
    const result = await this.dialogs.open(scanCode, {});
    if (result?.text) return result.text;
    const reason = result?.failed ? 'failed' : result ? 'empty' : 'cancelled';
    return void (await this.util.presentToast(reasons[reason] ?? REASONS[reason]));
  }
}
