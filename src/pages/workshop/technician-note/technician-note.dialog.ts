import { Component, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';

/** Edits the note for technicians on a service. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonTextarea],
  template: `
    <app-header [headerTitle]="t('Notes to technician')" />
    <ion-content>
      <ion-card>
        <ion-textarea
          [(ngModel)]="comment"
          autoGrow
          rows="4"
          [attr.aria-label]="t('Notes to technician')"
          [placeholder]="t('Enter note')"
        />
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="page.close({ comment: comment().trim() })">{{ t('Submit') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class TechnicianNoteDialog {
  readonly page = pageRef<{ comment?: string }, { comment: string }>();
  readonly t = t;
  readonly comment = signal(this.page.params.comment ?? '');

  constructor() {
    askBeforeLosing(this.comment);
  }
}
