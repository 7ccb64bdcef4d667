import { Component, DestroyRef, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { pageRef } from '../../core/navigation';
import { t } from '../../core/translation';
import { HeaderComponent } from '../header.component';
import './icons';

/** Not among the browser types yet. */
declare class BarcodeDetector {
  detect(source: HTMLVideoElement): Promise<{ rawValue: string }[]>;
}

const PAUSE = 150;

/** Looks through the camera until it reads a barcode or QR code. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon],
  template: `
    <app-header [headerTitle]="t('Scan code')">
      @if (hasTorch()) {
        <ion-button [attr.aria-label]="t('Light')" [attr.aria-pressed]="isLit()" (click)="light()">
          <ion-icon slot="icon-only" name="torch" />
        </ion-button>
      }
      <ion-button [attr.aria-label]="t('Other camera')" (click)="flip()"><ion-icon slot="icon-only" name="camera-flip" /></ion-button>
    </app-header>
    <ion-content class="vm-plain" [scrollY]="false"><video #view autoplay muted playsinline></video></ion-content>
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
  readonly page = pageRef<object, { text?: string; failed?: true }>();
  readonly t = t;

  private readonly view = viewChild.required<ElementRef<HTMLVideoElement>>('view');
  private readonly detector = new BarcodeDetector();
  private track?: MediaStreamTrack;
  private isClosed = false;
  private facingMode: 'environment' | 'user' = 'environment';
  readonly hasTorch = signal(false);
  readonly isLit = signal(false);

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.isClosed = true;
      this.track?.stop();
    });
    void this.start();
  }

  private async start(): Promise<void> {
    try {
      const track = await this.show();
      if (track) await this.read(track);
    } catch {
      this.page.close({ failed: true });
    }
  }

  private async show(): Promise<MediaStreamTrack | undefined> {
    const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: this.facingMode } });
    const [track] = stream.getVideoTracks();
    if (this.isClosed) return void track!.stop();
    this.track?.stop();
    this.track = track;
    this.isLit.set(false);
    this.hasTorch.set('torch' in (track!.getCapabilities?.() ?? {}));
    this.view().nativeElement.srcObject = stream;
    return track;
  }

  private async read(track: MediaStreamTrack): Promise<void> {
    while (!this.isClosed && track === this.track) {
      const video = this.view().nativeElement;
      const [found] = video.readyState >= video.HAVE_CURRENT_DATA ? await this.detector.detect(video) : [];
      if (found) return this.page.close({ text: found.rawValue });
      await new Promise((next) => setTimeout(next, PAUSE));
    }
  }

  async light(): Promise<void> {
    this.isLit.update((lit) => !lit);
    await this.track?.applyConstraints({ advanced: [{ torch: this.isLit() } as MediaTrackConstraintSet] });
  }

  async flip(): Promise<void> {
    this.facingMode = this.facingMode === 'user' ? 'environment' : 'user';
    await this.start();
  }
}
