/*
 * Shows the category of a part or service as a button that opens the category picker. The picked
 * node's name goes into the two-way `name` model and so to the parent, while a locked field
 * answers a tap with a message instead.
 */
import { Component, inject, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import type { ItemType } from '#backend/value-types';
import { categoryPicker } from '#blocks/catalogue-import/dialogs';

/** Chooses the category of a part or service. The value is the category's name. */
@Component({
  selector: 'app-category-field',
  imports: [IonIcon],
  template: `
    <button class="vm-pick" data-field="component_category" (click)="choose()" [disabled]="choose.busy()">
      <span class="vm-fact">
        <small>{{ t(label()) }}</small>
        <bdi>{{ name() }}</bdi>
      </span>
      <ion-icon name="chevron-forward" />
    </button>
  `,
})
export class CategoryFieldComponent {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly t = t;

  readonly label = input.required<string>();
  /**
   * Passed on to the picker, which loads the categories of this type.
   */
  readonly type = input.required<ItemType>();
  /** Whether only the head office can change the category. */
  readonly locked = input(false);
  /**
   * Holds just the name, so the id and the place in the tree are lost once the picker closes.
   */
  readonly name = model<string>();

  /**
   * The lock is checked here and does not disable the button, so the user learns why nothing
   * opens. Leaving the picker without a choice keeps the old name.
   */
  choose = userAction(async () => {
    if (this.locked()) return this.util.presentToast('Only the head office can change this');
    const chosen = await this.dialogs.open(categoryPicker, { type: this.type(), allow_leaf_selection_only: true });
    if (chosen) this.name.set(chosen.selectedNode.name);
  });
}
