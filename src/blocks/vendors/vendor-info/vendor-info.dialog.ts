import { Component, computed, ElementRef, inject, viewChild } from '@angular/core';
import { FormsModule, NgModel } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { EditedRecord } from '#core/typed/edited-record';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { showField } from '#shared/show-field';
import { type CreateVendorRequest, type GarageVendor, VendorService } from '#backend/vendors';
import { vendorAddress } from '#rules/addresses/address';
import { AddressBlockComponent } from '#blocks/addresses/address-block.component';
import { isSaudi } from '#rules/customers/customer-form';
import { internationalNumberError } from '#rules/customers/phone-number';
import { newVendor, VENDOR_NAMES, vendorError, vendorRequest } from './vendor-form';

interface Params {
  /** The vendor to edit. Undefined for a new one. */
  vendor_data?: GarageVendor;
  /** The initial name of a new vendor. */
  name?: string;
  /** The user is entering a purchase, so the name is enough. */
  isQuick?: boolean;
  /** Unsaved input from before a reload. */
  typed?: Partial<CreateVendorRequest>;
  /** Lets the page store the unsaved input, because a dialog can't. */
  keep?: (typed: Partial<CreateVendorRequest> | undefined) => void;
}

@Component({
  imports: [AddressBlockComponent, FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonInput],
  templateUrl: './vendor-info.dialog.html',
})
export default class VendorInfoDialog {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly backend = inject(VendorService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<Params, GarageVendor>();
  readonly t = t;

  readonly inSaudiArabia = isSaudi(this.storage.get('SYSTEM_COUNTRY'));
  private readonly phoneCode = String(this.storage.get('SYSTEM_COUNTRY')?.phone_code ?? '');
  private readonly stored = this.page.params.vendor_data;
  private readonly garageId = this.storage.garage.garage_id;
  private readonly edited = new EditedRecord<GarageVendor | undefined, CreateVendorRequest>(
    { params: this.page.params, keep: ({ typed }) => this.page.params.keep?.(typed) },
    {
      initial: this.stored,
      read: () => this.readStored(),
      toForm: (vendor) => (vendor ? vendorRequest(vendor) : newVendor(this.garageId, this.inSaudiArabia, this.page.params.name)),
      names: VENDOR_NAMES,
    },
  );
  readonly vendor = this.edited.form;
  readonly address = computed(() => vendorAddress.of(this.vendor()));
  readonly vendorAddress = vendorAddress;
  private readonly name = viewChild.required('name', { read: NgModel });

  constructor() {
    askWhileUnsaved(() => this.edited.typed());
    if (this.stored) this.edited.refresh();
  }

  private async readStored(): Promise<GarageVendor | undefined> {
    if (!this.stored) return undefined;
    const { garage_vendors } = await this.backend.getGarageVendorsV2(this.garageId, undefined, 0, [this.stored.garage_vendor_id]);
    return garage_vendors[0] ?? this.stored;
  }

  set(changes: Partial<CreateVendorRequest>): void {
    this.edited.set(changes);
  }

  /** An unchanged stored number isn't checked, so that it never prevents the user from saving. */
  private phoneError({ phone }: CreateVendorRequest) {
    const message = phone && phone !== this.stored?.phone ? internationalNumberError(phone, this.phoneCode) : undefined;
    return message && { field: 'phone', message };
  }

  save = userAction(async () => {
    const { isQuick = false } = this.page.params;
    const stored = await this.edited.latest();
    const vendor = this.vendor();
    const error = vendorError(vendor, this.inSaudiArabia && !isQuick) ?? this.phoneError(vendor);
    if (error) {
      this.name().control.markAsTouched();
      showField(this.host, error.field);
      return this.util.presentToast(error.message);
    }
    const sent = { ...vendor, vendor_name: vendor.vendor_name.trim() };
    const saved = await (stored
      ? this.edited.trackSave(this.backend.updateGarageVendor({ ...sent, updated_at: stored.updated_at }, stored.garage_vendor_id))
      : this.backend.createGarageVendor(sent));
    this.page.close(saved);
    await this.util.presentToast(stored ? 'Vendor updated successfully' : 'Vendor created successfully', 'done');
  });
}
