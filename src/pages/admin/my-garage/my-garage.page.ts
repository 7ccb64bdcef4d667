import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import type { PageKey } from '#core/pages/page-table';
import { GARAGE_OWNER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { AccountService } from '#blocks/account/account.service';
import './icons';

interface Tile {
  icon: string;
  label: string;
  page: PageKey;
  /** The name under which analytics record the click. */
  event?: string;
  open?: () => Promise<void>;
}

/** The start page of the garage's settings. */
@Component({
  imports: [HeaderComponent, IonCard, IonContent, IonIcon],
  template: `
    <app-header [headerTitle]="t('My garage')" />
    <ion-content>
      <div class="vm-tiles" style="--c: var(--vm-ink)">
        @for (tile of tiles; track tile.label) {
          <ion-card button (click)="open(tile)">
            <div class="vm-tile vm-low">
              <div class="vm-bar"><ion-icon [name]="tile.icon" /></div>
              <b>{{ t(tile.label) }}</b>
            </div>
          </ion-card>
        }
      </div>
    </ion-content>
  `,
})
export default class MyGaragePage {
  private readonly navigation = inject(NavigationService);
  private readonly account = inject(AccountService);
  private readonly analytics = inject(AnalyticsService);
  private readonly util = inject(UtilService);
  private readonly user = inject(StorageService).get('GARAGE_USER_INFO');
  readonly isOwner = mayOpen(this.user, [GARAGE_OWNER]);
  readonly t = t;

  readonly tiles: Tile[] = [
    { icon: 'storefront', label: text('Garage profile'), page: 'MyGarageSettingsPage', event: 'redirectToMyGarageSettingsPage' },
    { icon: 'staff', label: text('Staff'), page: 'GarageUsersPage', event: 'redirectToGarageUsersPage' },
    { icon: 'box', label: text('Services and parts'), page: 'GarageItemsNewPage', event: 'redirectToGarageItemsNewPage' },
    { icon: 'list', label: text('Services and parts, older list'), page: 'GarageItemsPage', event: 'redirectToGarageItemsPage' },
    { icon: 'packages', label: text('Service packages'), page: 'GaragePackagesPage', event: 'redirectToGaragePackagesPage' },
    { icon: 'tag', label: text('Tags'), page: 'GarageTagsPage', event: 'onGarageTagsClick' },
    { icon: 'checklist', label: text('Checklists'), page: 'MyGarageCustomizationPage', event: 'onCustomizationClick' },
    { icon: 'preferences', label: text('Preferences'), page: 'PreferencesPage', event: 'PreferencesPage' },
    { icon: 'plugs', label: text('Accounting integrations'), page: 'IntegrationAppPage' },
    { icon: 'calendar', label: text('Calendar'), page: 'GmailCalenderPage', open: () => this.openCalendar() },
    { icon: 'qr-code', label: text('QR codes'), page: 'GenerateQrPage', open: () => this.openQrCodes() },
    { icon: 'bays', label: text('Bays'), page: 'BayMasterPage' },
    { icon: 'template', label: text('Estimate and invoice templates'), page: 'TampletPage' },
    { icon: 'car', label: text('Vehicle makes and models'), page: 'CustomModelPage' },
    { icon: 'upload', label: text('Outsourced work upload'), page: 'CsvUploadHistoryPage', open: () => this.uploadOutsourcedWork() },
    { icon: 'warehouse', label: text('Bulk inventory update (CSV)'), page: 'CsvUploadHistoryPage', open: () => this.uploadStock() },
    ...(this.isOwner && this.account.garageIds.length > 1
      ? [{ icon: 'change', label: text('Change garage'), page: 'ChooseGaragePage' as const }]
      : []),
  ];

  open = userAction((tile: Tile) => {
    if (tile.event) this.analytics.trackEvent('Click', tile.event);
    return tile.open ? tile.open() : this.navigation.push(tile.page);
  });

  /** Whether the user is the owner and has no other roles. */
  private get isOwnerOnly(): boolean {
    return (this.user?.roles || GARAGE_OWNER) === GARAGE_OWNER;
  }

  private openCalendar(): Promise<void> {
    return this.isOwnerOnly
      ? this.navigation.push('GmailCalenderPage')
      : this.util.presentToast('You have no access. Please ask your garage owner.');
  }

  private openQrCodes(): Promise<void> {
    return this.isOwnerOnly ? this.navigation.push('GenerateQrPage') : this.util.presentToast('Only the garage owner can open this page');
  }

  private uploadStock(): Promise<void> {
    return this.navigation.push('CsvUploadHistoryPage', { type: 'inventory', heading: 'Bulk inventory update (CSV)' });
  }

  private uploadOutsourcedWork(): Promise<void> {
    return this.navigation.push('CsvUploadHistoryPage', { type: 'outsource_work_history', heading: 'Outsourced CSV upload history' });
  }
}
