import { Component, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import type { Bay } from '#backend/bays';
import { bayEditor } from '../dialogs';
import '../icons';

/** A bay and its order, large enough to be read from across the workshop. */
@Component({
  selector: 'app-bay-card',
  imports: [IonButton, IonCard, IonCardContent, IonIcon],
  template: `
    <ion-card class="vm-sided" [style.--c]="bay().status ? 'var(--vm-green)' : 'var(--vm-danger)'">
      <ion-card-content>
        <div class="vm-bar">
          <b class="vm-far"
            ><bdi>{{ bay().name }}</bdi></b
          >
          @if (bay().current_job_card_number; as number) {
            <span class="vm-pair vm-end">
              {{ t('Order') }} <b class="vm-far" dir="ltr">{{ number }}</b>
            </span>
          }
        </div>
        <div class="vm-bar">
          <span class="vm-status" [style.--c]="bay().status ? 'var(--vm-green)' : 'var(--vm-danger)'">
            <ion-icon [name]="bay().status ? 'done' : 'inactive'" />{{ t(bay().status ? 'Active' : 'Inactive') }}
          </span>
          <ion-button class="vm-end" fill="clear" size="small" (click)="showHistory()" [disabled]="showHistory.busy()">
            <ion-icon slot="start" name="history" />{{ t('History') }}
          </ion-button>
          <ion-button fill="outline" size="small" (click)="edit()" [disabled]="edit.busy()">
            <ion-icon slot="start" name="edit" />{{ t('Edit') }}
          </ion-button>
        </div>
      </ion-card-content>
    </ion-card>
  `,
})
export class BayCardComponent {
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  readonly bay = input.required<Bay>();
  readonly edited = output();
  readonly t = t;

  showHistory = userAction(() => {
    const { bay_id, name: bay_name } = this.bay();
    return this.navigation.push('BayHistoryPage', { bay_id, bay_name });
  });

  edit = userAction(async () => {
    await this.dialogs.open(bayEditor, { bay: this.bay() });
    this.edited.emit();
  });
}
