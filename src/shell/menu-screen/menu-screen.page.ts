/*
 * Shows the menu and the shift card from stored values first, then updates both from the backend.
 * Each time the tab is entered, `ionViewWillEnter` rereads the garage and starts `refresh`, which
 * loads the garage properties and, if the shift module is on, the shift status. The results go
 * into signals, from which `groups` is computed again. The shift status is also written to the
 * storage, where the next instance of this page finds it. Taps on entries go through `open`, which
 * records the event before it runs the action.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { BayService, type ShiftStatus } from '#backend/bays';
import { GaragePropertyService } from '#backend/garage-property.service';
import { AccountService } from '#blocks/account/account.service';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { ChatService } from '#core/messages/chat';
import { openLink } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import { GARAGE_OWNER, mayOpen, SHIFT_SUPERVISOR, SHIFT_USER } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import './icons';
import { type MenuEntry, menuGroups } from './menu-groups';
import { ShiftCardComponent } from './shift-card.component';
import { supportContacts } from './support-contacts';

/**
 * Adds the key to the typed storage, so that `get`, `set` and `remove` accept `SHIFT_STATUS` with
 * this type.
 */
declare module '#core/session/session' {
  interface Stored {
    SHIFT_STATUS: ShiftStatus;
  }
}

/** The "More" tab: a menu of all pages without a tab, and the user's account. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonIcon, IonItem, IonLabel, ShiftCardComponent],
  templateUrl: './menu-screen.page.html',
})
export default class MenuScreenPage {
  private readonly properties = inject(GaragePropertyService);
  private readonly shifts = inject(BayService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly analytics = inject(AnalyticsService);
  private readonly util = inject(UtilService);
  readonly account = inject(AccountService);
  readonly t = t;

  readonly garage = signal(this.storage.get('GARAGE_INFO'));
  /**
   * Leaves out missing parts together with their comma: with only a city 'Pune' the result is
   * 'Pune', and without a garage it is empty.
   */
  readonly place = computed(() => [this.garage()?.neighbourhood, this.garage()?.city].filter(Boolean).join(', '));
  /**
   * Starts with the properties that were loaded last, if there are any, and with false otherwise.
   * `refresh` sets the current value.
   */
  readonly exportsToTally = signal(!!this.properties.latest?.tally_enabled);
  /** Undefined if there is no shift card. The stored status is shown immediately, so that the entries below don't move later. */
  readonly shift = signal(this.storage.get('SHIFT_STATUS') ?? undefined);

  readonly version = settings.APP_VERSION;
  readonly updatesUrl = settings.PRODUCT_UPDATES_URL;

  /**
   * Computed once, when the page is created. It must stay above `ownEntries`, whose initializer
   * reads it.
   */
  private readonly contacts = supportContacts(inject(ChatService));
  /**
   * The support entry is left out if there is no way to contact support, as its action sheet would
   * be empty.
   */
  private readonly ownEntries: MenuEntry[] = [
    { icon: 'settings', label: text('My garage'), event: 'onMyGarageClick', page: 'MyGaragePage' },
    ...(this.contacts.length
      ? [{ icon: 'help', label: text('Support'), open: () => this.util.showActions('Support', this.contacts) }]
      : []),
    { icon: 'log-out', label: text('Log out'), open: () => this.account.signOut() },
  ];
  /**
   * Depends on `exportsToTally`, so the Tally entry appears or disappears as soon as `refresh`
   * sets the flag.
   */
  readonly groups = computed(() =>
    [...menuGroups(this.navigation, this.exportsToTally()), { title: text('Garage'), entries: this.ownEntries }].filter(
      ({ entries }) => entries.length,
    ),
  );

  /**
   * Ionic keeps the page alive between visits, so the constructor alone wouldn't notice a changed
   * garage. The garage is set before `refresh` runs, because `refresh` takes the id from that
   * signal.
   */
  ionViewWillEnter(): void {
    this.garage.set(this.storage.get('GARAGE_INFO'));
    this.analytics.trackView('MenuScreen');
    void this.refresh();
  }

  /**
   * Without a garage nothing is requested and the signals keep their values. If a request fails,
   * the lines after it don't run, so the shift status that was shown before stays.
   */
  readonly refresh = userAction(async () => {
    const garageId = this.garage()?.garage_id;
    if (!garageId) return;
    const { tally_enabled, shift_module_enabled } = await this.properties.getGarageProperties();
    this.exportsToTally.set(tally_enabled);
    const shift = shift_module_enabled ? await this.shiftToday(garageId) : undefined;
    this.shift.set(shift);
    // The storage follows the signal in both cases. Without the removal, the next instance would
    // start with a card that no longer applies.
    if (shift) this.storage.set('SHIFT_STATUS', shift);
    else this.storage.remove('SHIFT_STATUS');
  });

  /** The status of the user's shift. Undefined if the user doesn't work in shifts, or if there are none today. */
  private async shiftToday(garageId: number): Promise<ShiftStatus | undefined> {
    const user = this.storage.get('GARAGE_USER_INFO');
    // Users without one of these roles get no card, and no shift requests are sent for them.
    if (!user || !mayOpen(user, [SHIFT_USER, SHIFT_SUPERVISOR, GARAGE_OWNER])) return undefined;
    // The requests don't depend on each other, so they run in parallel. If one fails, the whole
    // call fails. With no shifts today and no active one, the result is undefined and the card
    // disappears.
    const [today, status] = await Promise.all([this.shifts.getTodayShifts(garageId), this.shifts.getShiftStatus(garageId, user.user_id)]);
    // a shift that is still open must be closed, even after midnight
    return today.length || status.active_shift ? status : undefined;
  }

  /**
   * An entry's own `open` takes precedence over its `page`. The promise is returned so that
   * `userAction` can follow the action to its end.
   */
  open = userAction((entry: MenuEntry) => {
    if (entry.event) this.analytics.trackEvent('Click', entry.event);
    return entry.open ? entry.open() : entry.page && this.navigation.push(entry.page);
  });

  changeGarage = userAction(() => {
    this.analytics.trackEvent('Click', 'onChangeGarageClick');
    return this.account.changeGarage();
  });

  changeLanguage = userAction(() => this.account.changeLanguage());

  showUpdates(): void {
    openLink(this.updatesUrl);
  }
}
