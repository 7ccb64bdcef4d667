import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  contentChild,
  effect,
  input,
  linkedSignal,
  model,
  signal,
  TemplateRef,
} from '@angular/core';
import done from '@phosphor-icons/core/regular/check.svg' with { loader: 'text' };
import chevronForward from '@phosphor-icons/core/regular/caret-right.svg' with { loader: 'text' };
import { useCssIcons } from '#core/screen/icons';
import { t } from '#core/words/translation';
import { branchesTo, type CategoryTreeNode, treeRows } from '#rules/stock/category-tree';

useCssIcons({ chevronForward, done });

const ROWS_PER_CHUNK = 20;

/**
 * A tree from which the user chooses a category. A search expands the tree to show every match. Buttons for each category can be projected
 * as a template: `<ng-template let-category>`.
 */
@Component({
  selector: 'app-category-tree',
  imports: [NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="vm-options" [class.vm-tree]="hasBranches()">
      @for (row of renderedRows(); track row.node.id) {
        @let node = row.node;
        <div class="vm-branch" [class.vm-chosen]="node.id === (chosen()?.id ?? focused())" [style.margin-inline-start.px]="row.level * 24">
          @if (node.children?.length) {
            <button [attr.aria-label]="node.name" [attr.aria-expanded]="open().has(node.id)" (click)="toggle(node.id)">
              <i class="vm-icon" style="--i: var(--i-chevronForward)"></i>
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
                <i class="vm-icon" style="--i: var(--i-done)"></i>
              }
            </button>
          }
          @if (buttons(); as template) {
            <ng-container [ngTemplateOutlet]="template" [ngTemplateOutletContext]="{ $implicit: node }" />
          }
        </div>
      } @empty {
        @if (nodes().length) {
          <p class="vm-lead vm-below">{{ t('Category not found') }}</p>
        }
      }
    </div>
  `,
})
export class CategoryTreeComponent {
  readonly t = t;
  readonly nodes = input.required<readonly CategoryTreeNode[]>();
  readonly search = input('');
  readonly leavesOnly = input(false);
  /** The id of the category that is highlighted until the user chooses one. */
  readonly focused = input<number>();
  readonly chosen = model<CategoryTreeNode>();

  readonly buttons = contentChild<TemplateRef<{ $implicit: CategoryTreeNode }>>(TemplateRef);

  // what a search has expanded stays expanded after it
  readonly open = linkedSignal<string, ReadonlySet<number>>({
    source: this.search,
    computation: (search, previous) => new Set([...(previous?.value ?? []), ...(search ? branchesTo(this.nodes(), search) : [])]),
  });
  readonly hasBranches = computed(() => this.nodes().some(({ children }) => children?.length));
  readonly rows = computed(() => treeRows(this.nodes(), this.open(), this.search()));

  private readonly renderedCount = signal(ROWS_PER_CHUNK);
  /** Hundreds of rows are rendered in several steps, so that the visible ones appear immediately. */
  readonly renderedRows = computed(() => this.rows().slice(0, this.renderedCount()));

  constructor() {
    effect((onCleanup) => {
      if (this.renderedCount() >= this.rows().length) return;
      const next = setTimeout(() => this.renderedCount.update((count) => count + ROWS_PER_CHUNK));
      onCleanup(() => clearTimeout(next));
    });
  }

  toggle(id: number): void {
    this.open.update((open) => (open.has(id) ? new Set([...open].filter((value) => value !== id)) : new Set([...open, id])));
  }
}
