import { afterNextRender, Component, computed, ElementRef, inject, Injector, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '../../../app/core/analytics';
import { guard } from '../../../app/core/busy';
import { DialogService } from '../../../app/core/dialogs';
import { pageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { matching, wholeList } from '../../../app/shared/paged-list';
import { SearchBarComponent } from '../../../app/shared/search-bar.component';
import { showField } from '../../../app/shared/show-field';
import type { PartManufacturer } from '../../../backend/catalogue';
import { GarageInventoryService } from '../../../backend/garage-inventory.service';
import { manufacturerForm } from '../dialogs';
import './icons';

/** Who makes a part. The garage keeps the list itself: here it also grows, and its names are put right. */
@Component({
  imports: [
    ...[FormsModule, HeaderComponent, IonButton, IonContent, IonIcon, IonInput, IonToolbar],
    ...[ListEndComponent, SearchBarComponent],
  ],
  styles: `
    .row {
      display: flex;
      align-items: center;
    }
  `,
  templateUrl: './select-manufacturer.dialog.html',
})
export default class SelectManufacturerDialog {
  private readonly backend = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly garageId = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  readonly page = pageRef<{ selected?: PartManufacturer }, PartManufacturer>();
  readonly t = t;

  readonly manufacturers = wholeList(() => this.backend.getManufacturers(this.garageId));
  readonly sought = signal('');
  readonly shown = computed(() => matching(this.manufacturers.rows(), this.sought(), (one) => one.manufacturer_name));
  /** The one whose name is being changed, and its new name. */
  readonly renamed = signal<PartManufacturer | undefined>(undefined);
  readonly name = signal('');

  constructor() {
    inject(AnalyticsService).trackView('SelectManufactureComponent');
    void this.manufacturers.reload();
  }

  /** All of them: under its new name one may not fit what was searched for. */
  private showAll(): void {
    this.sought.set('');
    void this.manufacturers.reload({ keepRows: true });
  }

  add = guard(async () => {
    await this.dialogs.open(manufacturerForm, {});
    this.showAll();
  });

  turnRenaming(one: PartManufacturer): void {
    const isOpen = this.renamed()?.manufacturer_id === one.manufacturer_id;
    this.renamed.set(isOpen ? undefined : one);
    this.name.set(one.manufacturer_name);
    if (!isOpen) afterNextRender(() => showField(this.host, 'name'), { injector: this.injector });
  }

  rename = guard(async ({ manufacturer_id, garage_id, active, is_generic }: PartManufacturer) => {
    const manufacturer_name = this.name();
    if (!manufacturer_name.trim()) return this.util.presentToast('Please enter manufacturer name');
    await this.backend.updateManufacturer({ manufacturer_name, garage_id, active, is_generic }, manufacturer_id!);
    this.renamed.set(undefined);
    this.showAll();
    await this.util.presentToast('Manufacturer Updated successfully', 'done');
  });
}
