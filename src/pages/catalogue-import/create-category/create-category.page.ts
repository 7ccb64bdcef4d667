import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { continueIfStored } from '#core/backend/changed-meanwhile';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { CatalogueLookupService } from '#backend/catalogue';
import { type CategoryTreeNode, hasSameName, toTreeNode } from '#rules/stock/category-tree';
import { categoryPicker } from '#blocks/catalogue-import/dialogs';

export interface CategoryForm {
  name: string;
  /** Whether the category is at the top level of the tree. */
  isRoot: boolean;
  parent?: CategoryTreeNode;
}

/** Creates a category or renames one. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, IonInput, IonItem, IonToggle],
  template: `
    <app-header [headerTitle]="t(title)" />
    <ion-content>
      <ion-card>
        <ion-input
          labelPlacement="stacked"
          maxlength="255"
          [label]="t('Category name') + ' *'"
          [ngModel]="form().name"
          (ngModelChange)="edited.set({ name: $event })"
        />
        @if (!category) {
          <ion-item>
            <ion-toggle [ngModel]="form().isRoot" (ngModelChange)="edited.set({ isRoot: $event, parent: undefined })">
              {{ t('Top-level category') }}
            </ion-toggle>
          </ion-item>
          @if (!form().isRoot) {
            <button class="vm-pick" (click)="chooseParent()" [disabled]="chooseParent.busy()">
              <span class="vm-fact"
                ><small>{{ t('Select parent category') }} *</small><bdi>{{ form().parent?.name }}</bdi></span
              >
              <ion-icon name="chevron-forward" />
            </button>
          }
        }
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t(title) }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class CreateCategoryPage {
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garage_id = inject(StorageService).garage.garage_id;
  private readonly page = pageRef<PageParams['CreateCategoryPage']>();
  private readonly type = this.page.params.type ?? 'PART';
  readonly t = t;

  readonly category = this.page.params.mode === 'EDIT' ? this.page.params.existing_category : undefined;
  readonly title = this.category ? 'Update category' : 'Create category';
  readonly edited = new EditedRecord(this.page, {
    initial: this.category,
    read: () => Promise.resolve(this.category),
    toForm: (category): CategoryForm => ({ name: category?.name ?? '', isRoot: true }),
    names: { withValue: { name: text('Category name') } },
  });
  readonly form = this.edited.form;

  constructor() {
    askWhileUnsaved(() => this.edited.typed());
  }

  chooseParent = userAction(async () => {
    const chosen = await this.dialogs.open(categoryPicker, { type: this.type, focusedNode: this.form().parent?.id });
    if (chosen) this.edited.set({ parent: chosen.selectedNode });
  });

  /**
   * Asks for confirmation if another category has the same name. Items refer to their category by name, so the items of both would get the
   * new name.
   */
  private async confirmSharedName({ id }: CategoryTreeNode): Promise<boolean> {
    const tree = (await this.catalogue.getCategoryV1(this.garage_id, this.type)).map(toTreeNode);
    const question = text('Another category has the same name. Everything in both categories moves to the new name.');
    return !hasSameName(tree, id) || this.util.confirm('Are you sure?', question, 'Update category');
  }

  save = userAction(async () => {
    const { isRoot, parent } = this.form();
    const name = this.form().name.trim();
    if (!name) return this.util.presentToast('Please enter category name to continue');
    if (!isRoot && !parent) return this.util.presentToast('Please select category parent to continue');
    if (this.category) {
      if (!(await this.confirmSharedName(this.category))) return;
      await this.catalogue.updateCategory(name, this.category.id);
    } else {
      const creation = this.catalogue.createComponentCategory({
        component_category_name: name,
        parent_id: parent?.id ?? null,
        type: this.type,
        garage_id: this.garage_id,
        active: true,
        is_generic: false,
      });
      await continueIfStored(creation, () => this.finish());
    }
    this.finish();
    await this.util.presentToast(this.category ? 'Category updated successfully' : 'Category created successfully', 'done');
  });

  private finish(): void {
    this.edited.markSaved(this.category && { ...this.category, name: this.form().name.trim() });
    this.page.close();
  }
}
