import { Component, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { CATALOGUE_WRITERS, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { CatalogueLookupService } from '#backend/catalogue';
import { branchOf, type CategoryTreeNode, toTreeNode } from '#rules/stock/category-tree';
import { CategoryTreeComponent } from '#blocks/stock/category-tree.component';
import './icons';

/** Shows the tree of categories for the garage's parts or services. */
@Component({
  imports: [CategoryTreeComponent, IonButton, IonCard, ListPageComponent],
  template: `
    <app-list-page
      [heading]="t('View category')"
      [subtitle]="t(type === 'PART' ? 'Parts' : 'Services')"
      [list]="categories"
      emptyIcon="steps"
      [emptyText]="t('Category not found')"
    >
      @if (canEdit) {
        <ion-button bar (click)="create()" [disabled]="create.busy()">{{ t('Create category') }}</ion-button>
      }
      @if (categories.rows().length) {
        <ion-card>
          <app-category-tree [nodes]="categories.rows()">
            <ng-template let-category>
              @if (canEdit) {
                <button class="vm-tap" [attr.aria-label]="t('Edit')" (click)="edit(category)">
                  <i class="vm-icon" style="--i: var(--i-edit)"></i>
                </button>
                @if (!category.children) {
                  <button class="vm-tap" [attr.aria-label]="t('Delete')" (click)="remove(category)">
                    <i class="vm-icon" style="--i: var(--i-trash)"></i>
                  </button>
                }
              }
            </ng-template>
          </app-category-tree>
        </ion-card>
      }
    </app-list-page>
  `,
})
export default class MultiLevelCategoryPage {
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly garageId = this.storage.garage.garage_id;
  readonly canEdit = mayOpen(this.storage.get('GARAGE_USER_INFO'), CATALOGUE_WRITERS);
  private readonly page = pageRef<PageParams['MultiLevelCategoryPage']>();
  private readonly tree = viewChild(CategoryTreeComponent);
  readonly t = t;

  readonly type = this.page.params.type ?? 'PART';
  readonly categories = singlePageList(async () => (await this.catalogue.getCategoryV1(this.garageId, this.type)).map(toTreeNode));

  /** Also runs when the user returns from the form. */
  ionViewWillEnter(): void {
    void this.categories.reload({ keepRows: true });
  }

  create = userAction(() => this.navigation.push('CreateCategoryPage', { type: this.type }));
  edit = userAction((existing_category: CategoryTreeNode) =>
    this.navigation.push('CreateCategoryPage', { mode: 'EDIT', existing_category, type: this.type }),
  );

  remove = userAction(async ({ id }: CategoryTreeNode) => {
    const isConfirmed = await this.util.confirm(
      'Are you sure?',
      'Are you sure you want to delete the category?',
      'Delete category',
      'Cancel',
      true,
    );
    if (!isConfirmed) return;
    await this.catalogue.deleteCategory(id);
    void this.util.presentToast('Category deleted successfully', 'done');
    const branch = branchOf(this.categories.rows(), id);
    if (branch) this.tree()?.toggle(branch.id);
    await this.categories.reload({ keepRows: true });
  });
}
