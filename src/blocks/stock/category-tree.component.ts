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
import { usePlainIcons } from '#core/screen/icons';
import { t } from '#core/words/translation';
import { branchesTo, type CategoryTreeNode, treeRows } from '#rules/stock/category-tree';

usePlainIcons({ chevronForward, done });

const ROWS_PER_PIECE = 20;

/**
 * Categories to open and to choose from. A search opens the way to every match. Between its tags may stand a template with the buttons of
 * each: `<ng-template let-category>`.
 */
@Component({
  selector: 'app-category-tree',
  imports: [NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="vm-options" [class.vm-tree]="hasBranches()">
      @for (row of drawn(); track row.node.id) {
        @let node = row.node;
        <div class="vm-branch" [class.vm-chosen]="node.id === (chosen()?.id ?? focused())" [style.margin-inline-start.px]="row.level * 24">
          @if (node.children?.length) {
            <button [attr.aria-label]="node.name" [attr.aria-expanded]="open().has(node.id)" (click)="turn(node.id)">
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
  /** The id of the category that stands out until one is chosen. */
  readonly focused = input<number>();
  readonly chosen = model<CategoryTreeNode>();

  readonly buttons = contentChild<TemplateRef<{ $implicit: CategoryTreeNode }>>(TemplateRef);

  // what a search has opened stays open after it
  readonly open = linkedSignal<string, ReadonlySet<number>>({
    source: this.search,
    computation: (search, previous) => new Set([...(previous?.value ?? []), ...(search ? branchesTo(this.nodes(), search) : [])]),
  });
  readonly hasBranches = computed(() => this.nodes().some(({ children }) => children?.length));
  readonly rows = computed(() => treeRows(this.nodes(), this.open(), this.search()));

  private readonly room = signal(ROWS_PER_PIECE);
  /** Hundreds of rows come in pieces, so that those on the screen stand at once. */
  readonly drawn = computed(() => this.rows().slice(0, this.room()));

  constructor() {
    effect((onCleanup) => {
      if (this.room() >= this.rows().length) return;
      const next = setTimeout(() => this.room.update((count) => count + ROWS_PER_PIECE));
      onCleanup(() => clearTimeout(next));
    });
  }

  turn(id: number): void {
    this.open.update((open) => (open.has(id) ? new Set([...open].filter((value) => value !== id)) : new Set([...open, id])));
  }
}
