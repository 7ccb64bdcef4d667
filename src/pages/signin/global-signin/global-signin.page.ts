import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction, ReportedError } from '#core/backend/busy';
import { chatLink, openLink } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import type { GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { latinDigits, text } from '#core/words/text';
import { t } from '#core/words/translation';
import { validateEmail } from '#core/words/validation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { LogoComponent } from '#shared/logo.component';
import { StartBackendService } from '#backend/start.service';
import type { TokenResponse } from '#backend/users';
import { AccountService } from '#blocks/account/account.service';
import { nationalNumber, phoneCodeText, phoneError } from '#rules/customers/phone-number';
import { countryName } from '#blocks/customers/country-names';
import { countryPicker } from '#blocks/customers/dialogs';
import { resumeRegistration } from '../resume-registration';
import './icons';
import { RewriteDirective } from '#shared/rewrite.directive';

const RESEND_SECONDS = 40;

const CODE_LENGTH = 6;

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonIcon, IonInput, LogoComponent, RewriteDirective],
  templateUrl: './global-signin.page.html',
})
export default class GlobalSigninPage {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly resumeRegistration = resumeRegistration();
  readonly account = inject(AccountService);
  readonly page = pageRef<PageParams['GlobalSigninPage']>();
  readonly t = t;
  readonly hasSupport = !!settings.SUPPORT_PHONE;

  private readonly countries = this.backend.getCountryData();
  private readonly codeRequest = this.page.params.asked;
  readonly country = signal(this.codeRequest?.country);
  readonly countryText = computed(() => {
    const country = this.country();
    return country && countryName(country) + phoneCodeText(country.phone_code);
  });
  readonly number = signal(this.codeRequest?.number ?? '');
  readonly code = signal('');
  /** Removes everything but digits, since a code that is copied from a message may contain spaces. */
  readonly codeOf = (typed: string) => latinDigits(typed).replace(/\D/g, '').slice(0, CODE_LENGTH);

  /** Whether the user has requested a code, even if they retry now. */
  readonly showOtp = signal(!!this.codeRequest);
  /** Whether the field for the code is shown. The country can't be changed until the user retries. */
  readonly isOtpGenerated = signal(!!this.codeRequest);
  readonly secondsLeft = signal(RESEND_SECONDS);
  readonly isTimeOver = computed(() => this.secondsLeft() < 0);
  private countdown = 0;
  /** The response to the correct code. The code can't be used again, so after a later failure another attempt starts from this response. */
  private signedIn?: TokenResponse;

  constructor() {
    if (this.codeRequest) this.startCountdown();
    this.countries.catch(() => undefined);
    inject(DestroyRef).onDestroy(() => clearInterval(this.countdown));
  }

  chooseCountry = userAction(async () => {
    const countries = await this.countries.catch(() => this.backend.getCountryData());
    const chosen = await this.dialogs.open(countryPicker, { countries, selectedCountry: this.country() });
    if (chosen) this.country.set(chosen.country);
  });

  changeLanguage = userAction(() => this.account.changeLanguage());

  requestCode = userAction(async () => {
    const country = this.country();
    const number = nationalNumber(this.number(), country?.phone_code ?? '');
    if (!number) return this.util.presentToast('Please enter mobile number to generate verification code');
    const inputError = phoneError(this.number(), country?.phone_code ?? '');
    if (inputError) return this.util.presentToast(inputError);
    this.number.set(number);
    if (!country) return this.util.presentToast('Please select country');
    this.isOtpGenerated.set(true);
    this.showOtp.set(true);
    this.startCountdown();
    this.page.keep({ asked: { country, number } });
    const request = { mobile_number: number, country_phone_code: country.phone_code, user_type: 'GARAGE_OWNER' } as const;
    await this.backend.generateOtp(request).catch((error: unknown) => {
      // no code was sent, and the number may be mistyped
      if (error instanceof ReportedError && error.isRefusal) this.changeNumber();
      throw error;
    });
  });

  private startCountdown(): void {
    clearInterval(this.countdown);
    this.secondsLeft.set(RESEND_SECONDS);
    this.countdown = window.setInterval(() => {
      this.secondsLeft.update((secondsLeft) => secondsLeft - 1);
      if (this.isTimeOver()) clearInterval(this.countdown);
    }, 1000);
  }

  /** Suggested when the user requests a code by email again. */
  private email = '';
  requestCodeByEmail = userAction(async () => {
    const check = (typed: string) => (!typed.trim() || validateEmail(typed) ? undefined : text('Please enter a valid email address'));
    const field = { type: 'email', placeholder: text('Email address'), value: this.email, check } as const;
    const email = (await this.util.enter('Enter a valid email', field, 'OK'))?.trim();
    if (email === undefined) return;
    if (!email) return this.util.presentToast('Please enter email');
    this.email = email;
    await this.backend.getOtpViaEmail(this.number(), email, this.country()!.phone_code);
    await this.util.presentToast(t('The code was sent to {{email}}', { email }), 'done');
  });

  private changeNumber(): void {
    this.retry();
    this.showOtp.set(false);
  }

  retry(): void {
    this.isOtpGenerated.set(false);
    this.code.set('');
    this.signedIn = undefined;
    this.page.keep({ asked: undefined });
  }

  submitCode = userAction(async () => {
    if (!this.code().trim()) return this.util.presentToast('Please enter the one time code');
    this.signedIn ??= await this.checkCode();
    const { created, user_id } = this.signedIn;
    await this.enterApp(await this.backend.getGarageUserByUserId(user_id), created);
  });

  private async checkCode(): Promise<TokenResponse> {
    const phone = this.number();
    const country = this.country()!;
    const response = await this.backend.validateOtp(phone, latinDigits(this.code().trim()), country.phone_code);
    const { access_token, created, user_id } = response;
    this.page.keep({ asked: undefined });
    this.storage.clearAll();
    this.storage.set('SYSTEM_COUNTRY', country);
    this.storage.set('AUTH_INFO', { access_token: `Bearer ${access_token}`, created, user_id, phone });
    return response;
  }

  private async enterApp(user: GarageUser, isNew: boolean): Promise<void> {
    if (user.garage_group_id && !user.garage_id) {
      this.storage.clearAll();
      this.signedIn = undefined;
      return this.util.presentToast("You can't sign in here. Please use the account of your head office.");
    }
    this.storage.set('GARAGE_USER_INFO', user);
    await this.account.upgradeRoles(user);
    await this.account.applyLanguageOf(user);
    const ids = this.account.garageIds;
    if (isNew || !ids.length) return this.navigation.setRoot('GlobalGarageRegisterPage', { email: user.email });
    if (ids.length > 1) return this.navigation.setRoot('ChooseGaragePage');
    const garage = await this.backend.getGarageByGarageId(Number(ids[0]));
    await this.account.enterGarage(garage);
    this.resumeRegistration(garage);
    await this.navigation.setRoot(this.storage.get('REGISTRATION_STEP') ?? 'TabsPage');
  }

  explainNumber = userAction(() =>
    this.util.alert(
      '',
      'Mobile number is required for account verification purposes and to provide a personalised experience to your clients. Rest assured, your number is safe with us.',
    ),
  );

  contactSupport(): void {
    openLink(chatLink(settings.SUPPORT_PHONE, 'Hello'));
  }
}
