import { computed, inject, Injectable, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import type { FieldLabels } from '#core/typed/describe-conflicts';
import { UtilService } from '#core/messages/util';
import { text } from '#core/words/text';
import { validateEmail } from '#core/words/validation';
import type { GarageProfileRequest } from '#backend/garages';
import { StartBackendService } from '#backend/start.service';
import { type Address, garageAddress, missingPart } from '#rules/addresses/address';
import { nationalNumber, phoneError } from '#rules/customers/phone-number';
import { UploadService } from '#blocks/files/upload.service';
import { countryPicker } from '#blocks/customers/dialogs';
import { timezonePicker } from '../dialogs';
import { deviceTimeZone } from './device-time-zone';
import { offeredCurrencies } from './offered-currencies';

type Params = PageParams['GlobalGarageRegisterPage'];

/** In pixels. Each printed bill contains the logo: with a photo in full size, the archive of a month would be too large for an email. */
const LOGO_SIDE = 360;

const GARAGE_NAMES: FieldLabels<GarageProfileRequest> = {
  withValue: {
    garage_name: text('Garage name'),
    owner_name: text('Owner name'),
    mobile_number: text('Garage contact no'),
    email: text('Email'),
    ...garageAddress.names,
    google_mybusiness_link: text('Google My Business link'),
  },
  withoutValue: {
    type: text('Garage type'),
    country_code: text('Country'),
    time_zone: text('Select timezone'),
    currency_code: text('Currency'),
    logo_url: text('Garage logo'),
  },
};

/** The profile that is edited by the registration or the edit form, and the lists for its fields. */
@Injectable()
export class GarageForm {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly dialogs = inject(DialogService);
  private readonly uploads = inject(UploadService);
  private readonly util = inject(UtilService);

  private readonly page = pageRef<Params>();
  private readonly garage = this.storage.get('GARAGE_INFO');
  /** The garage that is edited. Undefined while a new one is registered. */
  readonly edited =
    this.garage &&
    new EditedRecord<Garage, GarageProfileRequest>(this.page, {
      initial: this.garage,
      read: () => this.backend.getGarageByGarageId(this.garage!.garage_id),
      toForm: (garage) => ({ time_zone: 'Europe/London', ...garage }),
      names: GARAGE_NAMES,
    });
  readonly profile = this.edited?.form ?? signal<GarageProfileRequest>({ email: this.page.params.email });

  private readonly timeZones = new OptionList(() => this.backend.getTimezone());
  private readonly countries = new OptionList(() => this.backend.getCountryData());
  private readonly allCurrencies = new OptionList(() => this.backend.getAllCurrencies());

  private readonly systemCountry = this.storage.get('SYSTEM_COUNTRY') ?? undefined;
  readonly country = computed(() => {
    const code = this.profile().country_code;
    return !code || code === this.systemCountry?.country_code
      ? this.systemCountry
      : this.countries.items().find(({ country_code }) => country_code === code);
  });
  readonly isSaudi = computed(() => this.country()?.country_code === 'SA' && this.country()?.country_name === 'Saudi Arabia');
  readonly address = computed(() => garageAddress.of(this.profile()));

  readonly currencies = computed(() => offeredCurrencies(this.country(), this.allCurrencies.items(), this.garage?.currency_code));
  readonly currencyCode = computed(() => this.profile().currency_code ?? this.currencies()[0]?.currency_code);
  readonly timeZone = computed(() => this.profile().time_zone ?? deviceTimeZone(this.timeZones.items()) ?? 'Europe/London');

  /** The stored email is always accepted, so that the user can save other changes. */
  readonly isEmail = (text: string) => text === this.garage?.email || validateEmail(text);
  readonly hasNames = computed(() => {
    const { type, garage_name, owner_name } = this.profile();
    return !!(type && garage_name?.trim() && owner_name?.trim());
  });
  readonly hasContact = computed(() => {
    const { email } = this.profile();
    return !!this.contactNumber() && !!email && this.isEmail(email) && !this.phoneError();
  });
  /** Why the phone number is invalid. The stored number is always accepted, so that the user can save other changes. */
  readonly phoneError = computed(() => this.errorOf(this.profile().mobile_number ?? ''));
  readonly errorOf = (number: string) =>
    number === this.garage?.mobile_number ? undefined : phoneError(number, this.country()?.phone_code ?? '');
  private readonly contactNumber = computed(() => nationalNumber(this.profile().mobile_number ?? '', this.country()?.phone_code ?? ''));

  /** Loads the lists again that couldn't be loaded. Without the time zones, a new garage would get that of London. */
  completeLists(): void {
    for (const list of [this.timeZones, this.allCurrencies]) list.get().catch(() => undefined);
  }

  set(changes: GarageProfileRequest): void {
    this.profile.update((profile) => ({ ...profile, ...changes }));
  }

  setAddress(address: Address): void {
    this.set(garageAddress.in(address));
  }

  chooseCountry = userAction(async () => {
    const countries = await this.countries.get();
    const choice = await this.dialogs.open(countryPicker, { countries, selectedCountry: this.country(), restrictCountryStorage: true });
    if (choice) this.set({ country_code: choice.country.country_code, currency_code: undefined });
  });

  chooseTimeZone = userAction(async () => {
    const time_zone = await this.dialogs.open(timezonePicker, { allTimezone: await this.timeZones.get(), time_zone: this.timeZone() });
    if (time_zone) this.set({ time_zone });
  });

  chooseLogo = userAction(async () => {
    const picture = await this.uploads.pickPicture(LOGO_SIDE);
    const logo_url = picture && (await this.uploads.upload(picture));
    if (logo_url) this.set({ logo_url });
  });

  /** Tells the user if the address of a Saudi garage is incomplete, since Saudi invoices have to show it. Returns whether it is. */
  reportMissingAddress(): boolean {
    const isIncomplete = this.isSaudi() && !!missingPart(this.address(), 'additional_street');
    if (isIncomplete) void this.util.presentToast('Fields marked * are mandatory. Please fill all mandatory fields.');
    return isIncomplete;
  }

  /** The profile as it is sent, including values that the form has preselected. */
  request(): GarageProfileRequest {
    const profile = this.profile();
    return {
      ...profile,
      address: profile.address || (this.isSaudi() ? profile.street : profile.address),
      mobile_number: this.contactNumber(),
      country_code: this.country()?.country_code,
      currency_code: this.currencyCode(),
      time_zone: this.timeZone(),
    };
  }
}
