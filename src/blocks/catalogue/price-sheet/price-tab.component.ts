import { afterNextRender, Component, computed, ElementRef, inject, Injector, input, signal, type WritableSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList, type ListPage, type PagedList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import { showField } from '#shared/show-field';
import type { CsvUpload } from '#backend/catalogue-csv';
import type { NumberKind } from '#blocks/money/parse-number';
import { afterUpload } from '../after-upload';
import './icons';
import { PriceRowComponent } from './price-row.component';
import { type PriceRow, PriceSheet, type PriceWork } from './price-sheet';

/** The texts, limits and requests of a price list. There are lists for services and parts, and for customers and vendors. */
export interface PriceKind {
  addText: string;
  /** Explains in an empty list what the user can do. */
  hint: string;
  /** The messages for a missing price, and after saving. */
  lacking: string;
  saved: string;
  isReadOnly?: boolean;
  /** Not all users may see the regular purchase prices. */
  hidesMasterPrice?: boolean;
  /** Limits the agreed price, for example by the catalogue price. */
  takes?: (row: PriceRow) => NumberKind;
  /** Lets the user upload a file with prices, or download the current ones. */
  openCsv: () => Promise<CsvUpload | undefined>;
  load: (page: number, query: string) => Promise<ListPage<PriceRow>>;
  save: (rows: readonly PriceRow[]) => Promise<unknown>;
  remove: (priceId: number) => Promise<unknown>;
  /** Opens the picker with these rows selected. Undefined if the user cancels. */
  pick: (rows: readonly PriceRow[]) => Promise<PriceRow[] | undefined>;
}

export interface PriceTab {
  kind: PriceKind;
  query: WritableSignal<string>;
  list: PagedList<PriceRow, string>;
  sheet: PriceSheet;
}

/** Must be called in an injection context. */
export function priceTab(kind: PriceKind, work: PriceWork | undefined): PriceTab {
  const query = signal('');
  const list = reloadingList(query, (page, text) => kind.load(page, text), 'itemId');
  return { kind, query, list, sheet: new PriceSheet(list, work) };
}

/** Edits the agreed prices of services or parts. */
@Component({
  selector: 'app-price-tab',
  imports: [IonButton, IonCard, IonContent, IonFooter, IonIcon, ListEndComponent, PriceRowComponent, SearchBarComponent],
  styles: `
    :host {
      display: contents;
    }
    :host([hidden]) {
      display: none;
    }
    .tools {
      min-height: 44px;
      margin-bottom: var(--vm-gap);
    }
  `,
  templateUrl: './price-tab.component.html',
})
export class PriceTabComponent {
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly afterUpload = afterUpload();
  readonly t = t;

  readonly tab = input.required<PriceTab>();
  readonly hasButtons = computed(() => !this.tab().kind.isReadOnly && !this.tab().sheet.isAllOpen());
  /** Saving was refused because prices are missing. Their fields are highlighted. */
  readonly isRefused = signal(false);

  add = userAction(async () => {
    const { kind, sheet } = this.tab();
    const picked = await kind.pick(sheet.rows());
    if (!picked) return;
    sheet.applySelection(picked);
    this.isRefused.set(false);
    // without moving the focus, because the closing picker returns it to its button
    const show = () => this.host.querySelector(`[data-field="${sheet.rowWithoutPrice()?.itemId}"]`)?.scrollIntoView({ block: 'center' });
    afterNextRender({ read: show }, { injector: this.injector });
  });

  openCsv = userAction(async () => {
    const { kind, list } = this.tab();
    const upload = await kind.openCsv();
    if (upload) this.afterUpload(upload, () => list.refresh());
  });

  edit(row: PriceRow): void {
    this.tab().sheet.edit(row);
    afterNextRender({ read: () => showField(this.host, String(row.itemId)) }, { injector: this.injector });
  }

  toggleAll = userAction(async (box: HTMLInputElement) => {
    const { sheet } = this.tab();
    if (box.checked) sheet.isAllOpen.set(true);
    else if (!sheet.hasTyped() || (await this.util.confirmLoss())) sheet.revert();
    box.checked = sheet.isAllOpen();
  });

  save = userAction(async (rows: readonly PriceRow[]) => {
    const { kind, sheet } = this.tab();
    const priceless = sheet.rowWithoutPrice();
    this.isRefused.set(!!priceless);
    if (priceless) {
      this.edit(priceless);
      return this.util.presentToast(kind.lacking);
    }
    if (!rows.length) return sheet.close();
    await this.loader.during(kind.save(rows));
    sheet.markSaved(rows);
    this.showAll();
    await this.util.presentToast(kind.saved, 'done');
  });

  remove = userAction(async (row: PriceRow) => {
    const { kind, list, sheet } = this.tab();
    if (!(await this.util.confirm('Are you sure?', 'Do you want to delete this item?', 'Yes', 'No', true))) return;
    if (row.priceId) await kind.remove(row.priceId);
    sheet.drop(row);
    list.replace(
      ({ itemId }) => itemId === row.itemId,
      () => undefined,
    );
    if (row.priceId) this.showAll();
  });

  /** Clears the search and loads the list from its start. */
  private showAll(): void {
    const { list, query } = this.tab();
    if (query()) query.set('');
    else void list.reload({ keepRows: true });
  }
}
