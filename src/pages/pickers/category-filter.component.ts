import { Component, inject, input, model, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { CatalogueLookupService } from '#backend/catalogue';
import type { ItemType } from '#backend/value-types';
import { categoryPicker } from '#blocks/catalogue-import/dialogs';
import './icons';

/** Filters the list of a picker by category. Shown in the picker's header. */
@Component({
  selector: 'app-category-filter',
  imports: [IonButton, IonIcon],
  styles: `
    :host {
      display: contents;
    }
    .vm-chip {
      display: block;
      max-width: 96px;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
  template: `
    @if (hasCategories()) {
      <ion-button data-stores [attr.aria-label]="t('Select category')" (click)="select()">
        <ion-icon [slot]="category() ? 'start' : 'icon-only'" name="filter" />
        @if (category()) {
          <span class="vm-chip">{{ category() }}</span>
        }
      </ion-button>
    }
  `,
})
export class CategoryFilterComponent {
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly dialogs = inject(DialogService);
  readonly t = t;

  readonly type = input.required<ItemType>();
  /** The name of the category. */
  readonly category = model<string>();
  readonly hasCategories = signal(false);

  constructor() {
    const { garage_id } = inject(StorageService).garage;
    this.catalogue.getGarageCompoCategories(garage_id).then(
      ({ length }) => this.hasCategories.set(length > 0),
      () => undefined,
    );
  }

  /** If the user closes the dialog without a choice, the list is no longer filtered. */
  select = userAction(async () => {
    const chosen = await this.dialogs.open(categoryPicker, { type: this.type(), allow_leaf_selection_only: true });
    this.category.set(chosen?.selectedNode.name);
  });
}
