import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  contentChild,
  ElementRef,
  inject,
  Injector,
  input,
  TemplateRef,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ScanService } from '#shared/scan-code/scan.service';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { toNumber } from '#rules/money/rounding';
import type { PartLineItem } from '#rules/orders/cart';
import { fromCatalogue } from '#rules/stock-in/purchased-part';
import { tabbedPartPicker } from '#pages/pickers/dialogs';
import type { PurchaseRow } from '../purchase-row';
import { PartRowComponent } from './part-row.component';
import { StockInState } from './stock-in.state';

/**
 * The delivered parts, which the user chooses, scans and removes. Pages can pass a template `#row` as content, which replaces the usual
 * row.
 */
@Component({
  selector: 'app-parts-card',
  imports: [IonButton, IonCard, IonIcon, NgTemplateOutlet, PartRowComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './parts-card.component.html',
})
export class PartsCardComponent {
  private readonly backend = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly scanner = inject(ScanService);
  readonly state = inject(StockInState);
  readonly purchase = this.state.purchase;
  readonly form = this.purchase.form;
  readonly t = t;
  /** The dialog in which parts are chosen. */
  readonly picker = input(tabbedPartPicker);
  readonly line = contentChild<TemplateRef<unknown>>('row');

  private sources = async () => ({ isTaxed: !!this.state.garage.is_tax_applicable, taxes: await this.state.taxes.get() });

  selectParts = userAction(async () => {
    const { vendor } = this.form();
    if (!vendor) return this.util.presentToast('Please select vendor to continue');
    const sources = await this.loader.during(this.sources());
    const chosen = new Map(this.purchase.rows().map(({ purchased }) => [purchased().part.part_id, pickerRow(purchased().part)]));
    const picked = await this.dialogs.open(this.picker(), {
      already_selected: [...chosen.values()],
      vendor_id: vendor.garage_vendor_id,
      part_recommendation: false,
    });
    if (!picked) return;
    const ids = new Set(picked.cart.map(({ part }) => part.part_id));
    for (const row of this.purchase.rows()) if (!ids.has(row.purchased().part.part_id)) this.purchase.remove(row);
    const added = picked.cart.filter(({ part }) => !chosen.has(part.part_id));
    this.purchase.add(
      ...added.map(({ part, stock_info: stock, vendor_specific }) => fromCatalogue(part, { ...sources, stock }, vendor_specific)),
    );
  });

  scan = userAction(async () => {
    const part_name = await this.scanner.scan();
    if (!part_name) return;
    const requested = this.backend.getGaragePartsV2(this.state.garage.garage_id, { part_name, include_stock: true });
    const [sources, { part_response_list }] = await this.loader.during(Promise.all([this.sources(), requested]));
    const [part] = part_response_list;
    if (!part) return this.util.presentToast('Part not found');
    const row = this.purchase.rowOfPart(part.part_id);
    if (row) row.setQuantity(toNumber(row.purchased().quantity) + 1);
    else this.purchase.add(fromCatalogue(part, { ...sources, stock: part.stock_master }));
    this.show(part.part_id);
    void this.util.presentToast(row ? 'Part already selected' : 'Part selected', 'done');
  });
  /** Scrolls to a new part, which may be below a hundred others, because the user enters its price next. */
  private show(partId: number): void {
    const index = this.purchase.rows().indexOf(this.purchase.rowOfPart(partId)!);
    const show = () => this.host.querySelectorAll('.vm-item')[index]?.scrollIntoView({ block: 'center' });
    afterNextRender({ read: show }, { injector: this.injector });
  }

  remove = userAction(async (row: PurchaseRow) => {
    if (await this.util.confirm('Warning', 'Are you sure you want to remove the selected part?', 'Yes', 'No', true))
      this.purchase.remove(row);
  });
}

const pickerRow = (part: { part_id: number; part_name?: string }): PartLineItem => ({
  part: { ...part, part_display_name: part.part_name ?? '' },
  quantity: 1,
  discount: 0,
});
