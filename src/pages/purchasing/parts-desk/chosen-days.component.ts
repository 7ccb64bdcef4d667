import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { daysFromTo } from '#core/words/dates';
import { t } from '#core/words/translation';
import '../icons';
import { PartsDesk } from './parts-desk';

/** Shows the days to which the orders are limited, with a button that removes the limit. */
@Component({
  selector: 'app-chosen-days',
  imports: [IonIcon],
  template: `
    @if (desk.days(); as days) {
      @if (days.to) {
        <div class="vm-bar vm-centre">
          <span class="vm-chip">{{ daysFromTo(days.from, days.to) }}</span>
          <button class="vm-tap vm-due" [attr.aria-label]="t('Clear filter')" (click)="desk.refresh()"><ion-icon name="close" /></button>
        </div>
      }
    }
  `,
})
export class ChosenDaysComponent {
  readonly desk = inject(PartsDesk);
  readonly daysFromTo = daysFromTo;
  readonly t = t;
}
