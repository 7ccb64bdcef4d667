/*
 * Lets the user pick one category from a tree and closes with the picked node. The tree is loaded
 * once when the dialog is created, and the search bar and the Apply button only appear when it has
 * rows. Search text and choice live in two signals that the template binds to the tree component,
 * and `apply` reads the choice. The opener decides through the parameters which item type is
 * listed, whether only leaves count and which node is focused.
 */
import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { pageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { PagedList } from '../../../app/shared/paged-list';
import { CatalogueLookupService } from '../../../backend/catalogue';
import type { ItemType } from '../../../backend/words';
import { type CategoryTreeNode, toTreeNode } from '../../../domain/stock/category-tree';
import { CategoryTreeComponent } from '../../../domain/stock/category-tree.component';

interface Given {
  /**
   * Goes to the backend call as it is, also when it is undefined.
   */
  type?: ItemType;
  /** Branches only lead to what can be chosen. */
  allow_leaf_selection_only?: boolean;
  /** The category that stands out at first. */
  focusedNode?: number;
}

@Component({
  imports: [
    CategoryTreeComponent,
    FormsModule,
    HeaderComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonSearchbar,
    IonToolbar,
    ListEndComponent,
  ],
  template: `
    <app-header [headerTitle]="t('Select Category')">
      @if (tree.rows().length) {
        <ion-toolbar below>
          <ion-searchbar
            searchIcon="search"
            clearIcon="close"
            [attr.aria-label]="t('Search Category')"
            [placeholder]="t('Search Category') + '...'"
            [debounce]="0"
            [(ngModel)]="search"
          />
        </ion-toolbar>
      }
    </app-header>
    <ion-content class="vm-plain">
      <app-category-tree
        [nodes]="tree.rows()"
        [search]="search() ?? ''"
        [leavesOnly]="!!page.params.allow_leaf_selection_only"
        [focused]="page.params.focusedNode"
        [(chosen)]="chosen"
      />
      <app-list-end [list]="tree" [emptyText]="t('Category Not Found')" />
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
  /**
   * The `!` makes a stored garage a precondition: without GARAGE_INFO, creating the dialog throws
   * here.
   */
  private readonly garageId = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  readonly page = pageRef<Given, { selectedNode: CategoryTreeNode }>();
  readonly t = t;

  /**
   * The search bar may write null or undefined, which is why the type allows both and the template
   * passes `search() ?? ''` to the tree.
   */
  readonly search = signal<string | null | undefined>('');
  readonly chosen = signal<CategoryTreeNode | undefined>(undefined);
  /**
   * The categories arrive in a single call, so the one page of rows is also marked as the last and
   * the list has no more to ask for.
   */
  readonly tree = new PagedList<CategoryTreeNode>(async () => {
    const categories = await this.catalogue.getCategoryV1(this.garageId, this.page.params.type);
    return { rows: categories.map(toTreeNode), last: true };
  });

  constructor() {
    // The list does not wait for the view, so loading starts while the dialog is still opening.
    // The promise is dropped on purpose, as a constructor cannot await it.
    void this.tree.reload();
  }

  /**
   * Without a choice the dialog stays open and shows a message, so a result from here always holds
   * a node.
   */
  apply(): void {
    const selectedNode = this.chosen();
    if (selectedNode) this.page.close({ selectedNode });
    else void this.util.presentToast('Please select category to continue');
  }
}
