import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { guard } from '../../../app/core/busy';
import { pageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { CustomerService } from '../../../backend/customer.service';
import type { CustomerCredit, CustomerData } from '../../../backend/customers';
import { CreditTermsComponent } from './credit-terms.component';

/** Credit is granted, changed and taken back here. */
@Component({
  imports: [CreditTermsComponent, HeaderComponent, IonButton, IonCard, IonContent, IonFooter],
  template: `
    <app-header [headerTitle]="t('Credit Settings')">
      @if (enabled() && !isOpen()) {
        <ion-button (click)="isOpen.set(true)">{{ t('Edit') }}</ion-button>
      }
    </app-header>
    <ion-content>
      @if (stored()) {
        <ion-card>
          <button class="vm-pick" role="switch" [attr.aria-checked]="enabled()" (click)="turn()" [disabled]="turn.busy()">
            <b>{{ t('Credit') }}</b><span class="vm-chip">{{ t(enabled() ? 'On' : 'Off') }}</span>
          </button>
        </ion-card>
      }
      @if (enabled() || isOpen()) {
        <ion-card><app-credit-terms [terms]="terms()" (termsChange)="typed.set($event)" [readonly]="!isOpen()" /></ion-card>
      }
    </ion-content>
    @if (isOpen()) {
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('SAVE') }}</ion-button>
        </div>
      </ion-footer>
    }
  `,
})
export default class CustomerCreditDialog {
  private readonly customers = inject(CustomerService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  readonly page = pageRef<{ customerData: CustomerData }, CustomerCredit>();
  readonly t = t;

  /** Undefined until it is known. */
  readonly stored = signal<Partial<CustomerCredit> | undefined>(undefined);
  readonly enabled = computed(() => !!this.stored()?.enabled);
  readonly isOpen = signal(false);
  readonly typed = signal<Partial<CustomerCredit>>({});
  readonly terms = computed(() => ({ part_discount: 0, service_discount: 0, ...this.stored(), ...this.typed() }));

  constructor() {
    const { customerData } = this.page.params;
    void guard(async () => this.stored.set(await this.customers.customerCredit(customerData!.user_id)))();
  }

  turn = guard(async () => {
    const question = this.enabled() ? text('Are you sure want to Disable credit') : text('Are you sure want to enable credit');
    if (!(await this.util.confirm('Confirmation', question, 'Agree'))) return;
    if (!this.enabled()) return this.isOpen.set(true);
    await this.send({ ...this.stored(), enabled: false });
  });

  save = guard(async () => {
    const { credit_limit, duration } = this.terms();
    if (!credit_limit || !duration) return this.util.presentToast('Please Enter Mandatory Field');
    await this.send({ ...this.terms(), enabled: true });
  });

  private async send(terms: Partial<CustomerCredit>): Promise<void> {
    const { user_id: customer_id } = this.page.params.customerData!;
    const credit = { part_discount: 0, service_discount: 0, ...terms, customer_id, garage_id: this.garageId };
    const { customer_credit_id: id } = credit;
    this.page.close(await (id ? this.customers.updateCustomerCredit(id, credit) : this.customers.createCustomerCredit(credit)));
  }
}
