import { booleanAttribute, Component, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { userAction } from '#core/backend/busy';
import { UtilService } from '#core/messages/util';
import { t } from '#core/words/translation';

/** Offers unsaved input of an earlier visit. The user can continue with it or discard it. The content describes the input. */
@Component({
  selector: 'app-unfinished-input',
  imports: [IonButton, IonIcon, IonItem, IonLabel],
  styles: `
    ion-item {
      flex: 1;
      min-width: 0;
    }
  `,
  host: { class: 'vm-line' },
  template: `
    <ion-item button [detail]="false" [disabled]="disabled()">
      <ion-icon slot="start" name="edit" />
      <ion-label>
        {{ t('Continue where you left off') }}
        <ng-content />
      </ion-label>
      <ion-icon slot="end" name="chevron-forward" />
    </ion-item>
    <ion-button
      fill="clear"
      color="medium"
      [attr.aria-label]="t('Discard')"
      (click)="$event.stopPropagation(); throwAway()"
      [disabled]="throwAway.busy()"
    >
      <ion-icon slot="icon-only" name="close" />
    </ion-button>
  `,
})
export class UnfinishedInputComponent {
  private readonly util = inject(UtilService);
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly discard = output();
  readonly t = t;

  throwAway = userAction(async () => {
    if (await this.util.confirm('Discard', 'Unsaved changes will be lost.', 'Discard', 'Cancel', true)) this.discard.emit();
  });
}
