import { afterNextRender, Component, DestroyRef, ElementRef, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import SignaturePad from 'signature_pad';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { UploadService } from '#blocks/files/upload.service';

const PEN_OPTIONS = { penColor: 'rgb(6, 5, 59)', backgroundColor: 'rgb(255,255,255)', minWidth: 1, maxWidth: 1, velocityFilterWeight: 0.2 };

/** Lets the customer sign on the screen. */
@Component({
  imports: [HeaderComponent, IonButton, IonIcon],
  template: `
    <app-header [headerTitle]="t('Customer signature')" [isBackButton]="isLastStep">
      <ion-button [attr.aria-label]="t('Clear')" (click)="pad.clear()"><ion-icon slot="icon-only" name="refresh" /></ion-button>
    </app-header>
    <canvas class="vm-sign" #canvas role="img" [attr.aria-label]="t('Customer signature')"></canvas>
    <div class="vm-foot vm-halves">
      @if (isLastStep) {
        <ion-button fill="outline" (click)="page.close({})">{{ t('Without signature') }}</ion-button>
      } @else {
        <ion-button fill="outline" (click)="page.close()">{{ t('Cancel') }}</ion-button>
      }
      <ion-button (click)="save()" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
    </div>
  `,
})
export default class CustomerSignatureDialog {
  private readonly uploads = inject(UploadService);
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  /** With `isLastStep`, the order is saved after this dialog, even without a signature, unless the user goes back. */
  readonly page = pageRef<{ isLastStep: boolean }, { link?: string }>();
  readonly isLastStep = !!this.page.params.isLastStep;
  readonly t = t;
  pad!: SignaturePad;

  constructor() {
    inject(AnalyticsService).trackView('CustomerSignaturePage');
    const observer = new ResizeObserver(() => this.resize());
    afterNextRender(() => {
      const canvas = this.canvas().nativeElement;
      this.pad = new SignaturePad(canvas, PEN_OPTIONS);
      observer.observe(canvas);
    });
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
      this.pad.off();
    });
  }

  /** Adapts the resolution of the canvas to its size on the screen. This clears the canvas, so the signature is drawn again. */
  private resize(): void {
    const canvas = this.canvas().nativeElement;
    canvas.width = canvas.clientWidth * devicePixelRatio;
    canvas.height = canvas.clientHeight * devicePixelRatio;
    canvas.getContext('2d')!.scale(devicePixelRatio, devicePixelRatio);
    this.pad.redraw();
  }

  save = userAction(async () => {
    if (this.pad.isEmpty()) return this.page.close(this.isLastStep ? {} : undefined);
    const picture = await new Promise<Blob | null>((resolve) => this.canvas().nativeElement.toBlob(resolve, 'image/jpeg'));
    const link = await this.uploads.upload(picture!);
    if (link) this.page.close({ link });
  });
}
