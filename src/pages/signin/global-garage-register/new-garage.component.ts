import { Component, computed, effect, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { ChatService } from '#core/messages/chat';
import { platformName } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import type { Garage, GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { newUuid } from '#core/backend/uuid';
import { HeaderComponent } from '#shared/header.component';
import type { GarageProfileRequest } from '#backend/garages';
import { StartBackendService } from '#backend/start.service';
import { AccountService } from '#blocks/account/account.service';
import { installSource } from '#rules/account/install-source';
import { AddressBlockComponent } from '#blocks/addresses/address-block.component';
import { ContactCardComponent } from './contact-card.component';
import { GarageForm } from './garage-form';
import { GarageLogoComponent } from './garage-logo.component';
import { GarageTypeComponent } from './garage-type.component';
import { ProfileFieldComponent } from './profile-field.component';

interface GarageDraft {
  step: number;
  profile: GarageProfileRequest;
  /** What the backend has created already. Another attempt continues from there. */
  created?: Garage;
  linked?: boolean;
}
declare module '#core/session/session' {
  interface Stored {
    DRAFT_GARAGE: GarageDraft;
  }
}

/** Registers the first garage of a user, in three steps. */
@Component({
  selector: 'app-new-garage',
  imports: [
    AddressBlockComponent,
    ContactCardComponent,
    GarageLogoComponent,
    GarageTypeComponent,
    ProfileFieldComponent,
    HeaderComponent,
    FormsModule,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonToggle,
  ],
  templateUrl: './new-garage.component.html',
  styles: ':host { display: contents }',
})
export class NewGarageComponent {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly analytics = inject(AnalyticsService);
  private readonly chat = inject(ChatService);
  readonly account = inject(AccountService);
  readonly form = inject(GarageForm);
  readonly t = t;
  readonly steps = [text('Garage'), text('Contact'), text('Tax and logo')];

  private readonly auth = this.storage.get('AUTH_INFO')!;
  /** From the sign-in, so it is also there if a garage has deactivated the user or not added them yet. */
  readonly phone = this.auth.phone ?? '';
  private readonly draft = this.ownDraft();
  readonly step = signal(this.draft?.step ?? 0);
  readonly created = signal(this.draft?.created);
  private readonly linked = signal(this.draft?.linked);

  readonly isMoreClick = signal(false);
  readonly isTaxApplicable = computed(() => this.form.isSaudi() || !!this.form.profile().is_tax_applicable);
  readonly isComplete = computed(() => (this.step() === 0 ? this.form.hasNames() : this.form.hasContact()));

  constructor() {
    this.form.set(this.draft?.profile ?? { uuid: newUuid(), active: true, mobile_number: this.auth.phone });
    effect(() => {
      const draft = { step: this.step(), profile: this.form.profile(), created: this.created(), linked: this.linked() };
      this.storage.set('DRAFT_GARAGE', draft);
    });
  }

  private ownDraft(): GarageDraft | null {
    this.storage.claimDrafts();
    return this.storage.get('DRAFT_GARAGE');
  }

  /** Goes back one step, or signs out at the first one. The input is kept for the same user. */
  goBack = userAction(() => (this.step() === 0 || this.created() ? this.account.signOut() : this.step.update((step) => step - 1)));

  /** The Back buttons of the browser and the phone go back one step, too. */
  confirmLeaving(): boolean {
    void this.goBack();
    return false;
  }

  changeLanguage = userAction(() => this.account.changeLanguage());

  next(): void {
    if (this.step() === 0 && this.form.reportMissingAddress()) return;
    this.step.update((step) => step + 1);
  }

  register = userAction(async () => {
    if (!this.created()) await this.create();
    const garage = this.created()!;
    if (!this.linked()) {
      await this.backend.UserTokenSignup(garage.garage_id, this.auth.user_id);
      this.linked.set(true);
      this.reportSource(garage);
    }
    const owner = await this.updateOwner(garage);
    await this.account.enterGarage(garage);
    this.storage.set('GARAGE_USER_INFO', owner);
    const step = garage.is_tax_applicable ? 'GlobalGarageDetailedInfoPage' : 'ExtraInformationPage';
    this.storage.set('REGISTRATION_STEP', step);
    await this.navigation.setRoot(step);
  });

  private async create(): Promise<void> {
    const profile = {
      ...this.form.request(),
      is_tax_applicable: this.isTaxApplicable(),
      language_code: this.account.language.language_code,
    };
    this.created.set(await this.backend.createGlobalGarage(profile));
    this.analytics.trackEvent('GarageRegister', 'GarageSignedUp');
    this.analytics.trackSignupEvent();
    this.analytics.trackEvent('Registered From', platformName());
  }

  /** Reports the advertising campaign that brought the user. Only phones know it. */
  private reportSource(garage: Garage): void {
    const { remark, shown } = installSource(this.storage.get('ATTRIBUTION'));
    if (remark) void this.backend.addAppsFlyerRemark({ ...garage, remark }, garage.garage_id);
    this.chat.setData(shown);
  }

  private updateOwner({ garage_id, email, owner_name }: Garage): Promise<GarageUser> {
    return this.backend.updateGarageUser({
      user_id: this.auth.user_id,
      garage_id,
      email,
      mobile_number: this.auth.phone,
      first_name: owner_name,
      display_name: owner_name,
      language_code: this.account.language.language_code,
      country_phone_code: this.form.country()?.phone_code,
    });
  }
}
