import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { SearchBarComponent } from '#shared/search-bar.component';
import type { PartManufacturer } from '#backend/catalogue';
import { Manufacturers } from '#blocks/catalogue/select-manufacturer/manufacturers';
import { ManufacturerRowComponent } from '#blocks/catalogue/select-manufacturer/manufacturer-row.component';

/** Who makes a part, as the older part form asks it: names are entered in a box of their own. */
@Component({
  imports: [
    HeaderComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    ListEndComponent,
    ManufacturerRowComponent,
    SearchBarComponent,
  ],
  template: `
    <app-header [headerTitle]="t('Manufacturer')">
      <ion-toolbar below>
        <app-search-bar [pause]="0" [least]="1" [(query)]="manufacturers.query" />
      </ion-toolbar>
    </app-header>
    <ion-content class="vm-plain">
      <div class="vm-options">
        @for (item of manufacturers.shown(); track item.manufacturer_id) {
          <app-manufacturer-row
            [one]="item"
            [isChosen]="item.manufacturer_id === page.params.selected?.manufacturer_id"
            (choose)="page.close(item)"
            (edit)="rename(item)"
          />
        }
      </div>
      <app-list-end [list]="manufacturers.list" [shown]="manufacturers.shown()" [emptyText]="t('No manufacturers found')" />
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" fill="outline" (click)="add()" [disabled]="add.busy()">
          <ion-icon slot="start" name="add" />{{ t('Add manufacturer') }}
        </ion-button>
      </div>
    </ion-footer>
  `,
})
export default class ManufacturerDialog {
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ selected?: PartManufacturer }, PartManufacturer>();
  readonly manufacturers = new Manufacturers();
  readonly t = t;

  constructor() {
    inject(AnalyticsService).trackView('ManufacturerPage');
  }

  /** Names that could not be stored, by the manufacturer that was to have them. */
  private readonly refused = new Map<number | undefined, string>();

  add = userAction(() => this.askName('Add manufacturer', 'Add', (name) => this.manufacturers.create(name)));
  rename = userAction((partManufacturer: PartManufacturer) =>
    this.askName('Edit manufacturer', 'Save', (name) => this.manufacturers.rename(partManufacturer, name), partManufacturer),
  );

  private async askName(
    header: string,
    confirm: string,
    store: (name: string) => Promise<void>,
    partManufacturer?: PartManufacturer,
  ): Promise<void> {
    const id = partManufacturer?.manufacturer_id;
    const value = this.refused.get(id) ?? partManufacturer?.manufacturer_name;
    const name = await this.util.enter(header, { placeholder: 'Name', value }, confirm);
    if (!name) return;
    if (!name.trim()) return this.util.presentToast('Please enter manufacturer name');
    this.refused.set(id, name);
    await store(name);
    this.refused.delete(id);
  }
}
