import { Component, inject, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import type { PageKey } from '#core/pages/page-table';
import { t } from '#core/words/translation';

export interface Entry {
  icon: string;
  label: string;
  /** The key of a page, or a function that opens a dialog. */
  to: PageKey | (() => Promise<unknown>);
}

/** A list of links to settings, with a heading. Hidden if it is empty. */
@Component({
  selector: 'app-entry-list',
  imports: [IonCard, IonIcon, IonItem, IonLabel],
  template: `
    @if (entries().length) {
      <h2 class="vm-group">{{ heading() }}</h2>
      <ion-card>
        @for (entry of entries(); track entry.label) {
          <ion-item button [detail]="false" (click)="open(entry)">
            <ion-icon slot="start" [name]="entry.icon" />
            <ion-label>{{ t(entry.label) }}</ion-label>
            <ion-icon slot="end" name="chevron-forward" />
          </ion-item>
        }
      </ion-card>
    }
  `,
})
export class EntryListComponent {
  private readonly navigation = inject(NavigationService);
  readonly t = t;

  readonly heading = input.required<string>();
  readonly entries = input.required<readonly Entry[]>();

  open = userAction(({ to }: Entry) => (typeof to === 'function' ? to() : this.navigation.push(to)));
}
