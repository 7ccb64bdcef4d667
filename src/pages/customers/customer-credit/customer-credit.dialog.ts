import { Component, computed, ElementRef, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { guard } from '#core/backend/busy';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { isOutdated } from '#core/backend/changed-meanwhile';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { wholeList } from '#shared/paged-list';
import { showField } from '#shared/show-field';
import { CustomerService } from '#backend/customer.service';
import type { CustomerCredit, CustomerData } from '#backend/customers';
import { CreditTermsComponent } from '#blocks/customers/customer-credit/credit-terms.component';
import { creditDiscountFault } from '#rules/customers/customer-rules';

/** Credit is granted, changed and taken back here. */
@Component({
  imports: [CreditTermsComponent, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('Credit Settings')">
      @if (enabled() && !isOpen()) {
        <ion-button (click)="isOpen.set(true)">{{ t('Edit') }}</ion-button>
      }
    </app-header>
    <ion-content>
      @if (stored() && !(enabled() && isOpen())) {
        <ion-card>
          <button class="vm-pick" role="switch" [attr.aria-checked]="enabled()" (click)="turn()" [disabled]="turn.busy()">
            <b>{{ t('Credit') }}</b><span class="vm-chip">{{ t(enabled() ? 'On' : 'Off') }}</span>
          </button>
        </ion-card>
      }
      @if (enabled() || isOpen()) {
        <ion-card
          ><app-credit-terms [terms]="terms()" [granted]="stored()" (termsChange)="typed.set($event)" [readonly]="!isOpen()"
        /></ion-card>
      }
      <app-list-end [list]="answer" emptyText="" />
    </ion-content>
    @if (isOpen()) {
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="save()" [disabled]="save.busy() || !canSave()">{{ t('SAVE') }}</ion-button>
        </div>
      </ion-footer>
    }
  `,
})
export default class CustomerCreditDialog {
  private readonly customers = inject(CustomerService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly page = pageRef<{ customerData: CustomerData }, CustomerCredit>();
  private readonly customerId = this.page.params.customerData!.user_id;
  readonly t = t;

  readonly answer = wholeList(async () => [await this.customers.customerCredit(this.customerId)]);
  /** The stored credit. Undefined until it is known, without members when there is none. */
  readonly stored = computed(() => this.answer.rows()[0]);
  readonly enabled = computed(() => !!this.stored()?.enabled);
  readonly isOpen = signal(false);
  readonly typed = signal<Partial<CustomerCredit>>({});
  readonly terms = computed(() => ({ part_discount: 0, service_discount: 0, ...this.stored(), ...this.typed() }));
  readonly canSave = computed(() => this.enabled() || !!this.terms().credit_limit);

  constructor() {
    askBeforeLosing(this.typed);
    void this.answer.reload();
  }

  turn = guard(async () => {
    const question = this.enabled() ? text('Are you sure want to Disable credit') : text('Are you sure want to enable credit');
    if (!(await this.util.confirm('Confirmation', question, 'Agree'))) return;
    if (this.enabled()) await this.update({ ...this.stored(), enabled: false });
    else this.isOpen.set(true);
  });

  save = guard(async () => {
    const terms = this.terms();
    if (!terms.credit_limit || !terms.duration) return this.util.presentToast('Please Enter Mandatory Field');
    const fault = creditDiscountFault(terms);
    if (fault) {
      showField(this.host, fault.field);
      return this.util.presentToast(fault.message);
    }
    if (this.enabled()) await this.update(terms);
    // also for a customer who had credit before
    else this.page.close(await this.customers.createCustomerCredit(this.creditOf({ ...terms, enabled: true })));
    void this.util.presentToast('Saved', 'done');
  });

  private async update(terms: Partial<CustomerCredit>): Promise<void> {
    try {
      this.page.close(await this.customers.updateCustomerCredit(this.stored()!.customer_credit_id!, this.creditOf(terms)));
    } catch (error) {
      if (isOutdated(error)) void this.answer.reload({ keepRows: true });
      throw error;
    }
  }

  private creditOf(terms: Partial<CustomerCredit>): CustomerCredit {
    return { part_discount: 0, service_discount: 0, ...terms, customer_id: this.customerId, garage_id: this.garageId };
  }
}
