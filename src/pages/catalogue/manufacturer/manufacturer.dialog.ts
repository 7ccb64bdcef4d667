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

/** Chooses the manufacturer in the older part form. Names are entered in a separate dialog. */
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
        <app-search-bar [pause]="0" [minChars]="1" [(query)]="manufacturers.query" />
      </ion-toolbar>
    </app-header>
    <ion-content class="vm-plain">
      <div class="vm-options">
        @for (item of manufacturers.shown(); track item.manufacturer_id) {
          <app-manufacturer-row
            [manufacturer]="item"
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

  /** Names that couldn't be saved, by the id of their manufacturer, or undefined for a new one. They are suggested at the next attempt. */
  private readonly unsavedNames = new Map<number | undefined, string>();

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
    const value = this.unsavedNames.get(id) ?? partManufacturer?.manufacturer_name;
    const name = await this.util.enter(header, { placeholder: 'Name', value }, confirm);
    if (!name) return;
    if (!name.trim()) return this.util.presentToast('Please enter manufacturer name');
    this.unsavedNames.set(id, name);
    await store(name);
    this.unsavedNames.delete(id);
  }
}
