import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import { showImage } from '#shared/dialogs';
import './icons';
import type { PictureQueue } from './picture-queue';
import { UploadService } from './upload.service';

const MAX_PICTURES_AT_ONCE = 5;

/** A row of pictures, which the user can add, open and remove. Projected buttons are shown in the heading. */
@Component({
  selector: 'app-pictures-card',
  imports: [IonButton, IonCard, IonIcon],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ heading() }}</h2>
        <ng-content />
        <ion-button fill="clear" size="small" (click)="add()" [disabled]="add.busy()">
          <ion-icon slot="start" name="camera" />{{ t('Add') }}
        </ion-button>
      </div>
      @if (queue().pictures().length) {
        <div class="vm-strip">
          @for (picture of queue().pictures(); track picture.id) {
            <figure>
              <button [attr.aria-label]="t('Open image')" (click)="open(picture.source)"><img alt="" [src]="picture.source" /></button>
              <ion-button [attr.aria-label]="t('Delete image')" (click)="queue().remove(picture)">
                <ion-icon slot="icon-only" name="trash" />
              </ion-button>
              @if (picture.failed) {
                <figcaption>
                  <button (click)="queue().send(picture)">{{ t('Not uploaded') }}. {{ t('Try again') }}</button>
                </figcaption>
              } @else if (!picture.address) {
                <figcaption role="status">{{ t('Uploading...') }}</figcaption>
              }
            </figure>
          }
        </div>
      }
    </ion-card>
  `,
})
export class PicturesCardComponent {
  private readonly uploads = inject(UploadService);
  private readonly dialogs = inject(DialogService);
  readonly t = t;

  readonly heading = input.required<string>();
  readonly queue = input.required<PictureQueue>();

  add = userAction(async () => this.queue().add(await this.uploads.pickPictures(MAX_PICTURES_AT_ONCE)));
  open = userAction((image_link: string) => this.dialogs.open(showImage, { image_link }));
}
