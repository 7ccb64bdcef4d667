import { Component, inject, input, model } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import funnel from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { useIcons } from '#core/screen/icons';
import { daysFromTo } from '#core/words/dates';
import { t } from '#core/words/translation';
import type { ChosenDays, Days } from '#shared/period/period';
import { reportFilter } from './dialogs';

useIcons({ funnel });

/** The heading of a list of reports, which shows from which days they are. */
@Component({
  selector: 'app-listed-days',
  imports: [IonButton, IonIcon],
  template: `
    <div class="vm-bar">
      <h2 class="vm-group">
        {{ t('View reports') }}
        @if (listed().to) {
          <bdi class="vm-chip">{{ daysFromTo(listed().from, listed().to) }}</bdi>
        }
      </h2>
      <ion-button class="vm-end" fill="clear" [attr.aria-label]="t('Filter')" (click)="choose()" [disabled]="choose.busy()">
        <ion-icon slot="icon-only" name="funnel" />
      </ion-button>
    </div>
  `,
})
export class ListedDaysComponent {
  private readonly dialogs = inject(DialogService);
  readonly days = model.required<ChosenDays>();
  /** The days for which the list was loaded. They can't be calculated again later, because "Today" is another day after midnight. */
  readonly listed = input.required<Days>();
  readonly daysFromTo = daysFromTo;
  readonly t = t;

  choose = userAction(async () => {
    const days = await this.dialogs.open(reportFilter, this.days());
    if (days) this.days.set(days);
  });
}
