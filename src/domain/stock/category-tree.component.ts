/*
 * Draws the category tree as a flat list of rows, which treeRows works out from the nodes, the set
 * of opened ids and the search text, indented by 24 pixels a level. The arrow button only changes
 * the set of opened ids, while a click on a name writes the whole node to the two-way `chosen`.
 */
import { Component, computed, input, linkedSignal, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '../../app/core/translation';
import { branchesTo, type CategoryTreeNode, treeRows } from './category-tree';

/** Categories to open and to choose from. A search opens the way to every match. */
@Component({
  selector: 'app-category-tree',
  imports: [IonIcon],
  template: `
    <div class="vm-options">
      @for (row of rows(); track row.node.id) {
        @let node = row.node;
        <div class="vm-branch" [class.vm-chosen]="node.id === (chosen()?.id ?? focused())" [style.margin-inline-start.px]="row.level * 24">
          @if (node.children?.length) {
            <button [attr.aria-label]="node.name" [attr.aria-expanded]="open().has(node.id)" (click)="turn(node.id)">
              <ion-icon [name]="open().has(node.id) ? 'chevron-down' : 'chevron-forward'" />
              @if (leavesOnly()) {
                <bdi>{{ node.name }}</bdi>
              }
            </button>
          }
          @if (!leavesOnly() || !node.children?.length) {
            <button
              class="vm-pick"
              [disabled]="leavesOnly() && !!node.children"
              [attr.aria-pressed]="node.id === chosen()?.id"
              (click)="chosen.set(node)"
            >
              <bdi>{{ node.name }}</bdi>
              @if (node.id === chosen()?.id) {
                <ion-icon name="done" />
              }
            </button>
          }
        </div>
      } @empty {
        @if (nodes().length) {
          <p class="vm-lead vm-below">{{ t('Category Not Found') }}</p>
        }
      }
    </div>
  `,
})
export class CategoryTreeComponent {
  readonly t = t;
  readonly nodes = input.required<readonly CategoryTreeNode[]>();
  readonly search = input('');
  /**
   * When set, the name of a branch sits in its opening button and can't be picked. A node with an
   * empty `children` array still gets a pick button, but a disabled one.
   */
  readonly leavesOnly = input(false);
  /** Stands out until something is chosen. */
  readonly focused = input<number>();
  readonly chosen = model<CategoryTreeNode>();

  // what a search has opened stays open after it
  readonly open = linkedSignal<string, ReadonlySet<number>>({
    source: this.search,
    // The former set is copied into a new one, so branches opened by hand survive a new search,
    // and an emptied search adds nothing.
    computation: (search, former) => new Set([...(former?.value ?? []), ...(search ? branchesTo(this.nodes(), search) : [])]),
  });
  readonly rows = computed(() => treeRows(this.nodes(), this.open(), this.search()));

  /**
   * Builds a new Set both ways, since a signal that is given the same object again tells nobody of
   * the change.
   */
  turn(id: number): void {
    this.open.update((open) => (open.has(id) ? new Set([...open].filter((one) => one !== id)) : new Set([...open, id])));
  }
}
