import { inject, Injectable } from '@angular/core';
import { AnalyticsService } from '#core/pages/analytics';
import { NavigationService } from '#core/pages/navigation';
import type { Garage, GarageUser, Language } from '#core/session/records';
import { COMPOSITE_ROLES, hasAnyRole } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { applyLanguage } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { StartBackendService } from '#backend/start.service';

const LANGUAGES: Language[] = [
  { language_id: 1, language_name: text('English'), language_code: 'en' },
  { language_id: 2, language_name: text('Spanish'), language_code: 'sp' },
  { language_id: 3, language_name: text('Arabic'), language_code: 'ar' },
];

/** Garage settings that pages read when they open. If one of them changes, the open pages are outdated. */
const SETTINGS = ['country_code', 'currency_code', 'is_tax_applicable', 'part_issuance_enabled', 'time_zone'] as const;

/** Session actions of the signed-in user: enter a garage, change the language, sign out. */
@Injectable({ providedIn: 'root' })
export class AccountService {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly analytics = inject(AnalyticsService);
  private readonly util = inject(UtilService);

  /** Makes this the current garage and applies its currency and country. */
  async enterGarage(garage: Garage): Promise<void> {
    const [currencies, country] = await Promise.all([
      this.backend.getAllCurrencies(),
      garage.country_code ? this.backend.getCountryDataByCountryCode(garage.country_code) : undefined,
    ]);
    const code = garage.currency_code ?? '';
    const currency = currencies.find(({ currency_code }) => currency_code === code) ?? { currency_code: code, currency_symbol: code };
    const writes = [this.storage.set('SYSTEM_CURRENCY', currency), this.storage.set('GARAGE_INFO', garage)];
    if (country?.country_code) writes.push(this.storage.set('SYSTEM_COUNTRY', country));
    await Promise.all(writes.map(({ stored }) => stored));
    this.storage.claimDrafts();
  }

  /** The ids of the garages that the user works in. There are several if the user belongs to more than one branch. */
  get garageIds(): string[] {
    const ids = this.storage.get('GARAGE_USER_INFO')?.garage_id;
    return String(ids ?? '')
      .split(',')
      .filter(Boolean);
  }

  async changeGarage(): Promise<void> {
    await this.navigation.push('ChooseGaragePage');
  }

  /** Saves the profile of the current garage. */
  async updateGarage({ garage_id, created_at, created_by, updated_by, ...profile }: Garage): Promise<Garage> {
    const garage = await this.backend.updateGarage(profile, garage_id);
    await this.enterGarage(garage);
    return garage;
  }

  /**
   * Loads the current garage and user from the backend. Returns true if the open pages are outdated now, for example because tax was
   * switched off or the user has lost a role.
   */
  async refresh(): Promise<boolean> {
    const [garage, user] = [this.storage.get('GARAGE_INFO'), this.storage.get('GARAGE_USER_INFO')];
    if (!this.storage.get('AUTH_INFO') || !garage) return false;
    const [latest, latestUser] = await Promise.all([
      this.backend.getGarageByGarageId(garage.garage_id),
      user && this.backend.getGarageUserByUserId(user.user_id),
    ]);
    // if the user has signed out, changed the garage or saved its profile meanwhile, the loaded data is outdated
    if (JSON.stringify(this.storage.get('GARAGE_INFO')) !== JSON.stringify(garage)) return false;
    const changed = SETTINGS.filter((name) => (latest[name] || '') !== (garage[name] || ''));
    if (changed.length) await this.enterGarage(latest);
    else this.storage.set('GARAGE_INFO', latest);
    if (!latestUser) return !!changed.length;
    this.storage.set('GARAGE_USER_INFO', latestUser);
    await this.upgradeRoles(latestUser);
    return !!changed.length || this.storage.get('GARAGE_USER_INFO')?.roles !== user?.roles;
  }

  /** Accounts from earlier versions have composite roles. Lets the backend replace them by single roles. */
  async upgradeRoles(user: GarageUser): Promise<void> {
    if (!hasAnyRole(user, COMPOSITE_ROLES)) return;
    await this.backend.updateUserRoles(user.user_id);
    this.storage.set('GARAGE_USER_INFO', await this.backend.getGarageUserByUserId(user.user_id));
  }

  get language(): Language {
    return this.storage.get('SYSTEM_LANGUAGE') ?? LANGUAGES[0]!;
  }

  /** Applies the language stored with the user, so that it is the same on every device. */
  async applyLanguageOf(user: GarageUser): Promise<void> {
    const language = LANGUAGES.find(({ language_code }) => language_code === user.language_code);
    if (language && language.language_code !== this.language.language_code) await this.setLanguage(language);
  }

  private async setLanguage(language: Language): Promise<void> {
    this.storage.set('SYSTEM_LANGUAGE', language);
    await applyLanguage(language.language_code);
  }

  /** Lets the user choose a language, applies it and stores it with the user if there is one. */
  async changeLanguage(): Promise<void> {
    const choices = LANGUAGES.map((value) => ({ label: value.language_name, value }));
    const chosen = await this.util.choose(
      'Change language',
      choices,
      LANGUAGES.find(({ language_code }) => language_code === this.language.language_code),
    );
    if (!chosen) return;
    await this.setLanguage(chosen);
    const user = this.storage.get('GARAGE_USER_INFO');
    const garage = this.storage.get('GARAGE_INFO');
    if (!user || !garage) return;
    const { user_id, mobile_number } = user;
    await this.backend.updateGarageUser({ garage_id: garage.garage_id, user_id, language_code: chosen.language_code, mobile_number });
    await this.util.presentToast('User language updated successfully', 'done');
  }

  async signOut(): Promise<void> {
    this.analytics.trackEvent('Click', 'LogoutClick');
    if (!(await this.util.confirm('Confirm logout', 'Are you sure you want to log out?', 'Log out', 'Cancel', true))) return;
    this.analytics.trackEvent('Click', 'LogoutConfirm');
    await this.leave();
  }

  async leave(): Promise<void> {
    this.storage.clearAll();
    await this.navigation.setRoot('GlobalSigninPage');
  }
}
