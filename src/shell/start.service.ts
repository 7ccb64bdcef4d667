import { inject, Injectable } from '@angular/core';
import { AccountService } from '#blocks/account/account.service';
import { userAction } from '#core/backend/busy';
import type { PageKey } from '#core/pages/page-table';
import type { Garage, GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { applyLanguage, t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { StartBackendService } from '#backend/start.service';
import { type PortalSession, readPortalSession } from './portal-session';
import { pages } from './pages';

const HOUR_MS = 3_600_000;

const nameOf = ({ display_name, mobile_number = '' }: GarageUser) => display_name || mobile_number;
/** The names of a user and garage, for the question who to continue as. */
const describeUser = (user: GarageUser, garage: Garage | null) => [nameOf(user), garage?.garage_name].filter(Boolean).join(', ');

/** Prepares the app, chooses the first page, and updates the session afterwards. */
@Injectable({ providedIn: 'root' })
export class StartService {
  private readonly storage = inject(StorageService);
  private readonly account = inject(AccountService);
  private readonly backend = inject(StartBackendService);
  private readonly util = inject(UtilService);
  /** The first page for users who aren't signed in. */
  private entrance: PageKey = 'IntroPage';
  /** The result of a card checkout, with which the browser returns to the app. It is shown once. */
  private payment: string | null = null;

  async prepare(): Promise<void> {
    // loads the first page in parallel
    if (this.storage.get('GARAGE_INFO')) void Promise.allSettled([pages.TabsPage.load(), pages.Dashboard.load()]);
    const portalSession = this.takeParameters();
    await this.storage.restore();
    const { language_code } = this.account.language;
    const languageApplied = applyLanguage(language_code);
    // the English texts of pages before the sign-in are part of the code
    if (language_code !== 'en' || portalSession || this.storage.get('AUTH_INFO')) await languageApplied;
    if (portalSession) await this.openLink(portalSession);
    this.storage.set('VIEW_TYPE', location.pathname.includes('new') ? 'WEB' : 'MOBILE');
  }

  /** Reads the parameters and removes them from the URL, so that the token isn't shown or sent with the next request. */
  private takeParameters(): PortalSession | undefined {
    const address = new URL(location.href);
    this.payment = address.searchParams.get('payment');
    const data = address.searchParams.get('data');
    if (data === null && this.payment === null) return undefined;
    address.searchParams.delete('data');
    address.searchParams.delete('payment');
    history.replaceState(history.state, '', address);
    return data ? readPortalSession(data) : undefined;
  }

  /**
   * Signs in with a link from the portal. Anybody can create such a link with any names, so the user and garage are loaded with its token.
   */
  private async openLink(link: PortalSession): Promise<void> {
    const { access_token } = link.auth;
    const [user, garage] = await Promise.all([
      this.backend.getUserByToken(link.user.user_id, access_token),
      this.backend.getGarageByToken(link.garage.garage_id, access_token),
    ]);
    if (user?.user_id !== link.user.user_id || garage?.garage_id !== link.garage.garage_id)
      return this.util.presentToast('This sign-in link could not be confirmed. Nothing was changed.');
    const auth = { access_token, user_id: user.user_id, phone: user.mobile_number };
    if (await this.confirmSession(user, garage)) await this.startSession({ auth, garage, user });
  }

  /** Asks before the user continues as another user or in another garage. */
  private async confirmSession(user: GarageUser, garage: Garage): Promise<boolean> {
    const next = describeUser(user, garage);
    const currentUser = this.storage.get('AUTH_INFO') && this.storage.get('GARAGE_USER_INFO');
    if (!currentUser) {
      await this.util.alert('', t('You continue as {{next}}.', { next }));
      return true;
    }
    const currentGarage = this.storage.get('GARAGE_INFO');
    const isSame = currentUser.user_id === user.user_id;
    if (isSame && currentGarage?.garage_id === garage.garage_id) return true;
    const names = { present: describeUser(currentUser, currentGarage), next };
    const question = t('You are signed in as {{present}}. Do you want to continue as {{next}}?', names);
    return this.util.confirm(isSame ? 'Change garage' : 'Change user', question, 'Yes', 'No');
  }

  /** Stores the token last, so that nobody is signed in if this fails halfway. */
  private readonly startSession = userAction(async ({ auth, garage, user }: PortalSession) => {
    this.storage.clearAll();
    this.entrance = 'GlobalSigninPage';
    if (!garage.garage_group_id) return this.util.presentToast('Unregistered user. Please sign up first');
    this.storage.set('GARAGE_USER_INFO', user);
    await this.account.enterGarage(garage);
    await this.account.applyLanguageOf(user);
    this.storage.set('AUTH_INFO', auth);
  });

  firstPage(): PageKey {
    const garage = this.storage.get('GARAGE_INFO');
    const user = this.storage.get('GARAGE_USER_INFO');
    if (!this.storage.get('AUTH_INFO')?.access_token || (garage && !garage.garage_id)) return this.entrance;
    if (!garage && this.account.garageIds.length) return 'ChooseGaragePage';
    if (!garage) return user ? 'GlobalGarageRegisterPage' : 'GlobalSigninPage';
    const { payment } = this;
    this.payment = null;
    return payment === 'success'
      ? 'PaymentSuccessPage'
      : payment === 'cancelled'
        ? 'PaymentCancelledPage'
        : (this.storage.get('REGISTRATION_STEP') ?? 'TabsPage');
  }

  /**
   * The first page uses the stored records, so that it is shown immediately. This updates them afterwards. If taxes or roles have changed,
   * for example, the app reloads, but only at the start, since the user may be working later.
   */
  readonly keepUpToDate = userAction(async () => {
    // windows stay open for weeks
    setInterval(
      userAction(() => navigator.onLine && this.account.refresh()),
      HOUR_MS,
    );
    if (await this.account.refresh()) location.reload();
  });
}
