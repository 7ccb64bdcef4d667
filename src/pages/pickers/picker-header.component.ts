import { Component, input, model, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { ItemType } from '#backend/value-types';
import { CategoryFilterComponent } from './category-filter.component';

/** The header of a picker, with a filter by category and a button that returns the selection. */
@Component({
  selector: 'app-picker-header',
  imports: [CategoryFilterComponent, HeaderComponent, IonButton, IonIcon],
  template: `
    <app-header [headerTitle]="headerTitle()">
      <app-category-filter [type]="type()" [(category)]="category" />
      <ion-button [fill]="count() ? 'solid' : 'outline'" data-stores [attr.aria-label]="t('Choose')" (click)="choose.emit()">
        {{ count() }}
        <ion-icon slot="end" name="arrow-forward" />
      </ion-button>
      <ng-content ngProjectAs="[below]" />
    </app-header>
  `,
})
export class PickerHeaderComponent {
  readonly t = t;

  readonly headerTitle = input.required<string>();
  readonly type = input.required<ItemType>();
  readonly count = input.required<number>();
  /** The name of the category. */
  readonly category = model<string>();
  readonly choose = output();
}
