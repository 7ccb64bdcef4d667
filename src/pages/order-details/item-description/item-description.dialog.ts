import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { userAction } from '#core/backend/busy';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { showImage } from '#shared/dialogs';
import { HeaderComponent } from '#shared/header.component';
import type { PartRecord, ServiceMaster } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { StockMaster } from '#backend/stock';
import { formatAmount } from '#rules/money/rounding';
import { isDescriptionDiffer } from './differs';

interface Params {
  serviceId?: number;
  partId?: number;
  /** The description on the order's line. */
  description?: string;
  /** True: the description can be edited. False: it is only shown. Missing: a short view of the item, without its stock. */
  allow_edit?: boolean;
}

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonCardContent, IonContent, IonFooter, IonTextarea],
  template: `
    <app-header [headerTitle]="t(title)" />
    <ion-content>
      @if (facts().length || image()) {
        <ion-card>
          @if (facts().length) {
            <ion-card-content class="vm-cols">
              @for (fact of facts(); track fact.label) {
                <span class="vm-fact"
                  ><small>{{ t(fact.label) }}</small
                  ><bdi>{{ fact.value }}</bdi></span
                >
              }
            </ion-card-content>
          }
          @if (image(); as link) {
            <div class="vm-strip">
              <figure>
                <button [attr.aria-label]="t('Open image')" (click)="openImage(link)"><img alt="" [src]="link" /></button>
              </figure>
            </div>
          }
        </ion-card>
      }
      @if (page.params.allow_edit || (!isShortView && original)) {
        <ion-card>
          <ion-textarea
            labelPlacement="stacked"
            [label]="t('Description')"
            [placeholder]="t('Add description')"
            [rows]="5"
            [autoGrow]="true"
            [maxlength]="500"
            [counter]="!!page.params.allow_edit"
            [readonly]="!page.params.allow_edit"
            [(ngModel)]="description"
          />
        </ion-card>
      }
    </ion-content>
    @if (page.params.allow_edit) {
      <ion-footer>
        <div class="vm-foot vm-halves">
          <ion-button fill="outline" (click)="description.set(original)">{{ t('Undo changes') }}</ion-button>
          <ion-button (click)="save()">{{ t('Save') }}</ion-button>
        </div>
      </ion-footer>
    }
  `,
})
export default class ItemDescriptionDialog {
  private readonly inventory = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<Params, { description: string; isDescriptionDiffer: boolean }>();
  readonly t = t;

  private readonly canSeePrices = maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO'));
  private readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly isShortView = this.page.params.allow_edit === undefined;
  readonly title = this.isShortView
    ? text('Description')
    : this.page.params.serviceId
      ? text('Service description')
      : text('Part description');
  readonly original = this.page.params.description ?? '';
  readonly description = signal(this.original);

  private readonly service = signal<ServiceMaster | undefined>(undefined);
  private readonly part = signal<PartRecord | undefined>(undefined);
  private readonly stock = signal<StockMaster | undefined>(undefined);
  readonly image = computed(() => (this.service() ?? this.part())?.image);
  /** Facts that are unknown or 0 are left out. */
  readonly facts = computed(() =>
    [...this.serviceFacts(), ...this.partFacts()].flatMap(({ label, value }) => (value ? { label, value } : [])),
  );

  constructor() {
    askBeforeLosing(() => ![this.original, this.service()?.description].includes(this.description()));
    const { serviceId, partId } = this.page.params;
    if (serviceId) void this.loadService(serviceId);
    else if (partId) {
      void this.loadPart(partId);
      if (!this.isShortView) void this.loadStock(partId);
    }
  }

  private readonly loadService = userAction(async (id: number) => {
    const [service] = await this.inventory.getServicesByIds([id]);
    this.service.set(service);
    if (!this.isShortView) this.description.update((typed) => typed || (service?.description ?? ''));
  });
  private readonly loadPart = userAction(async (id: number) => this.part.set((await this.inventory.getPartsByIds([id]))[0]));
  private readonly loadStock = userAction(async (part_id: number) => {
    const { garage_id } = this.storage.garage;
    this.stock.set((await this.inventory.getStockMasterV2(garage_id, { part_ids: [part_id] })).stock_master_response_list[0]);
  });

  private serviceFacts() {
    const service = this.service();
    return [
      { label: text('Service name'), value: service?.service_display_name },
      { label: text('Price'), value: this.money(service?.price) },
      { label: text('Description'), value: (this.isShortView && this.original) || service?.description },
    ];
  }

  private partFacts() {
    const part = this.part();
    const name = { label: text('Part name'), value: part?.part_display_name };
    if (this.isShortView) return [name, { label: text('Price'), value: this.money(part?.price ?? part?.mrp) }];
    const { rack_id, running_stock } = this.stock() ?? {};
    return [
      name,
      { label: text('Part number'), value: part?.part_number },
      { label: text('Unit'), value: part?.unit },
      { label: text('Rack ID'), value: rack_id },
      { label: text('Stock available'), value: running_stock && `${running_stock} ${part?.unit ?? ''}` },
      { label: text('Manufacturer'), value: part?.part_manufacturer?.manufacturer_name },
      ...(this.canSeePrices ? [{ label: text('Purchase price'), value: this.money(part?.purchase_price) }] : []),
      { label: text('Selling price'), value: this.money(part?.mrp) },
    ];
  }

  private money = (amount: number | undefined) => (amount ? `${this.currency} ${formatAmount(amount)}` : '');

  openImage = userAction((image_link: string) => this.dialogs.open(showImage, { image_link }));

  save(): void {
    const description = this.description();
    this.page.close({ description, isDescriptionDiffer: isDescriptionDiffer(description, this.service()?.description) });
  }
}
