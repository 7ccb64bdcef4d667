import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  contentChild,
  contentChildren,
  DestroyRef,
  Directive,
  inject,
  input,
  model,
  signal,
  TemplateRef,
  ViewEncapsulation,
} from '@angular/core';
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import { useCssIcons } from '#core/screen/icons';
import { t } from '#core/words/translation';
import { type Column, type ColumnOrder, type Columns, isFilled } from './columns';

useCssIcons({ options });

const ROWS_PER_PIECE = 20;

/** A template for the cells of a column: `<ng-template [cell]="columns.customer" let-order>`. */
@Directive({ selector: 'ng-template[cell]' })
export class CellDirective<T> {
  readonly cell = input.required<Column<T>>();
  readonly template = inject<TemplateRef<{ $implicit: T }>>(TemplateRef);

  static ngTemplateContextGuard<T>(_directive: CellDirective<T>, context: unknown): context is { $implicit: T } {
    return !!context;
  }
}

/** A template for the buttons at the end of each row, which replace its menu: `<ng-template [rowEnd]="columns" let-order>`. */
@Directive({ selector: 'ng-template[rowEnd]' })
export class RowEndDirective<T> {
  readonly rowEnd = input.required<Columns<T>>();
  /** The column heading above the buttons. */
  readonly endLabel = input('');
  readonly template = inject<TemplateRef<{ $implicit: T }>>(TemplateRef);

  static ngTemplateContextGuard<T>(_directive: RowEndDirective<T>, context: unknown): context is { $implicit: T } {
    return !!context;
  }
}

/** A template for the details below an expanded row: `<ng-template [rowFold]="columns" let-order>`. */
@Directive({ selector: 'ng-template[rowFold]' })
export class RowFoldDirective<T> {
  readonly rowFold = input.required<Columns<T>>();
  readonly template = inject<TemplateRef<{ $implicit: T }>>(TemplateRef);

  static ngTemplateContextGuard<T>(_directive: RowFoldDirective<T>, context: unknown): context is { $implicit: T } {
    return !!context;
  }
}

/**
 * Shows rows as a table on wide screens, and as cards on others. The content includes templates for cells that are more than a text. The
 * page has to sort the rows, with `sortRows` or by loading its list again.
 */
@Component({
  selector: 'app-table',
  imports: [NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  styleUrl: './table.component.css',
  host: { class: 'vm-rows' },
  template: `
    @if (isTable()) {
      <table class="vm-table" [class.vm-opens]="open()" [class.vm-long]="widths()" [style.--cols]="widths()">
        <thead>
          <tr>
            @for (column of shown(); track column.key) {
              <th [class.vm-num]="column.numeric" [attr.aria-sort]="directionOf(column.key)">
                @if (column.sortable && canSort()) {
                  <button (click)="sortBy(column.key)">{{ t(column.label) }}</button>
                } @else {
                  {{ t(column.label) }}
                }
              </th>
            }
            @if (hasEnd()) {
              <th class="vm-num">{{ end()?.endLabel() }}</th>
            }
          </tr>
        </thead>
        @for (piece of widths() ? pieces() : [rows()]; track $index) {
          <tbody [style.--count]="piece.length">
            @for (row of piece; track row[key()]) {
              @let isUnfolded = row[key()] === unfolded();
              <tr
                [class.vm-sided]="side()"
                [class.vm-unfolded]="isUnfolded"
                [style.--c]="side()?.(row)"
                (click)="openUnlessButton($event, row)"
              >
                @for (column of shown(); track column.key) {
                  <td [class.vm-num]="column.numeric">
                    <ng-container [ngTemplateOutlet]="$first && open() ? opener : cell" [ngTemplateOutletContext]="{ row, column }" />
                  </td>
                }
                @if (hasEnd()) {
                  <td>
                    <span class="vm-row-end">
                      <ng-container [ngTemplateOutlet]="end()?.template ?? options" [ngTemplateOutletContext]="{ $implicit: row }" />
                    </span>
                  </td>
                }
              </tr>
              @if (isUnfolded && fold(); as under) {
                <tr class="vm-fold">
                  <td [colSpan]="shown().length + (hasEnd() ? 1 : 0)">
                    <ng-container [ngTemplateOutlet]="under.template" [ngTemplateOutletContext]="{ $implicit: row }" />
                  </td>
                </tr>
              }
            }
          </tbody>
        }
      </table>
    } @else {
      @for (piece of pieces(); track $index) {
        <div class="vm-cards" [style.--count]="piece.length">
          @for (row of piece; track row[key()]) {
            @let isUnfolded = row[key()] === unfolded();
            <div class="vm-card" [class.vm-sided]="side()" [class.vm-unfolded]="isUnfolded" [style.--c]="side()?.(row)">
              <div class="vm-head">
                <h2>
                  <ng-container [ngTemplateOutlet]="open() ? opener : cell" [ngTemplateOutletContext]="{ row, column: shown()[0] }" />
                </h2>
                @if (hasEnd()) {
                  <span class="vm-row-end">
                    <ng-container [ngTemplateOutlet]="end()?.template ?? options" [ngTemplateOutletContext]="{ $implicit: row }" />
                  </span>
                }
              </div>
              <div class="vm-body vm-values">
                @for (column of shown().slice(1); track column.key) {
                  @if (isFilled(column.value(row))) {
                    <div class="vm-fact">
                      <small>{{ t(column.label) }}</small>
                      <ng-container [ngTemplateOutlet]="cell" [ngTemplateOutletContext]="{ row, column }" />
                    </div>
                  }
                }
              </div>
              @if (isUnfolded && fold(); as under) {
                <div class="vm-fold">
                  <ng-container [ngTemplateOutlet]="under.template" [ngTemplateOutletContext]="{ $implicit: row }" />
                </div>
              }
            </div>
          }
        </div>
      }
    }

    <ng-template #cell let-row="row" let-column="column">
      @if (isFilled(column.value(row))) {
        @if (column.template) {
          <ng-container [ngTemplateOutlet]="column.template" [ngTemplateOutletContext]="{ $implicit: row }" />
        } @else {
          <bdi>{{ column.value(row) }}</bdi>
        }
      }
    </ng-template>
    <ng-template #opener let-row="row" let-column="column">
      <button class="vm-cover" (click)="open()!(row)">
        <ng-container [ngTemplateOutlet]="cell" [ngTemplateOutletContext]="{ row, column }" />
      </button>
    </ng-template>
    <ng-template #options let-row>
      <button class="vm-tap" [attr.aria-label]="t('Options')" (click)="menu()!(row)">
        <i class="vm-icon" style="--i: var(--i-options)"></i>
      </button>
    </ng-template>
  `,
})
export class TableComponent<T extends object> {
  readonly rows = input.required<readonly T[]>();
  readonly columns = input.required<Columns<T>>();
  /** The member that identifies a row. */
  readonly key = input.required<keyof T>();
  /** Called when the user taps a row. */
  readonly open = input<(row: T) => unknown>();
  /** Called when the user taps the menu button of a row. */
  readonly menu = input<(row: T) => unknown>();
  /** The key of the expanded row. */
  readonly unfolded = input<T[keyof T]>();
  /** Returns the colour at the start of a row, which shows its status. */
  readonly side = input<(row: T) => string>();

  /**
   * The widths of all columns except the first, as in `grid-template-columns`. For tables with thousands of rows, which scroll smoothly
   * only with fixed widths.
   */
  readonly widths = input<string>();

  readonly order = model<ColumnOrder>();
  /** False while some rows aren't loaded yet, so that the page can't sort them. */
  readonly canSort = input(true);
  readonly isFilled = isFilled;
  readonly t = t;

  readonly end = contentChild<RowEndDirective<T>>(RowEndDirective);
  readonly fold = contentChild<RowFoldDirective<T>>(RowFoldDirective);
  readonly hasEnd = computed(() => !!this.end() || !!this.menu());
  private readonly cells = contentChildren<CellDirective<T>>(CellDirective);
  readonly shown = computed(() =>
    Object.entries(this.columns()).map(([key, column]) => {
      const template = this.cells().find(({ cell }) => cell() === column)?.template;
      return { ...column, key, template };
    }),
  );

  /** Groups of rows. The browser skips hidden groups as a whole, because even hidden rows slow down scrolling if there are thousands. */
  readonly pieces = computed(() => {
    const rows = this.rows();
    return Array.from({ length: Math.ceil(rows.length / ROWS_PER_PIECE) }, (_, index) =>
      rows.slice(index * ROWS_PER_PIECE, (index + 1) * ROWS_PER_PIECE),
    );
  });

  readonly isTable = signal(false);

  constructor() {
    const room = matchMedia('(min-width: 1100px)');
    const fit = () => this.isTable.set(room.matches);
    fit();
    room.addEventListener('change', fit);
    inject(DestroyRef).onDestroy(() => room.removeEventListener('change', fit));
  }

  /** A tap on a button inside the row doesn't open the row. */
  openUnlessButton({ target }: Event, row: T): void {
    if (!(target as Element).closest('button')) this.open()?.(row);
  }

  directionOf(key: string): 'ascending' | 'descending' | null {
    const order = this.order();
    return order?.by !== key ? null : order.descending ? 'descending' : 'ascending';
  }

  sortBy(by: string): void {
    this.order.update((order) => ({ by, descending: order?.by === by && !order.descending }));
  }
}
