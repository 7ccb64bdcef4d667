import { Component, inject, input, model, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { guard } from '../../app/core/busy';
import { DialogService } from '../../app/core/dialogs';
import { StorageService } from '../../app/core/session';
import { t } from '../../app/core/translation';
import { HeaderComponent } from '../../app/shared/header.component';
import { CatalogueLookupService } from '../../backend/catalogue';
import type { ItemType } from '../../backend/words';
import { categoryPicker } from '../catalogue-import/dialogs';
import './icons';

/** The bar over a picker from the catalogue: the category that narrows its list, and the way out with what was chosen. */
@Component({
  selector: 'app-picker-header',
  imports: [HeaderComponent, IonButton, IonIcon],
  styles: `
    .vm-chip {
      display: block;
      max-width: 96px;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
  template: `
    <app-header [headerTitle]="headerTitle()">
      @if (hasCategories()) {
        <ion-button [attr.aria-label]="t('Select Category')" (click)="selectCategory()">
          <ion-icon [slot]="category() ? 'start' : 'icon-only'" name="filter" />
          @if (category()) {
            <span class="vm-chip">{{ category() }}</span>
          }
        </ion-button>
      }
      <ion-button fill="outline" [attr.aria-label]="t('Choose')" (click)="choose.emit()">
        {{ count() }}
        <ion-icon slot="end" name="arrow-forward" />
      </ion-button>
      <ng-content ngProjectAs="[below]" />
    </app-header>
  `,
})
export class PickerHeaderComponent {
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly dialogs = inject(DialogService);
  readonly t = t;

  readonly headerTitle = input.required<string>();
  readonly type = input.required<ItemType>();
  readonly count = input.required<number>();
  /** The name of the category. */
  readonly category = model<string>();
  readonly choose = output();

  readonly hasCategories = signal(false);

  constructor() {
    const { garage_id } = inject(StorageService).get('GARAGE_INFO')!;
    this.catalogue.getGarageCompoCategories(garage_id).then(
      ({ length }) => this.hasCategories.set(length > 0),
      () => undefined,
    );
  }

  /** Closed without a choice, the dialog takes the former one back. */
  selectCategory = guard(async () => {
    const chosen = await this.dialogs.open(categoryPicker, { type: this.type(), allow_leaf_selection_only: true });
    this.category.set(chosen?.selectedNode.name);
  });
}
