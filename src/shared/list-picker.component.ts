import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  Component,
  computed,
  contentChild,
  inject,
  Injector,
  input,
  model,
  output,
  runInInjectionContext,
  TemplateRef,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { t } from '#core/words/translation';
import { HeaderComponent } from './header.component';
import { ListEndComponent } from './list-end.component';
import { searchRows, type PagedList } from './paged-list';
import { SearchBarComponent } from './search-bar.component';

/**
 * A complete dialog for choosing from a list with a search field. A tap chooses a row. With `multiple`, the user ticks rows and confirms
 * them with a button in the header. The content can include a template `#row` for the rows, buttons for the header with the attribute
 * `bar`, and an `ion-footer`, whose button then replaces the one in the header.
 */
@Component({
  selector: 'app-list-picker',
  imports: [HeaderComponent, IonButton, IonContent, IonIcon, IonToolbar, ListEndComponent, NgTemplateOutlet, SearchBarComponent],
  styles: ':host { display: contents }',
  template: `
    <app-header [headerTitle]="heading()">
      <ng-content select="[bar]" />
      @if (multiple() && !footer()) {
        <ion-button [fill]="tickedIds().size ? 'solid' : 'outline'" [attr.aria-label]="t('Choose')" (click)="confirm.emit()">
          {{ tickedIds().size }}
          <ion-icon slot="end" name="arrow-forward" />
        </ion-button>
      }
      @if (hasSearch()) {
        <ion-toolbar below>
          <app-search-bar [hint]="hint()" [pause]="0" [minChars]="minChars()" [(query)]="query" />
        </ion-toolbar>
      }
    </app-header>
    <ion-content class="vm-plain">
      <div class="vm-options" [attr.role]="multiple() ? 'group' : 'radiogroup'" [attr.aria-label]="heading()">
        @for (row of shown(); track row[key()]) {
          @if (multiple()) {
            @let isTicked = tickedIds().has(row[key()]);
            <label class="vm-pick" [class.vm-chosen]="isTicked">
              <input class="vm-check" type="checkbox" [checked]="isTicked" [disabled]="isDisabled()(row)" (change)="toggle(row)" />
              <ng-container [ngTemplateOutlet]="line() ?? name" [ngTemplateOutletContext]="{ $implicit: row }" />
            </label>
          } @else {
            @let isChosen = row[key()] === chosenId();
            <button class="vm-pick" role="radio" [class.vm-chosen]="isChosen" [attr.aria-checked]="isChosen" (click)="choose.emit(row)">
              <ng-container [ngTemplateOutlet]="line() ?? name" [ngTemplateOutletContext]="{ $implicit: row }" />
              @if (isChosen) {
                <ion-icon name="done" />
              }
            </button>
          }
        }
      </div>
      <app-list-end [list]="list()" [shown]="shown()" [emptyText]="emptyText()" />
    </ion-content>
    <ng-content select="ion-footer" />

    <ng-template #name let-row>
      <bdi>{{ row[label()] }}</bdi>
    </ng-template>
  `,
})
export class ListPickerComponent<T extends object> {
  readonly heading = input.required<string>();
  readonly list = input.required<PagedList<T>>();
  /** The member that identifies a row. */
  readonly key = input.required<keyof T>();
  /** The member that is shown and searched. */
  readonly label = input.required<keyof T>();
  readonly emptyText = input.required<string>();
  readonly hasSearch = input(true);
  /** The placeholder of the search field. */
  readonly hint = input('');
  readonly query = model('');
  /** The minimum length of a search text. */
  readonly minChars = input(1);
  /** Rows to show if no row matches the search. */
  readonly isLastResort = input<(row: T) => boolean>(() => false);
  /** The backend searches the list. Otherwise it is searched in the browser. */
  readonly searchesBackend = input(false, { transform: booleanAttribute });

  /** The currently chosen row. */
  readonly chosenId = input<T[keyof T]>();
  readonly choose = output<T>();

  readonly multiple = input(false, { transform: booleanAttribute });
  readonly ticked = model<readonly T[]>([]);
  /** Whether a row is shown, but can't be ticked. */
  readonly isDisabled = input<(row: T) => boolean>(() => false);
  readonly confirm = output();

  readonly t = t;
  readonly line = contentChild('row', { read: TemplateRef });
  readonly footer = contentChild(IonFooter);
  readonly shown = computed(() => {
    const rows = this.list().rows();
    if (this.searchesBackend()) return rows;
    const found = searchRows(rows, this.query(), (row) => String(row[this.label()] ?? ''));
    return found.length ? found : rows.filter(this.isLastResort());
  });
  readonly tickedIds = computed(() => new Set(this.ticked().map((row) => row[this.key()])));
  private readonly injector = inject(Injector);
  private isToggled = false;

  /** Called with the first tick, because closing the dialog would then lose something. */
  private askBeforeLosingTicks(): void {
    const sorted = () => JSON.stringify([...this.tickedIds()].sort());
    const before = sorted();
    runInInjectionContext(this.injector, () => askWhileUnsaved(() => sorted() !== before));
    this.isToggled = true;
  }

  toggle(row: T): void {
    if (!this.isToggled) this.askBeforeLosingTicks();
    const key = this.key();
    const isTicked = this.tickedIds().has(row[key]);
    this.ticked.update((ticked) => (isTicked ? ticked.filter((item) => item[key] !== row[key]) : [...ticked, row]));
  }
}
