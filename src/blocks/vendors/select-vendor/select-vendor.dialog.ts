import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPickerComponent } from '#shared/list-picker.component';
import { reloadingList } from '#shared/paged-list';
import { type GarageVendor, VendorService } from '#backend/vendors';
import { vendorEditor } from '../dialogs';

interface Params {
  selectedVendor?: Partial<GarageVendor> | null;
  /**
   * A tap on a vendor returns it immediately, and a new vendor needs all details that the country requires. Otherwise, the user has to tap
   * "Apply", and a new vendor only needs a name.
   */
  closesOnTap?: boolean;
  /** The vendor is optional, so the user can clear the choice. */
  isAddNewExpense?: boolean;
  /** The dialog is used for a filter, so the user can neither clear the choice nor add vendors. */
  isAccount?: boolean;
  isHideAddNew?: boolean;
}

@Component({
  imports: [IonButton, IonFooter, IonIcon, ListPickerComponent],
  template: `
    <app-list-picker
      searchesBackend
      key="garage_vendor_id"
      label="vendor_name"
      [minChars]="3"
      [heading]="t('Select vendor')"
      [emptyText]="t('Vendors not found')"
      [list]="vendors"
      [(query)]="query"
      [chosenId]="chosen()?.garage_vendor_id"
      (choose)="choose($event)"
    >
      @if (page.params.isAddNewExpense && !page.params.isAccount) {
        <ion-button bar (click)="page.close(null)">{{ t('Clear') }}</ion-button>
      }
      <ion-footer>
        <div class="vm-foot vm-halves">
          @if (mayAdd) {
            <ion-button fill="outline" (click)="add()" [disabled]="add.busy()"
              ><ion-icon slot="start" name="add" />{{ t('Vendor') }}</ion-button
            >
          }
          @if (!page.params.closesOnTap) {
            <ion-button (click)="apply()">{{ t('Apply') }}</ion-button>
          }
        </div>
      </ion-footer>
    </app-list-picker>
  `,
})
export default class SelectVendorDialog {
  private readonly backend = inject(VendorService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<Params, GarageVendor | null>();
  readonly t = t;

  readonly mayAdd = !this.page.params.isHideAddNew && !this.page.params.isAccount;
  readonly chosen = signal(this.page.params.selectedVendor);
  readonly query = signal('');
  private readonly added = signal<GarageVendor[]>([]);
  readonly vendors = reloadingList(
    () => ({ name: this.query(), added: this.added() }),
    async (page, { name, added }) => {
      const { garage_vendors, last } = await this.backend.getGarageVendorsV2(this.garageId, name, page);
      const isAdded = ({ garage_vendor_id: id }: GarageVendor) => added.some(({ garage_vendor_id }) => garage_vendor_id === id);
      // new vendors come first, so that the user sees them
      const rows = name ? garage_vendors : [...(page ? [] : added), ...garage_vendors.filter((vendor) => !isAdded(vendor))];
      return { rows, last };
    },
    'garage_vendor_id',
  );

  choose(vendor: GarageVendor): void {
    if (this.page.params.closesOnTap) this.page.close(vendor);
    else this.chosen.set(vendor);
  }

  /** Returns the vendor from the list if it is there, because the one that the caller passed may be outdated. */
  apply(): void {
    const id = this.chosen()?.garage_vendor_id;
    const vendor = this.vendors.rows().find(({ garage_vendor_id }) => garage_vendor_id === id) ?? this.chosen();
    if (id) this.page.close(vendor as GarageVendor);
    else void this.util.presentToast('Please select vendor to continue');
  }

  add = userAction(async () => {
    const vendor = await this.dialogs.open(vendorEditor, { name: this.query(), isQuick: !this.page.params.closesOnTap });
    if (!vendor) return;
    this.chosen.set(vendor);
    this.query.set('');
    this.added.update((added) => [vendor, ...added]);
  });
}
