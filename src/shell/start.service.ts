import { inject, Injectable } from '@angular/core';
import { AccountService } from '#blocks/account/account.service';
import { userAction } from '#core/backend/busy';
import type { PageKey } from '#core/pages/page-table';
import type { Garage, GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { applyLanguage, t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { StartBackendService } from '#backend/start.service';
import { type HandedOver, readHandedOver } from './handed-over';
import { pages } from './pages';

const HOUR = 3_600_000;

const nameOf = ({ display_name, mobile_number = '' }: GarageUser) => display_name || mobile_number;
/** Somebody in a garage, for questions about who goes on. */
const whoWhere = (user: GarageUser, garage: Garage | null) => [nameOf(user), garage?.garage_name].filter(Boolean).join(', ');

/** What happens before the first page stands, which one it is, and what follows it. */
@Injectable({ providedIn: 'root' })
export class StartService {
  private readonly storage = inject(StorageService);
  private readonly account = inject(AccountService);
  private readonly backend = inject(StartBackendService);
  private readonly util = inject(UtilService);
  /** Where people without a session begin. */
  private entrance: PageKey = 'IntroPage';
  /** How a card checkout ended that the browser comes back from. Shown once. */
  private payment: string | null = null;

  async prepare(): Promise<void> {
    // the first page is on its way while the app is put together
    if (this.storage.get('GARAGE_INFO')) void Promise.allSettled([pages.TabsPage.load(), pages.Dashboard.load()]);
    const handedOver = this.takeParameters();
    await this.storage.restore();
    const { language_code } = this.account.language;
    const spoken = applyLanguage(language_code);
    // English pages before the sign-in have their texts with them
    if (language_code !== 'en' || handedOver || this.storage.get('AUTH_INFO')) await spoken;
    if (handedOver) await this.follow(handedOver);
    this.storage.set('VIEW_TYPE', location.pathname.includes('new') ? 'WEB' : 'MOBILE');
  }

  /** A token must neither stay in the address nor leave with the next request. */
  private takeParameters(): HandedOver | undefined {
    const address = new URL(location.href);
    this.payment = address.searchParams.get('payment');
    const data = address.searchParams.get('data');
    if (data === null && this.payment === null) return undefined;
    address.searchParams.delete('data');
    address.searchParams.delete('payment');
    history.replaceState(history.state, '', address);
    return data ? readHandedOver(data) : undefined;
  }

  /** Anybody can send a link, and write any name into it: what counts is whom and what its token opens. */
  private async follow(link: HandedOver): Promise<void> {
    const { access_token } = link.auth;
    const [user, garage] = await Promise.all([
      this.backend.getUserByToken(link.user.user_id, access_token),
      this.backend.getGarageByToken(link.garage.garage_id, access_token),
    ]);
    if (user?.user_id !== link.user.user_id || garage?.garage_id !== link.garage.garage_id)
      return this.util.presentToast('This sign-in link could not be confirmed. Nothing was changed.');
    const auth = { access_token, user_id: user.user_id, phone: user.mobile_number };
    if (await this.confirmSession(user, garage)) await this.takeOver({ auth, garage, user });
  }

  /** Nobody goes on as somebody else, or in another garage, without a word. */
  private async confirmSession(user: GarageUser, garage: Garage): Promise<boolean> {
    const next = whoWhere(user, garage);
    const present = this.storage.get('AUTH_INFO') && this.storage.get('GARAGE_USER_INFO');
    if (!present) {
      await this.util.alert('', t('You go on as {{next}}.', { next }));
      return true;
    }
    const presentGarage = this.storage.get('GARAGE_INFO');
    const isSame = present.user_id === user.user_id;
    if (isSame && presentGarage?.garage_id === garage.garage_id) return true;
    const names = { present: whoWhere(present, presentGarage), next };
    const question = t('You are signed in as {{present}}. Go on as {{next}}?', names);
    return this.util.confirm(isSame ? 'Change garage' : 'Change user', question, 'Yes', 'No');
  }

  /** The token comes last: a hand-over that fails on the way leaves nobody signed in. */
  private readonly takeOver = userAction(async ({ auth, garage, user }: HandedOver) => {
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
   * The stored records serve the first page, wherever the app starts; what the backend knows better comes after it. A page that was
   * built with a tax or a role that is gone is built again then, but not later: somebody works on it.
   */
  readonly keepCurrent = userAction(async () => {
    // windows lie open for weeks
    setInterval(
      userAction(() => navigator.onLine && this.account.refresh()),
      HOUR,
    );
    if (await this.account.refresh()) location.reload();
  });
}
