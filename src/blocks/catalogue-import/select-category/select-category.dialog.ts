import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import { CatalogueLookupService } from '#backend/catalogue';
import type { ItemType } from '#backend/value-types';
import { type CategoryTreeNode, toTreeNode } from '#rules/stock/category-tree';
import { CategoryTreeComponent } from '#blocks/stock/category-tree.component';

interface Params {
  type?: ItemType;
  /** Only categories without subcategories can be chosen. */
  allow_leaf_selection_only?: boolean;
  /** The id of the category that is highlighted until the user chooses one. */
  focusedNode?: number;
}

@Component({
  imports: [CategoryTreeComponent, HeaderComponent, IonButton, IonContent, IonFooter, IonToolbar, ListEndComponent, SearchBarComponent],
  template: `
    <app-header [headerTitle]="t('Select category')">
      @if (tree.rows().length) {
        <ion-toolbar below>
          <app-search-bar [hint]="t('Search category')" [pause]="0" [minChars]="1" [(query)]="query" />
        </ion-toolbar>
      }
    </app-header>
    <ion-content class="vm-plain">
      <app-category-tree
        [nodes]="tree.rows()"
        [search]="query()"
        [leavesOnly]="!!page.params.allow_leaf_selection_only"
        [focused]="page.params.focusedNode"
        [(chosen)]="chosen"
      />
      <app-list-end [list]="tree" [emptyText]="t('Category not found')" />
    </ion-content>
    @if (tree.rows().length) {
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="apply()">{{ t('Apply') }}</ion-button>
        </div>
      </ion-footer>
    }
  `,
})
export default class SelectCategoryDialog {
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<Params, { selectedNode: CategoryTreeNode }>();
  readonly t = t;

  readonly query = signal('');
  readonly chosen = signal<CategoryTreeNode | undefined>(undefined);
  readonly tree = singlePageList(async () => {
    const categories = await this.catalogue.getCategoryV1(this.garageId, this.page.params.type);
    return categories.map(toTreeNode);
  });

  constructor() {
    void this.tree.reload();
  }

  apply(): void {
    const selectedNode = this.chosen();
    if (selectedNode) this.page.close({ selectedNode });
    else void this.util.presentToast('Please select category to continue');
  }
}
