import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { showImage } from '#shared/dialogs';
import '../icons';
import { ClockTabComponent } from './clock-tab.component';
import { HistoryTabComponent } from './history-tab.component';
import { JobsTabComponent } from './jobs-tab.component';
import { TechnicianWork } from './technician-work';

/** The work page of one technician, who isn't always the signed-in user. */
@Component({
  imports: [
    ClockTabComponent,
    FormsModule,
    HeaderComponent,
    HistoryTabComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
    JobsTabComponent,
  ],
  template: `
    <app-header>
      <ion-buttons start slot="start">
        <ion-button [disabled]="!technician.profile_pic" [attr.aria-label]="t('Picture')" (click)="showPicture()">
          @if (technician.profile_pic; as picture) {
            <img class="vm-emblem" slot="icon-only" alt="" [src]="picture" />
          } @else {
            <ion-icon slot="icon-only" name="customer" />
          }
        </ion-button>
      </ion-buttons>
      <bdi heading>{{ technician.display_name }}</bdi>
      <ion-toolbar below>
        <ion-segment [(ngModel)]="infoType">
          <ion-segment-button value="basic">{{ t('Work') }}</ion-segment-button>
          <ion-segment-button value="jobs">{{ t('Jobs') }}</ion-segment-button>
          <ion-segment-button value="logs">{{ t('History') }}</ion-segment-button>
        </ion-segment>
      </ion-toolbar>
    </app-header>
    @switch (infoType()) {
      @case ('basic') {
        <app-clock-tab [work]="work" />
      }
      @case ('jobs') {
        <ion-content><app-jobs-tab [technicianId]="technician.user_id" [orderId]="work.running()?.order_id" /></ion-content>
      }
      @case ('logs') {
        <ion-content><app-history-tab [technicianId]="technician.user_id" /></ion-content>
      }
    }
  `,
})
export default class MechanicWorkDetailsPage {
  private readonly dialogs = inject(DialogService);
  private readonly page = pageRef<PageParams['MechanicWorkDetailsPage']>();
  readonly t = t;

  readonly technician = this.page.params.technician!;
  readonly work = new TechnicianWork(this.technician);
  readonly infoType = signal<'basic' | 'jobs' | 'logs'>('basic');

  showPicture = userAction(() => this.dialogs.open(showImage, { image_link: this.technician.profile_pic! }));
}
