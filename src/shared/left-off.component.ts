import { booleanAttribute, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { t } from '#core/words/translation';

/** Offers what was left unstored at a former visit, to go on with at a tap. What it is about stands between the tags. */
@Component({
  selector: 'app-left-off',
  imports: [IonIcon, IonItem, IonLabel],
  styles: ':host { display: contents }',
  template: `
    <ion-item button [detail]="false" [disabled]="disabled()">
      <ion-icon slot="start" name="edit" />
      <ion-label>
        {{ t('Continue where you left off') }}
        <ng-content />
      </ion-label>
      <ion-icon slot="end" name="chevron-forward" />
    </ion-item>
  `,
})
export class LeftOffComponent {
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly t = t;
}
