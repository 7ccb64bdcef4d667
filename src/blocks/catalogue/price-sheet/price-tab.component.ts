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
import { askedList, type ListPage, type PagedList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import { showField } from '#shared/show-field';
import type { CsvUpload } from '#backend/catalogue-csv';
import type { NumberKind } from '#blocks/money/take-number';
import { afterUpload } from '../after-upload';
import './icons';
import { PriceRowComponent } from './price-row.component';
import { type PriceRow, PriceSheet, type PriceWork } from './price-sheet';

/** Whose prices they are, and of what. */
export interface PriceKind {
  addText: string;
  /** What to do about an empty list. */
  hint: string;
  /** What is said when a price is missing, and when all are stored. */
  lacking: string;
  saved: string;
  /** The prices are only seen. */
  isReadOnly?: boolean;
  /** What the garage pays elsewhere isn't for everybody. */
  hidesMasterPrice?: boolean;
  /** Which price may stand beside that of the catalogue. */
  takes?: (row: PriceRow) => NumberKind;
  /** Uploads a table of prices, or downloads the present ones. */
  openCsv: () => Promise<CsvUpload | undefined>;
  load: (page: number, query: string) => Promise<ListPage<PriceRow>>;
  save: (rows: readonly PriceRow[]) => Promise<unknown>;
  remove: (priceId: number) => Promise<unknown>;
  /** Opens the picker with these rows chosen. Undefined when it is closed without a choice. */
  pick: (rows: readonly PriceRow[]) => Promise<PriceRow[] | undefined>;
}

export interface PriceTab {
  kind: PriceKind;
  sought: WritableSignal<string>;
  list: PagedList<PriceRow, string>;
  sheet: PriceSheet;
}

/** Must be called where a page is built. */
export function priceTab(kind: PriceKind, work: PriceWork | undefined): PriceTab {
  const query = signal('');
  const list = askedList(query, (page, text) => kind.load(page, text), 'itemId');
  return { kind, sought: query, list, sheet: new PriceSheet(list, work) };
}

/** The prices that were agreed with somebody for services, or for parts. */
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
  /** Rows show that their price is missing. */
  readonly isRefused = signal(false);

  add = userAction(async () => {
    const { kind, sheet } = this.tab();
    const picked = await kind.pick(sheet.rows());
    if (!picked) return;
    sheet.take(picked);
    this.isRefused.set(false);
    // without the cursor: the closing picker gives it back to its button
    const show = () => this.host.querySelector(`[data-field="${sheet.priceless()?.itemId}"]`)?.scrollIntoView({ block: 'center' });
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

  turnAll = userAction(async (box: HTMLInputElement) => {
    const { sheet } = this.tab();
    if (box.checked) sheet.isAllOpen.set(true);
    else if (!sheet.hasTyped() || (await this.util.confirmLoss())) sheet.revert();
    box.checked = sheet.isAllOpen();
  });

  save = userAction(async (rows: readonly PriceRow[]) => {
    const { kind, sheet } = this.tab();
    const priceless = sheet.priceless();
    this.isRefused.set(!!priceless);
    if (priceless) {
      this.edit(priceless);
      return this.util.presentToast(kind.lacking);
    }
    if (!rows.length) return sheet.close();
    await this.loader.during(kind.save(rows));
    sheet.settle(rows);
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

  /** The whole list from its start. */
  private showAll(): void {
    const { list, sought } = this.tab();
    if (sought()) sought.set('');
    else void list.reload({ keepRows: true });
  }
}
