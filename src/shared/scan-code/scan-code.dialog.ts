/*
 * Shows the camera's picture and examines it repeatedly until a code is found, then closes the
 * page with its text. `start` gets a track from `show` and passes it to `read`, which loops while
 * that track is still the current one. The fields `track` and `isClosed` therefore decide when a
 * loop ends. If the camera can't be opened at the start, the template offers to choose a picture,
 * which goes through the same reader.
 */
import { afterNextRender, Component, DestroyRef, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { chooseFiles } from '#core/screen/choose-files';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { codeReader } from './code-reader';
import './icons';

/**
 * Counted from the end of one detection, so detections in a loop never overlap. If one takes 50
 * ms, the next starts after about 200 ms.
 */
const SCAN_INTERVAL_MS = 150;

/** Scans a barcode or QR code with the camera. If that can't be used, the user can choose a picture. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon],
  template: `
    <app-header [headerTitle]="t('Scan code')">
      @if (hasCamera()) {
        @if (hasTorch()) {
          <ion-button [attr.aria-label]="t('Light')" [attr.aria-pressed]="isLit()" (click)="toggleTorch()">
            <ion-icon slot="icon-only" name="torch" />
          </ion-button>
        }
        <ion-button [attr.aria-label]="t('Other camera')" (click)="flip()"><ion-icon slot="icon-only" name="camera-flip" /></ion-button>
      }
    </app-header>
    <ion-content class="vm-plain" [scrollY]="false">
      @if (hasCamera()) {
        <video #view autoplay muted playsinline></video>
      } @else {
        <div class="vm-state" role="alert">
          <ion-icon name="no-camera" />
          <b>{{ t('No camera can be used here') }}</b>
          {{
            t(
              isSecure
                ? 'Allow it in the settings of your browser, or choose a picture of the code.'
                : 'Browsers allow it only at an https address. Please choose a picture of the code.'
            )
          }}
          <ion-button fill="outline" (click)="readPicture()" [disabled]="readPicture.busy()">{{ t('Choose picture') }}</ion-button>
        </div>
      }
    </ion-content>
  `,
  styles: `
    video {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
  `,
})
export default class ScanCodeDialog {
  /**
   * `ScanService` tells three outcomes apart: `failed`, a result without any text, and no result
   * at all, which it treats as cancelled.
   */
  readonly page = pageRef<object, { text?: string; failed?: true }>();
  readonly t = t;

  private readonly view = viewChild<ElementRef<HTMLVideoElement>>('view');
  /**
   * Loading starts with the dialog, while the camera is still being opened. The camera loop and
   * the chosen picture await this same promise.
   */
  private readonly reader = codeReader();
  private readonly util = inject(UtilService);
  private track?: MediaStreamTrack;
  private isClosed = false;
  private facingMode: 'environment' | 'user' = 'environment';
  readonly hasCamera = signal(true);
  readonly isSecure = isSecureContext;
  readonly hasTorch = signal(false);
  readonly isLit = signal(false);

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.isClosed = true;
      this.track?.stop();
    });
    // `show` needs the video element, which exists only after the first render.
    afterNextRender(() => void this.start());
  }

  private async start(): Promise<void> {
    // No track means that the camera was refused or that the dialog closed in the meantime.
    // Neither case starts a loop.
    const track = await this.show().catch(() => void this.hasCamera.set(false));
    if (track) await this.orClose(this.read(track));
  }

  /** If the reader can't be loaded, the dialog closes. */
  private async orClose(reading: Promise<void>): Promise<void> {
    await reading.catch(() => this.page.close({ failed: true }));
  }

  private async show(): Promise<MediaStreamTrack | undefined> {
    // some phones can't use two cameras at the same time
    this.track?.stop();
    // Without a secure context `mediaDevices` is undefined. The resulting error rejects like a
    // refused permission, so `start` handles both in the same way.
    const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: this.facingMode } });
    const [track] = stream.getVideoTracks();
    // The user may close the dialog while the browser still asks for permission. The cleanup has
    // then already run without this track, so the camera would stay on if it weren't stopped here.
    if (this.isClosed) return void track!.stop();
    this.track = track;
    this.isLit.set(false);
    // Not every browser has `getCapabilities`. Without it the button for the light stays hidden.
    this.hasTorch.set('torch' in (track!.getCapabilities?.() ?? {}));
    this.view()!.nativeElement.srcObject = stream;
    return track;
  }

  private async read(track: MediaStreamTrack): Promise<void> {
    const reader = await this.reader;
    // After a flip, `track` holds the new camera's track, so the loop of the old one ends and only
    // the new loop goes on.
    while (!this.isClosed && track === this.track) {
      const video = this.view()!.nativeElement;
      // Before the first frame has arrived there is nothing to detect, so this round only waits.
      const [found] = video.readyState >= video.HAVE_CURRENT_DATA ? await reader.detect(video) : [];
      if (found) return this.page.close({ text: found.rawValue });
      await new Promise((next) => setTimeout(next, SCAN_INTERVAL_MS));
    }
  }

  readPicture = userAction(async () => {
    const [picture] = await chooseFiles({ accept: 'image/*' });
    // `orClose` also covers `detect`, so a picture that makes it reject closes the dialog as
    // failed. A picture without a code only shows a message, and the user can choose another.
    if (picture) await this.orClose(this.readFrom(picture));
  });

  private async readFrom(picture: File): Promise<void> {
    const [found] = await (await this.reader).detect(picture);
    if (found) this.page.close({ text: found.rawValue });
    else await this.util.presentToast('No code was found in this picture');
  }

  async toggleTorch(): Promise<void> {
    this.isLit.update((lit) => !lit);
    // TypeScript's constraint type doesn't include `torch`, hence the cast.
    await this.track?.applyConstraints({ advanced: [{ torch: this.isLit() } as MediaTrackConstraintSet] });
  }

  async flip(): Promise<void> {
    this.facingMode = this.facingMode === 'user' ? 'environment' : 'user';
    await this.start();
  }
}
