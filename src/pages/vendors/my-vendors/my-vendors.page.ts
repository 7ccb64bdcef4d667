import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction, succeeds } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { type PromptField, UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { type CreateVendorRequest, type GarageVendor, VendorService } from '#backend/vendors';
import { internationalNumberError } from '#rules/customers/phone-number';
import '../icons';
import { vendorFormDialog, type VendorFormParams } from '../vendor-form-dialog';

type QuickVendor = Partial<Record<'vendor_name' | 'phone' | 'email' | 'tax_number' | 'address' | 'pan', string>>;

@Component({
  imports: [IonButton, IonIcon, ListPageComponent],
  styles: `
    .vm-tap .vm-icon {
      transition: rotate 0.2s;
    }
    [aria-expanded='true'] .vm-icon {
      rotate: 180deg;
    }
  `,
  templateUrl: './my-vendors.page.html',
})
export default class MyVendorsPage {
  private readonly backend = inject(VendorService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly garageId = this.storage.garage.garage_id;
  private readonly page = pageRef<PageParams['MyVendorsPage'] & VendorFormParams>();
  private readonly openForm = vendorFormDialog(this.page);
  readonly t = t;

  readonly query = signal('');
  readonly list = reloadingList(
    this.query,
    async (page, name) => {
      const { garage_vendors: rows, last } = await this.backend.getGarageVendorsV2(this.garageId, name, page);
      return { rows, last };
    },
    'garage_vendor_id',
  );
  /** The id of the vendor whose details are shown. */
  readonly openId = signal<number | undefined>(undefined);

  constructor() {
    const { isAddVendor, editing } = this.page.params;
    if (isAddVendor) void this.addQuickly();
    else if (editing?.vendor_data) void this.edit(editing.vendor_data, editing.typed);
    else if (editing) void this.add(editing.typed);
  }

  private hasBeenShown = false;
  /** Updates the list, since vendors can also be edited on the page with their account. */
  ionViewWillEnter(): void {
    if (this.hasBeenShown) void this.list.refresh();
    this.hasBeenShown = true;
  }

  detailsOf({ address, tax_number, pan }: GarageVendor) {
    const details = [
      { label: text('Address'), value: address },
      { label: text('Tax no.'), value: tax_number },
      { label: text('PAN'), value: pan },
    ];
    return details.filter(({ value }) => value);
  }

  toggle({ garage_vendor_id: id }: GarageVendor): void {
    this.openId.update((open) => (open === id ? undefined : id));
  }

  open = userAction((vendor_data: GarageVendor) => this.navigation.push('VendorPurchaseDetailsPage', { vendor_data }));

  add = userAction(async (typed?: Partial<CreateVendorRequest>) => {
    if (await this.openForm(undefined, typed)) this.showAll();
  });

  edit = userAction(async (vendor_data: GarageVendor, typed?: Partial<CreateVendorRequest>) => {
    const saved = await this.openForm(vendor_data, typed);
    this.list.replace(
      ({ garage_vendor_id }) => garage_vendor_id === saved?.garage_vendor_id,
      () => saved,
    );
  });

  /** Adds a vendor for a purchase that the user is entering. If the vendor can't be saved, the dialog opens again with the same input. */
  private readonly addQuickly = userAction(async () => {
    const country = String(this.storage.get('SYSTEM_COUNTRY')?.phone_code ?? '');
    const nameError = (name: string) => (name.trim() ? undefined : text('Vendor name should not be empty'));
    let typed: QuickVendor | undefined = {};
    do {
      const fields: Record<keyof QuickVendor, PromptField> = {
        vendor_name: { placeholder: text('Name*'), value: typed.vendor_name, check: nameError },
        phone: { placeholder: text('Phone'), value: typed.phone, check: (phone) => phone && internationalNumberError(phone, country) },
        email: { placeholder: text('Email'), value: typed.email },
        tax_number: { placeholder: text('Tax no.'), value: typed.tax_number },
        address: { placeholder: text('Address'), value: typed.address },
        pan: { placeholder: text('PAN'), value: typed.pan },
      };
      typed = await this.util.fill('Add vendor', fields, 'Save', 'Enter vendor details');
      // the dialog doesn't open again after a reload
      if (!typed) return this.page.keep({ isAddVendor: false });
    } while (!(await succeeds(this.create(typed))));
    this.page.keep({ isAddVendor: false });
    this.showAll();
    await this.util.presentToast('Vendor added successfully', 'done');
  });

  private async create({ vendor_name = '', ...typed }: QuickVendor): Promise<void> {
    const filledFields = Object.fromEntries(Object.entries(typed).filter(([, value]) => value));
    await this.backend.createGarageVendor({ ...filledFields, vendor_name: vendor_name.trim(), garage_id: this.garageId });
  }

  private showAll(): void {
    if (this.query()) this.query.set('');
    else void this.list.reload({ keepRows: true });
  }
}
