import { afterNextRender, Component, ElementRef, inject, Injector, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { shortTime } from '#core/words/day-forms';
import { openLink } from '#core/screen/device';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import './icons';
import { uploadTime } from './upload-time';

@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon, IonSpinner],
  template: `
    <app-header [headerTitle]="title">
      <ion-button [attr.aria-label]="t('Download')" (click)="download()"><ion-icon slot="icon-only" name="download" /></ion-button>
    </app-header>
    <ion-content class="vm-plain">
      @if (state() === 'failed') {
        <div class="vm-state" role="alert">
          <ion-icon name="image-broken" />
          <b>{{ t('The picture could not be loaded') }}</b>
          <ion-button fill="outline" (click)="state.set('loading')">{{ t('Try again') }}</ion-button>
        </div>
      } @else {
        @if (state() === 'loading') {
          <div class="vm-state" role="status"><ion-spinner /></div>
        }
        <div class="vm-picture" #frame [class.vm-large]="isLarge()" [hidden]="state() === 'loading'">
          <button [attr.aria-label]="t(isLarge() ? 'Make smaller' : 'Enlarge')" (click)="zoom($event)">
            <img [src]="link" alt="" (load)="state.set('shown')" (error)="state.set('failed')" />
          </button>
        </div>
      }
    </ion-content>
  `,
})
export default class ShowImageDialog {
  readonly page = pageRef<{ image_link: string }>();
  readonly t = t;
  private readonly injector = inject(Injector);

  readonly link = this.page.params.image_link ?? '';
  private readonly time = uploadTime(this.link);
  readonly title = this.time === undefined ? '' : shortTime(this.time);
  readonly state = signal<'loading' | 'shown' | 'failed'>('loading');
  readonly isLarge = signal(false);
  private readonly frame = viewChild.required<ElementRef<HTMLElement>>('frame');

  /** Enlarges the picture and scrolls to the tapped position, or makes it smaller again. */
  zoom({ offsetX, offsetY, target }: MouseEvent): void {
    const { clientWidth, clientHeight } = target as HTMLElement;
    this.isLarge.update((large) => !large);
    const frame = this.frame().nativeElement;
    const scroll = () =>
      frame.scrollTo({
        left: (offsetX / clientWidth) * frame.scrollWidth - frame.clientWidth / 2,
        top: (offsetY / clientHeight) * frame.scrollHeight - frame.clientHeight / 2,
      });
    afterNextRender(scroll, { injector: this.injector });
  }

  download(): void {
    openLink(this.link);
  }
}
