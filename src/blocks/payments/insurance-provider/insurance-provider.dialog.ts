import { Component, computed, ElementRef, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { EditedRecord } from '#core/typed/edited-record';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { showField } from '#shared/show-field';
import { CustomerService } from '#backend/customer.service';
import type { InsuranceCompany } from '#backend/customers';
import { insurerAddress } from '#rules/addresses/address';
import { AddressBlockComponent } from '#blocks/addresses/address-block.component';
import { isSaudi } from '#rules/customers/customer-form';
import { missingAddressPart } from '#rules/customers/customer-rules';

interface Params {
  /** The insurer to edit. Undefined for a new one. */
  insurer?: InsuranceCompany;
  /** The initial name of a new insurer. */
  name?: string;
  typed?: Partial<InsuranceCompany>;
}

@Component({
  imports: [AddressBlockComponent, FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, IonInput],
  template: `
    <app-header [headerTitle]="t('Insurance provider')" />
    <ion-content>
      @let form = insurer();
      <ion-card>
        <ion-input
          labelPlacement="stacked"
          [label]="t('Insurance company') + ' *'"
          [ngModel]="form.insurance_company_name"
          (ngModelChange)="set({ insurance_company_name: $event })"
        >
          @if (!form.id) {
            <ion-button slot="end" fill="clear" [attr.aria-label]="t('Choose')" (click)="chooseName()" [disabled]="chooseName.busy()">
              <ion-icon slot="icon-only" name="chevron-down" />
            </ion-button>
          }
        </ion-input>
        <ion-input
          labelPlacement="stacked"
          [label]="t('Address')"
          [ngModel]="form.insurance_company_address"
          (ngModelChange)="set({ insurance_company_address: $event })"
        />
        <app-address-block [address]="address()" (addressChange)="set(insurerAddress.in($event))" [required]="inSaudiArabia" />
        <div class="vm-fields">
          <ion-input
            labelPlacement="stacked"
            data-field="gstin"
            [label]="t('Tax no.') + (inSaudiArabia ? ' *' : '')"
            [ngModel]="form.insurance_company_gstin"
            (ngModelChange)="set({ insurance_company_gstin: $event })"
          />
          <ion-input
            labelPlacement="stacked"
            [label]="t('Group tax no.')"
            [ngModel]="form.insurance_company_group_gst_number"
            (ngModelChange)="set({ insurance_company_group_gst_number: $event })"
          />
        </div>
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Save & close') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class InsuranceProviderDialog {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly customers = inject(CustomerService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<Params, InsuranceCompany>();
  readonly t = t;

  readonly inSaudiArabia = isSaudi(this.storage.get('SYSTEM_COUNTRY'));
  private readonly garage_id = this.storage.garage.garage_id;
  private readonly edited = new EditedRecord<InsuranceCompany | undefined, InsuranceCompany>(this.page, {
    initial: this.page.params.insurer,
    read: () => this.readStored(),
    toForm: (stored) => ({
      garage_id: this.garage_id,
      insurance_company_name: this.page.params.name ?? '',
      insurance_company_country_code: this.inSaudiArabia ? 'SA' : undefined,
      ...stored,
    }),
    names: {
      withValue: {
        insurance_company_name: text('Insurance company'),
        ...insurerAddress.names,
        insurance_company_gstin: text('Tax no.'),
        insurance_company_group_gst_number: text('Group tax no.'),
      },
      withoutValue: { insurance_company_country_code: text('Country') },
    },
  });
  readonly insurer = this.edited.form;
  readonly address = computed(() => insurerAddress.of(this.insurer()));
  readonly insurerAddress = insurerAddress;

  constructor() {
    askWhileUnsaved(() => this.edited.typed());
    if (this.page.params.insurer) this.edited.refresh();
  }

  set(changes: Partial<InsuranceCompany>): void {
    this.edited.set(changes);
  }

  private async readStored(): Promise<InsuranceCompany | undefined> {
    const { insurer } = this.page.params;
    return insurer && ((await this.customers.getInsuranceProviders(this.garage_id)).find(({ id }) => id === insurer.id) ?? insurer);
  }

  /** Lets the user choose one of the insurers that are available to all garages. */
  chooseName = userAction(async () => {
    const insurers = await this.customers.getGenericInsuranceProviders();
    const names = insurers.map(({ insurance_company_name: name }) => ({ label: name, value: name }));
    const name = await this.util.choose('Insurance company', names, this.insurer().insurance_company_name);
    if (name) this.set({ insurance_company_name: name });
  });

  save = userAction(async () => {
    await this.edited.latest();
    const insurer = this.insurer();
    if (!insurer.insurance_company_name.trim()) return this.util.presentToast('Please select insurance company name');
    const missing = missingAddressPart({ address: this.address() }) ?? (!insurer.insurance_company_gstin?.trim() && 'gstin');
    if (this.inSaudiArabia && missing) {
      showField(this.host, missing);
      return this.util.presentToast('Fields marked * are mandatory. Please fill all mandatory fields.');
    }
    const { id } = insurer;
    const stored = await (id
      ? this.edited.trackSave(this.customers.updateInsuranceProvider({ ...insurer, id }))
      : this.customers.createInsuranceProvider(insurer));
    this.page.close(stored);
    await this.util.presentToast('Insurance company added successfully', 'done');
  });
}
