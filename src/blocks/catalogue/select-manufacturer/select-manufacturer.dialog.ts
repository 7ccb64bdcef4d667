import { afterNextRender, Component, ElementRef, inject, Injector, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { SearchBarComponent } from '#shared/search-bar.component';
import { showField } from '#shared/show-field';
import type { PartManufacturer } from '#backend/catalogue';
import { manufacturerForm } from '../dialogs';
import './icons';
import { ManufacturerRowComponent } from './manufacturer-row.component';
import { Manufacturers } from './manufacturers';

/** Chooses the manufacturer of a part. The user can also add and rename manufacturers here. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonInput,
    IonToolbar,
    ListEndComponent,
    ManufacturerRowComponent,
    SearchBarComponent,
  ],
  templateUrl: './select-manufacturer.dialog.html',
})
export default class SelectManufacturerDialog {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly page = pageRef<{ selected?: PartManufacturer }, PartManufacturer>();
  readonly t = t;

  readonly manufacturers = new Manufacturers();
  /** The manufacturer that is being renamed. `name` is its new name. */
  readonly renamed = signal<PartManufacturer | undefined>(undefined);
  readonly name = signal('');

  constructor() {
    inject(AnalyticsService).trackView('SelectManufactureComponent');
  }

  add = userAction(async () => {
    await this.dialogs.open(manufacturerForm, { manufacturers: this.manufacturers });
  });

  toggleRenaming(partManufacturer: PartManufacturer): void {
    const isOpen = this.renamed()?.manufacturer_id === partManufacturer.manufacturer_id;
    this.renamed.set(isOpen ? undefined : partManufacturer);
    this.name.set(partManufacturer.manufacturer_name);
    if (!isOpen) afterNextRender(() => showField(this.host, 'name'), { injector: this.injector });
  }

  rename = userAction(async (partManufacturer: PartManufacturer) => {
    if (!this.name().trim()) return this.util.presentToast('Please enter manufacturer name');
    await this.manufacturers.rename(partManufacturer, this.name());
    this.renamed.set(undefined);
    await this.util.presentToast('Manufacturer updated successfully', 'done');
  });
}
