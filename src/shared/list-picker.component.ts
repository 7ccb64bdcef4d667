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
import { matching, type PagedList } from './paged-list';
import { SearchBarComponent } from './search-bar.component';

/**
 * The whole of a dialog that offers a list with a search. One row is chosen with a tap; several are ticked, and the button in the
 * header hands them over. Between its tags may stand a template #row that draws a row, buttons of the header with the attribute `bar`,
 * and a footer, whose button then hands them over.
 */
@Component({
  selector: 'app-list-picker',
  imports: [HeaderComponent, IonButton, IonContent, IonIcon, IonToolbar, ListEndComponent, NgTemplateOutlet, SearchBarComponent],
  styles: ':host { display: contents }',
  template: `
    <app-header [headerTitle]="heading()">
      <ng-content select="[bar]" />
      @if (multiple() && !footer()) {
        <ion-button fill="outline" [attr.aria-label]="t('Choose')" (click)="confirm.emit()">
          {{ tickedIds().size }}
          <ion-icon slot="end" name="arrow-forward" />
        </ion-button>
      }
      @if (hasSearch()) {
        <ion-toolbar below>
          <app-search-bar [hint]="hint()" [pause]="0" [least]="least()" [(query)]="query" />
        </ion-toolbar>
      }
    </app-header>
    <ion-content class="vm-plain">
      <div class="vm-options" [attr.role]="multiple() ? 'group' : 'radiogroup'" [attr.aria-label]="heading()">
        @for (row of shown(); track row[key()]) {
          @if (multiple()) {
            @let isTicked = tickedIds().has(row[key()]);
            <label class="vm-pick" [class.vm-chosen]="isTicked">
              <input class="vm-check" type="checkbox" [checked]="isTicked" [disabled]="isOff()(row)" (change)="turn(row)" />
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
  /** The member that tells rows apart. */
  readonly key = input.required<keyof T>();
  /** The member that people read and search. */
  readonly label = input.required<keyof T>();
  readonly emptyText = input.required<string>();
  readonly hasSearch = input(true);
  /** What to search by, where it isn't plain. */
  readonly hint = input('');
  readonly query = model('');
  /** From how many characters on it is searched for. */
  readonly least = input(1);
  /** Rows that are offered where nothing else is found. */
  readonly isLastResort = input<(row: T) => boolean>(() => false);
  /** The list is asked for what is searched for; others are searched on the screen. */
  readonly asked = input(false, { transform: booleanAttribute });

  /** The row that is chosen so far. */
  readonly chosenId = input<T[keyof T]>();
  readonly choose = output<T>();

  readonly multiple = input(false, { transform: booleanAttribute });
  readonly ticked = model<readonly T[]>([]);
  /** Rows that are shown, but can't be ticked. */
  readonly isOff = input<(row: T) => boolean>(() => false);
  readonly confirm = output();

  readonly t = t;
  readonly line = contentChild('row', { read: TemplateRef });
  readonly footer = contentChild(IonFooter);
  readonly shown = computed(() => {
    const rows = this.list().rows();
    if (this.asked()) return rows;
    const found = matching(rows, this.query(), (row) => String(row[this.label()] ?? ''));
    return found.length ? found : rows.filter(this.isLastResort());
  });
  readonly tickedIds = computed(() => new Set(this.ticked().map((row) => row[this.key()])));
  private readonly injector = inject(Injector);
  private isTurned = false;

  /** From the first tick on there is something to lose. */
  private askFromNowOn(): void {
    const sorted = () => JSON.stringify([...this.tickedIds()].sort());
    const before = sorted();
    runInInjectionContext(this.injector, () => askWhileUnsaved(() => sorted() !== before));
    this.isTurned = true;
  }

  turn(row: T): void {
    if (!this.isTurned) this.askFromNowOn();
    const key = this.key();
    const isTicked = this.tickedIds().has(row[key]);
    this.ticked.update((ticked) => (isTicked ? ticked.filter((item) => item[key] !== row[key]) : [...ticked, row]));
  }
}
