import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { guard } from '../../../app/core/busy';
import { chatLink, openLink } from '../../../app/core/device';
import { DialogService } from '../../../app/core/dialogs';
import { NavigationService, pageRef } from '../../../app/core/navigation';
import type { Country, GarageUser } from '../../../app/core/records';
import { StorageService } from '../../../app/core/session';
import { settings } from '../../../app/core/settings';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { LogoComponent } from '../../../app/shared/logo.component';
import { StartBackendService } from '../../../backend/start.service';
import { AccountService } from '../../../domain/account/account.service';
import { countryPicker } from '../../customers/dialogs';
import './icons';

const WAIT = 40;

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonIcon, IonInput, LogoComponent],
  templateUrl: './global-signin.page.html',
})
export default class GlobalSigninPage {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly account = inject(AccountService);
  readonly page = pageRef();
  readonly t = t;
  readonly hasSupport = !!settings.SUPPORT_PHONE;

  private readonly countries = this.backend.getCountryData();
  readonly country = signal<Country | undefined>(undefined);
  readonly countryText = computed(() => {
    const country = this.country();
    return country && `${country.display_name ?? country.country_name}(+${country.phone_code})`;
  });
  readonly number = signal('');
  readonly code = signal('');

  /** The code stage, from the first request on. */
  readonly showOtp = signal(false);
  /** A code is on its way: the country stands until a retry. */
  readonly isOtpGenerated = signal(false);
  readonly seconds = signal(WAIT);
  readonly timeover = computed(() => this.seconds() < 0);
  private countdown = 0;

  constructor() {
    this.countries.catch(() => undefined);
    inject(DestroyRef).onDestroy(() => clearInterval(this.countdown));
  }

  chooseCountry = guard(async () => {
    const countries = await this.countries.catch(() => this.backend.getCountryData());
    const chosen = await this.dialogs.open(countryPicker, { countries, selectedCountry: this.country() });
    if (chosen) this.country.set(chosen.country);
  });

  changeLanguage = guard(() => this.account.changeLanguage());

  requestCode = guard(async () => {
    if (!this.number().trim()) return this.util.presentToast('Please enter mobile number to generate verification code');
    this.number.update((number) => number.replace(/\s/g, '').replace(/^0+/, ''));
    const country = this.country();
    if (!country) return this.util.presentToast('Please Select Country');
    this.isOtpGenerated.set(true);
    this.showOtp.set(true);
    this.startCountdown();
    await this.backend.generateOtp({
      mobile_number: this.number(),
      country_phone_code: country.phone_code,
      user_type: 'GARAGE_OWNER',
    });
  });

  private startCountdown(): void {
    clearInterval(this.countdown);
    this.seconds.set(WAIT);
    this.countdown = window.setInterval(() => {
      this.seconds.update((left) => left - 1);
      if (this.timeover()) clearInterval(this.countdown);
    }, 1000);
  }

  requestCodeByEmail = guard(async () => {
    const email = await this.util.enter('Enter a valid Email', { type: 'email', placeholder: 'Email address' }, 'OK');
    if (email === undefined) return;
    if (!email.trim()) return this.util.presentToast('Please enter Email');
    await this.backend.getOtpViaEmail(this.number(), email.trim(), this.country()!.phone_code);
  });

  retry(): void {
    this.isOtpGenerated.set(false);
    this.code.set('');
  }

  submitCode = guard(async () => {
    if (!this.code().trim()) return this.util.presentToast('Please enter the one time code');
    const phone = this.number();
    const { access_token, created, user_id } = await this.backend.validateOtp(phone, this.code().trim(), this.country()!.phone_code);
    const language = this.account.language;
    this.storage.clearAll();
    this.storage.set('SYSTEM_LANGUAGE', language);
    this.storage.set('SYSTEM_COUNTRY', this.country()!);
    this.storage.set('AUTH_INFO', { access_token: `Bearer ${access_token}`, created, user_id, phone });
    await this.goOn(await this.backend.getGarageUserByUserId(user_id), created);
  });

  private async goOn(user: GarageUser, isNew: boolean): Promise<void> {
    if (user.garage_group_id && !user.garage_id) {
      this.storage.clearAll();
      return this.util.presentToast("You don't have access for login , Please login through  HO admin. ");
    }
    this.storage.set('GARAGE_USER_INFO', user);
    await this.account.upgradeRoles(user);
    await this.account.applyLanguageOf(user);
    const ids = this.account.garageIds;
    if (isNew || !ids.length) return this.navigation.setRoot('GlobalGarageRegisterPage', { email: user.email });
    if (ids.length > 1) return this.navigation.setRoot('ChooseGaragePage');
    await this.account.enterGarage(await this.backend.getGarageByGarageId(Number(ids[0])));
    await this.navigation.setRoot('TabsPage');
  }

  explainNumber = guard(() =>
    this.util.alert(
      '',
      'Mobile number is required for account verification purpose and to provide a personalised experience to your clients. Be rest assured your number is safe with us.',
    ),
  );

  contactSupport(): void {
    openLink(chatLink(settings.SUPPORT_PHONE, 'Hello'));
  }
}
