import { Component, computed, ElementRef, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { userAction } from '#core/backend/busy';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { EditedRecord } from '#core/typed/edited-record';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { showField } from '#shared/show-field';
import { CustomerService } from '#backend/customer.service';
import type { CustomerCredit, CustomerData } from '#backend/customers';
import { CREDIT_NAMES, CreditTermsComponent } from '#blocks/customers/customer-credit/credit-terms.component';
import { creditDiscountError } from '#rules/customers/customer-rules';

type Terms = Pick<CustomerCredit, 'credit_limit' | 'duration' | 'part_discount' | 'service_discount'>;

/** Grants, changes or removes a customer's credit. */
@Component({
  imports: [CreditTermsComponent, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('Credit settings')">
      @if (enabled() && !isOpen()) {
        <ion-button (click)="isOpen.set(true)">{{ t('Edit') }}</ion-button>
      }
    </app-header>
    <ion-content>
      @if (loaded.rows().length && !(enabled() && isOpen())) {
        <ion-card>
          <button class="vm-pick" role="switch" [attr.aria-checked]="enabled()" (click)="toggle()" [disabled]="toggle.busy()">
            <b>{{ t('Credit') }}</b><span class="vm-chip">{{ t(enabled() ? 'On' : 'Off') }}</span>
          </button>
        </ion-card>
      }
      @if (enabled() || isOpen()) {
        <ion-card
          ><app-credit-terms [terms]="terms()" [granted]="stored()" (termsChange)="edited.set($event)" [readonly]="!isOpen()"
        /></ion-card>
      }
      <app-list-end [list]="loaded" emptyText="" />
    </ion-content>
    @if (isOpen()) {
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="save()" [disabled]="save.busy() || !canSave()">{{ t('Save') }}</ion-button>
        </div>
      </ion-footer>
    }
  `,
})
export default class CustomerCreditDialog {
  private readonly customers = inject(CustomerService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly page = pageRef<{ customerData: CustomerData; typed?: Partial<Terms> }, CustomerCredit>();
  private readonly customerId = this.page.params.customerData!.user_id;
  readonly t = t;

  readonly edited = new EditedRecord<Partial<CustomerCredit>, Terms>(this.page, {
    initial: {},
    read: () => this.customers.customerCredit(this.customerId),
    toForm: ({ credit_limit, duration, part_discount = 0, service_discount = 0 }) => ({
      credit_limit,
      duration,
      part_discount,
      service_discount,
    }),
    names: CREDIT_NAMES,
  });
  readonly loaded = singlePageList(async () => [await this.edited.load()]);
  /** Empty if the customer has no credit. */
  readonly stored = this.edited.record;
  readonly enabled = computed(() => !!this.stored().enabled);
  /** Whether the terms can be edited. If a colleague removes the credit, the user has to switch it on again first. */
  readonly isOpen = linkedSignal<boolean, boolean>({
    source: this.enabled,
    computation: (enabled, previous) => enabled && !!previous?.value,
  });
  readonly terms = this.edited.form;
  readonly canSave = computed(() => this.enabled() || !!this.terms().credit_limit);

  constructor() {
    askWhileUnsaved(() => this.edited.typed());
    void this.loaded.reload();
  }

  toggle = userAction(async () => {
    const question = this.enabled() ? text('Are you sure you want to disable credit?') : text('Are you sure you want to enable credit?');
    if (!(await this.util.confirm('Confirmation', question, 'Agree'))) return;
    if (!this.enabled()) return this.isOpen.set(true);
    await this.edited.latest();
    await this.store(false);
  });

  save = userAction(async () => {
    await this.edited.latest();
    if (!this.isOpen()) return this.util.presentToast('A colleague has changed this');
    const terms = this.terms();
    if (!terms.credit_limit || !terms.duration) return this.util.presentToast('Please enter mandatory field');
    const error = creditDiscountError(terms);
    if (error) {
      showField(this.host, error.field);
      return this.util.presentToast(error.message);
    }
    await this.store(true);
    void this.util.presentToast('Saved', 'done');
  });

  private async store(enabled: boolean): Promise<void> {
    const { customer_credit_id } = this.stored();
    const credit = { ...this.stored(), ...this.terms(), enabled, customer_id: this.customerId, garage_id: this.garageId };
    const saving = this.enabled()
      ? this.customers.updateCustomerCredit(customer_credit_id!, credit)
      : // also for a customer whose credit was removed
        this.customers.createCustomerCredit(credit);
    this.page.close(await this.edited.trackSave(saving));
  }
}
