import { afterNextRender, Component, computed, ElementRef, inject, Injector, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { EditedRecord } from '#core/typed/edited-record';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { showField } from '#shared/show-field';
import { CustomerService } from '#backend/customer.service';
import { toGarageProperties } from '#backend/garage-properties';
import { type CustomerForm, customerForm, unflatten, identityRequest, flatten, updateRequest } from '#rules/customers/customer-form';
import { CustomerFormComponent } from '#blocks/customers/customer-form.component';
import { businessError, CUSTOMER_NAMES, mobileError } from '#rules/customers/customer-rules';
import { nationalNumber } from '#rules/customers/phone-number';

/** Edits the data of a customer. */
@Component({
  imports: [CustomerFormComponent, HeaderComponent, IonButton, IonContent, IonFooter],
  template: `
    <app-header [headerTitle]="t('Customer info')" />
    @if (edited) {
      <ion-content>
        <app-customer-form [keepsCountry]="true" [form]="form()!" (formChange)="edited.set(linesOf($event))" [switches]="switches" />
      </ion-content>
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
        </div>
      </ion-footer>
    }
  `,
})
export default class CustomerInfoPage {
  private readonly customers = inject(CustomerService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly fields = viewChild(CustomerFormComponent);
  readonly page = pageRef<PageParams['CustomerInfoPage']>();
  readonly t = t;

  private readonly country = this.storage.get('SYSTEM_COUNTRY')!;
  /** Fields that are mandatory for new customers are optional for existing ones. */
  readonly switches = toGarageProperties([]);
  private readonly customer = this.page.params.customer_data;
  readonly edited =
    this.customer &&
    new EditedRecord(this.page, {
      initial: this.customer,
      read: () => this.customers.getCustomerById(this.customer!.user_id),
      toForm: (customer) => flatten(customerForm(customer, this.country)),
      names: CUSTOMER_NAMES,
    });
  readonly form = computed(() => this.edited && unflatten(this.edited.form()));
  readonly linesOf = flatten;

  constructor() {
    askBeforeLeaving(
      async () =>
        !this.edited?.typed() ||
        (await this.util.confirm('Customer not saved', 'Do you want to continue without saving your changes?', 'Yes', 'Cancel', true)),
    );
  }

  ionViewWillEnter(): void {
    this.edited?.refresh();
  }

  save = userAction(async () => {
    const edited = this.edited!;
    const { user_id, mobile_number, updated_at } = await edited.latest();
    const form = unflatten(edited.form());
    const identity = identityRequest(form);
    const { primary_phone } = identity;
    const error = this.error(form, primary_phone !== mobile_number);
    if (error) return this.refuse(error.message, error.field);
    if (primary_phone !== mobile_number && (await this.isTaken(primary_phone, user_id)))
      return this.util.alert('Cannot update this info.', 'This mobile number is already attached to an existing customer');
    const request = { ...updateRequest(form), ...identity, updated_at };
    edited.markSaved(await edited.trackSave(this.customers.updateCustomerDetail(request, user_id)));
    this.page.close();
    await this.util.presentToast('Updated successfully', 'done');
  });

  /** The first invalid field. The stored phone number is accepted if the user hasn't changed it. */
  private error(form: CustomerForm, hasNewNumber: boolean): { message: string; field: string } | undefined {
    if (!form.display_name.trim()) return { message: text('Please enter customer name'), field: 'display_name' };
    if (!nationalNumber(form.mobile_number, form.phone_code))
      return { message: text('Please enter mobile number'), field: 'mobile_number' };
    const mobile = hasNewNumber ? mobileError(form, this.country) : undefined;
    if (mobile) return { message: mobile, field: 'mobile_number' };
    return businessError(form, this.country);
  }

  private async refuse(message: string, field: string): Promise<void> {
    this.fields()!.reveal(field);
    afterNextRender(() => showField(this.host, field), { injector: this.injector });
    await this.util.presentToast(message);
  }

  /** Whether another customer of the garage has this number. */
  private async isTaken(phone: string, ownId: number): Promise<boolean> {
    const { garage_id } = this.storage.garage;
    const { customer_list } = await this.customers.getGarageCustomerV2(garage_id, { phone });
    return customer_list.some(({ user_id }) => user_id !== ownId);
  }
}
