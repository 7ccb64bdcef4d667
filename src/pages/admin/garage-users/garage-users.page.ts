import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { chatLink, isDesktop, openLink } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import type { GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { StartBackendService } from '#backend/start.service';
import '../icons';
import { roleNames } from '../register-garage-user/garage-user-form';

/** Lists the garage's current and former staff. */
@Component({
  imports: [FormsModule, IonButton, IonIcon, IonSegment, IonSegmentButton, ListPageComponent],
  templateUrl: './garage-users.page.html',
})
export default class GarageUsersPage {
  private readonly service = inject(StartBackendService);
  private readonly navigation = inject(NavigationService);
  private readonly garage = inject(StorageService).garage;
  readonly isDesktop = isDesktop();
  readonly roleNames = roleNames;
  readonly t = t;

  readonly users = singlePageList(() => this.service.getAllGarageUsers());
  readonly segment = signal<'ACTIVE' | 'INACTIVE'>('ACTIVE');
  readonly shown = computed(() => this.users.rows().filter(({ is_active = false }) => is_active === (this.segment() === 'ACTIVE')));

  /** Also runs when the user returns from the form. */
  ionViewWillEnter(): void {
    void this.users.reload({ keepRows: true });
  }

  add = userAction(() => this.navigation.push('RegisterGarageUserPage', { mode: 'CREATE' }));
  edit = userAction((garage_user: GarageUser) => this.navigation.push('RegisterGarageUserPage', { mode: 'EDIT', garage_user }));

  call({ mobile_number }: GarageUser): void {
    openLink(`tel:${mobile_number}`);
  }
  sms({ mobile_number }: GarageUser): void {
    openLink(`sms:${mobile_number}`);
  }

  invite({ country_phone_code = '', mobile_number }: GarageUser): void {
    const names = { garage: this.garage.garage_name, link: settings.APP_URL || location.origin };
    const invitation = t('Hi! I am inviting you to join {{garage}} via Velmora. Here is the link to join {{link}}', names);
    openLink(chatLink(`${country_phone_code}${mobile_number}`, invitation));
  }
}
