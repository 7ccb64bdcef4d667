import { booleanAttribute, Component, computed, inject, input, linkedSignal, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { toCapitals } from '#core/words/text';
import { t } from '#core/words/translation';
import { validateEmailAddressCommaSeprate } from '#core/words/validation';
import { CheckDirective } from '#shared/check.directive';
import { RewriteDirective } from '#shared/rewrite.directive';
import type { GarageProperties } from '#backend/garage-properties';
import { addressSearch, tagPicker } from './dialogs';
import { AddressBlockComponent } from '#blocks/addresses/address-block.component';
import '#blocks/addresses/icons';
import { CountriesService } from './countries.service';
import { capitalizeName, type CustomerForm, isSaudi } from '#rules/customers/customer-form';
import { ADDRESS_LINE, DETAILS, EMAIL, isMandatory, mobileError, needsMore, isInCollapsedPart } from '#rules/customers/customer-rules';
import './icons';

/** The details of a customer. Used for new orders and on the pages of customers. */
@Component({
  selector: 'app-customer-form',
  imports: [
    AddressBlockComponent,
    CheckDirective,
    RewriteDirective,
    FormsModule,
    IonButton,
    IonCard,
    IonIcon,
    IonInput,
    IonItem,
    IonToggle,
  ],
  templateUrl: './customer-form.component.html',
})
export class CustomerFormComponent {
  private readonly dialogs = inject(DialogService);
  private readonly countries = inject(CountriesService);
  readonly systemCountry = inject(StorageService).get('SYSTEM_COUNTRY')!;
  readonly t = t;

  readonly form = model.required<CustomerForm>();
  /** Defines which fields are mandatory in this garage. */
  readonly switches = input.required<GarageProperties>();
  /** The customer is stored, so name, number and category can't be changed. */
  readonly stored = input(false);
  /** Validates the email field. By default, it may contain several addresses. */
  readonly isEmail = input(validateEmailAddressCommaSeprate);
  /** Whether the address keeps its country when the user switches off that the customer is a business. */
  readonly keepsCountry = input(false);
  /** Shows only the fields that identify the customer and those for the bill. */
  readonly short = input(false, { transform: booleanAttribute });

  private readonly isExpandedFirst = computed(() => this.form().isBusiness || needsMore(this.switches()));
  readonly more = linkedSignal(() => this.isExpandedFirst());

  readonly email = EMAIL;
  readonly addressLine = ADDRESS_LINE;
  readonly details = computed(() => DETAILS.filter(({ name }) => !this.short() || name === 'gst' || name === 'group_gst_number'));
  readonly isSaudi = isSaudi;
  readonly capitalizeName = capitalizeName;
  readonly capitals = toCapitals;
  readonly asTyped = (typed: string) => typed;
  readonly mobileError = computed(() => mobileError(this.form(), this.systemCountry));
  readonly isMobileNumber = (mobile_number: string) => this.stored() || !mobileError({ ...this.form(), mobile_number }, this.systemCountry);
  label = (field: typeof EMAIL | typeof ADDRESS_LINE | (typeof DETAILS)[number]) =>
    t(field.label) + (isMandatory(field, this.switches()) || (field.name === 'gst' && this.isSaudiBusiness()) ? ' *' : '');
  readonly isSaudiBusiness = computed(() => this.form().isBusiness && isSaudi(this.systemCountry));

  set<K extends keyof CustomerForm>(name: K, value: CustomerForm[K]): void {
    this.form.update((form) => ({ ...form, [name]: value }));
  }

  /** Expands the form if the field is in its collapsed part. */
  reveal(name: string): void {
    if (isInCollapsedPart(name)) this.more.set(true);
  }

  setBusiness(isBusiness: boolean): void {
    const { address, phone_code } = this.form();
    const previous = isBusiness || this.keepsCountry() ? address.country_code : '';
    const country_code = previous || (isBusiness ? this.countries.byPhoneCode(phone_code)?.country_code : '');
    this.form.update((form) => ({ ...form, isBusiness, address: { ...address, country_code } }));
  }

  chooseTag = userAction(async () => {
    const tag = await this.dialogs.open(tagPicker, { selectedTag: this.form().tag });
    if (tag) this.set('tag', tag);
  });

  findOnMap = userAction(async () => {
    const { line: address, geo_coordinates } = this.form().address;
    const place = await this.dialogs.open(addressSearch, { address, geo_coordinates });
    if (place) this.set('address', { ...this.form().address, ...place });
  });

  choosePhoneCode = userAction(async () => {
    const country = await this.countries.choose(this.countries.byPhoneCode(this.form().phone_code));
    if (country) this.set('phone_code', String(country.phone_code));
  });
}
