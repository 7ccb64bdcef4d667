import {
  afterNextRender,
  booleanAttribute,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction, ReportedError } from '#core/backend/busy';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { StorageService } from '#core/session/session';
import { changedMembers } from '#core/typed/changed-members';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { showField } from '#shared/show-field';
import { CustomerService } from '#backend/customer.service';
import type { CustomerCredit, CustomerData } from '#backend/customers';
import { toGarageProperties } from '#backend/garage-properties';
import { capitalizeName, newCustomer } from '#rules/customers/customer-form';
import { CustomerFormComponent } from '../customer-form.component';
import type { Registration } from '#rules/registration/registration';
import { saveCustomer } from '#rules/registration/save-registration';
import { CreditTermsComponent } from '../customer-credit/credit-terms.component';
import { quickError } from './quick-error';

/** Adds a customer without a vehicle while the user is choosing a customer. Fills a dialog, or temporarily replaces its list. */
@Component({
  selector: 'app-quick-customer',
  imports: [
    CreditTermsComponent,
    CustomerFormComponent,
    FormsModule,
    HeaderComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonItem,
    IonToggle,
  ],
  styles: ':host { display: contents }',
  template: `
    <app-header [headerTitle]="t('Add new customer')" [leave]="cancel" />
    <ion-content [attr.inert]="add.busy() ? '' : null">
      <app-customer-form [form]="registration().customer" (formChange)="keep({ customer: $event })" [switches]="switches" short />
      <ion-card>
        <ion-item>
          <ion-toggle [(ngModel)]="hasCredit">{{ t('Enable credit') }}</ion-toggle>
        </ion-item>
        @if (hasCredit()) {
          <app-credit-terms [(terms)]="terms" />
        }
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot vm-halves">
        @if (embedded()) {
          <ion-button data-leaves fill="outline" (click)="cancel()">{{ t('Cancel') }}</ion-button>
        }
        <ion-button (click)="add()" [disabled]="add.busy()">{{ t('Add customer') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export class QuickCustomerComponent {
  private readonly backend = inject(CustomerService);
  private readonly util = inject(UtilService);
  private readonly injector = inject(Injector);
  private readonly storage = inject(StorageService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly fields = viewChild.required(CustomerFormComponent);
  readonly t = t;

  /** The name or number that the user has searched for without a result. */
  readonly name = input('');
  readonly number = input('');
  /** Temporarily replaces a list, so there is a button to return to it. */
  readonly embedded = input(false, { transform: booleanAttribute });
  readonly added = output<CustomerData>();
  readonly cancelled = output();

  private readonly place = { country: this.storage.get('SYSTEM_COUNTRY')!, garage: this.storage.garage };
  /** The garage's mandatory fields are only required when the first vehicle is added. */
  readonly switches = toGarageProperties([]);
  private readonly untouched = computed(() => ({
    customer: { ...newCustomer(this.place.country, capitalizeName(this.name())), mobile_number: this.number() },
  }));
  readonly registration = linkedSignal<Pick<Registration, 'customer' | 'storedCustomer' | 'sentAs'>>(this.untouched);
  readonly hasCredit = signal(false);
  readonly terms = signal<Partial<CustomerCredit>>({});

  constructor() {
    const isTyped = () => Object.keys(changedMembers(this.registration().customer, this.untouched().customer)).length > 0;
    askBeforeLosing(() => [isTyped(), this.terms()]);
  }

  keep(changes: Partial<ReturnType<typeof this.registration>>): void {
    this.registration.update((registration) => ({ ...registration, ...changes }));
  }

  readonly cancel = () => this.cancelled.emit();

  add = userAction(async () => {
    const error = quickError(this.registration().customer, this.place.country, this.hasCredit() ? this.terms() : undefined);
    if (error) {
      this.fields().reveal(error.field);
      afterNextRender(() => showField(this.host, error.field), { injector: this.injector });
      return this.util.presentToast(error.message);
    }
    const isSaved = await saveCustomer({
      backend: this.backend,
      place: this.place,
      registration: this.registration,
      keep: (changes) => this.keep(changes),
      link: async () => void (await this.util.presentToast('This customer already exists')),
    });
    if (!isSaved) return;
    const customer = this.registration().storedCustomer!;
    const hasTerms = !this.hasCredit() || (await this.grantCredit(customer));
    this.added.emit(customer);
    if (hasTerms) await this.util.presentToast('Customer added successfully', 'done');
    else await this.util.presentToast("The customer was added, but without credit. You can grant it on the customer's page.");
  });

  private async grantCredit({ user_id: customer_id }: CustomerData): Promise<boolean> {
    const { garage_id } = this.place.garage;
    const terms = { part_discount: 0, service_discount: 0, ...this.terms(), enabled: true, customer_id, garage_id };
    try {
      return !!(await this.backend.createCustomerCredit(terms));
    } catch (error) {
      if (error instanceof ReportedError) return false;
      throw error;
    }
  }
}
