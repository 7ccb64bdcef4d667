import { Component, type ElementRef, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import share from '@phosphor-icons/core/regular/share-network.svg' with { loader: 'text' };
import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import { userAction } from '#core/backend/busy';
import { mediumDay } from '#core/words/day-forms';
import { isDesktop, saveFile } from '#core/screen/device';
import { useIcons } from '#core/screen/icons';
import { fetchCode } from '#core/pages/missing-file';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { addressLines, garageAddress } from '#rules/addresses/address';
import { HeaderComponent } from '#shared/header.component';
import type { ReminderResponse } from '#backend/engagement';
import { stickerFileName } from './sticker';

useIcons({ download, share });

/** A sticker for the windscreen, with the date of the next service. */
@Component({
  imports: [HeaderComponent, IonButton, IonIcon],
  styleUrl: './sticker-viewer.dialog.css',
  templateUrl: './sticker-viewer.dialog.html',
})
export default class StickerViewerDialog {
  private readonly util = inject(UtilService);
  /** The sticker shows the first reminder. */
  readonly page = pageRef<{ reminder: readonly ReminderResponse[] }>();
  readonly garage = inject(StorageService).garage;
  readonly address = addressLines(garageAddress.of(this.garage), this.garage.country_code);
  readonly mediumDay = mediumDay;
  readonly t = t;

  readonly due = this.page.params.reminder?.[0];
  readonly plate = this.due?.user_vehicle?.reg_number;
  private readonly sticker = viewChild.required<ElementRef<HTMLElement>>('sticker');
  private picture?: Promise<Blob>;

  /** Draws the picture in advance, since browsers only allow sharing immediately after a click. */
  ionViewDidEnter(): void {
    this.draw().catch(() => undefined);
  }

  private draw(): Promise<Blob> {
    this.picture ??= this.render().catch((error) => {
      this.picture = undefined;
      throw error;
    });
    return this.picture;
  }
  private async render(): Promise<Blob> {
    const { toBlob } = await fetchCode(() => import('html-to-image'));
    return (await toBlob(this.sticker().nativeElement, { pixelRatio: 3, quality: 0.95 }))!;
  }

  save = userAction(async () => {
    const picture = await this.drawOrNotify();
    if (!picture) return;
    saveFile(picture, isDesktop() ? `${Date.now()}.jpeg` : `${stickerFileName(this.plate)}.png`);
    await this.util.presentToast('Sticker saved', 'done');
  });

  share = userAction(async () => {
    const picture = await this.drawOrNotify();
    if (!picture) return;
    const files = [new File([picture], `${stickerFileName(this.plate)}.png`, { type: 'image/png' })];
    try {
      await navigator.share({ files });
    } catch (error) {
      const isCancelled = error instanceof DOMException && error.name === 'AbortError';
      if (!isCancelled) await this.util.presentToast("Can't share. Please download and then share");
    }
  });

  private async drawOrNotify(): Promise<Blob | undefined> {
    return this.draw().catch(() => void this.util.presentToast('The sticker could not be created. Please try again'));
  }
}
