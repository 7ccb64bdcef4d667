import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { ignoreSecondTap } from '#core/screen/second-tap';
import { t } from '#core/words/translation';
import { recommendationPicker } from '../dialogs';
import '../icons';
import { OrderForm } from './order-form';
import { numberedLines, numberLines } from './order-texts';

/** The customer's requests and the garage's recommendations. */
@Component({
  selector: 'app-notes-card',
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonInput, IonTextarea],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Customer requests/complaints') }}</h2>
        <ion-button fill="clear" size="small" (click)="addRequest()"><ion-icon slot="start" name="add" />{{ t('Add') }}</ion-button>
      </div>
      @for (request of form.requests(); track $index) {
        <div class="vm-line">
          <ion-input
            [attr.aria-label]="t('Customer requests/complaints')"
            [placeholder]="t('Customer requests/complaints')"
            autocapitalize="sentences"
            [ngModel]="request"
            (ngModelChange)="setRequest($index, $event)"
          />
          <button class="vm-tap" [attr.aria-label]="t('Remove')" (click)="removeRequest($index)"><ion-icon name="close" /></button>
        </div>
      }
    </ion-card>
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Garage recommendations') }}</h2>
        @if (form.properties().recommendation_master_set) {
          <ion-button fill="clear" size="small" (click)="recommend()" [disabled]="recommend.busy()">
            <ion-icon slot="start" name="add" />{{ t('Select') }}
          </ion-button>
        }
      </div>
      <ion-textarea
        [attr.aria-label]="t('Garage recommendations')"
        [placeholder]="t('What should be done next')"
        [rows]="1"
        [autoGrow]="true"
        [(ngModel)]="form.recommendation"
      />
    </ion-card>
  `,
})
export class NotesCardComponent {
  private readonly dialogs = inject(DialogService);
  readonly form = inject(OrderForm);
  readonly t = t;

  addRequest(): void {
    this.form.requests.update((requests) => [...requests, '']);
  }
  setRequest(at: number, text: string): void {
    this.form.requests.update((requests) => requests.with(at, text));
  }
  removeRequest(at: number): void {
    ignoreSecondTap();
    this.form.requests.update((requests) => requests.toSpliced(at, 1));
  }

  recommend = userAction(async () => {
    const selected = numberedLines(this.form.recommendation());
    const chosen = await this.dialogs.open(recommendationPicker, { selected });
    if (chosen) this.form.recommendation.set(numberLines(chosen));
  });
}
