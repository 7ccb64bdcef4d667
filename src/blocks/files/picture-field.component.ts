import { Component, computed, inject, input, model, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { t } from '#core/words/translation';
import './icons';
import { UploadService } from './upload.service';

/** A picture that is uploaded as soon as the user has chosen it. The form must wait for `settled` before it is sent. */
@Component({
  selector: 'app-picture-field',
  imports: [IonButton, IonIcon],
  host: { class: 'vm-frame' },
  template: `
    <figure>
      @if (shown(); as source) {
        <img alt="" [src]="source" />
      } @else {
        <ion-icon name="camera" />
      }
    </figure>
    <span class="vm-bar vm-centre">
      <ion-button fill="outline" size="small" (click)="choose()" [disabled]="locked() || choose.busy()">
        {{ t(local() ? 'Uploading...' : address() ? 'Edit' : addText()) }}
      </ion-button>
      @if (address() && !local()) {
        <ion-button fill="clear" [attr.aria-label]="t('Delete image')" (click)="address.set('')" [disabled]="locked()">
          <ion-icon slot="icon-only" name="trash" />
        </ion-button>
      }
    </span>
  `,
})
export class PictureFieldComponent {
  private readonly uploads = inject(UploadService);
  readonly t = t;

  /** The address of the stored picture. Empty if there is none. */
  readonly address = model<string>();
  readonly addText = input.required<string>();
  readonly locked = input(false);

  /** The chosen picture, which is shown during the upload. */
  readonly local = signal<string | undefined>(undefined);
  readonly shown = computed(() => this.local() ?? this.address());
  private sending = Promise.resolve();

  choose = userAction(async () => {
    const picture = await this.uploads.pickPicture();
    if (picture) await (this.sending = this.send(picture));
  });

  /** Waits until the upload has finished. If it fails, the previous picture stays, and the user has seen a message. */
  settled(): Promise<unknown> {
    return Promise.allSettled([this.sending]);
  }

  private async send(picture: File): Promise<void> {
    const source = URL.createObjectURL(picture);
    this.local.set(source);
    try {
      const address = await this.uploads.upload(picture);
      if (address) this.address.set(address);
    } finally {
      this.local.set(undefined);
      URL.revokeObjectURL(source);
    }
  }
}
