import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AnalyticsService } from '#core/pages/analytics';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { openLink } from '#core/screen/device';
import { pageRef } from '#core/pages/navigation';
import { CUSTOMER_MANAGEMENT, GARAGE_OWNER, PARTS_APPROVAL, VEHICLE_OWNERSHIP_CHANGE } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import './icons';
import { normalizeRoles, inStoredOrder, isLocked, MODULES, MONEY_ROLES, OTHER_ROLES, STEPS, toggleRole } from './role-rules';

/** Chooses the roles of a member of staff. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, NgTemplateOutlet],
  templateUrl: './set-roles.dialog.html',
  styleUrl: './set-roles.dialog.css',
})
export default class SetRolesDialog {
  private readonly util = inject(UtilService);
  private readonly issuesParts = inject(StorageService).get('GARAGE_INFO')?.part_issuance_enabled;
  readonly page = pageRef<{ roles: string[] }, string[]>();
  readonly t = t;

  readonly owner = GARAGE_OWNER;
  readonly steps = STEPS;
  readonly modules = MODULES;
  readonly lists = [
    { heading: text('Payment and accounts management'), lines: MONEY_ROLES },
    { heading: text('More modules'), lines: OTHER_ROLES },
  ];
  readonly helpUrl = settings.ACCESS_GUIDE_URL;

  readonly selected = signal(normalizeRoles(this.page.params.roles ?? []));

  constructor() {
    inject(AnalyticsService).trackView('SetRolesPage');
    askBeforeLosing(() => inStoredOrder(this.selected()));
  }

  isLocked = (role: string) => isLocked(this.selected(), role);
  isSubRole = (role: string) => role === VEHICLE_OWNERSHIP_CHANGE;

  isOffered(role: string): boolean {
    if (role === PARTS_APPROVAL) return !!this.issuesParts;
    return !this.isSubRole(role) || this.selected().has(CUSTOMER_MANAGEMENT);
  }

  toggle(role: string): void {
    this.selected.update((selected) => toggleRole(selected, role));
  }

  explain = userAction((help: string) => this.util.alert(help, '', 'Dismiss'));

  openHelp(): void {
    openLink(this.helpUrl);
  }

  async save(): Promise<void> {
    const roles = inStoredOrder(this.selected());
    if (roles.length) this.page.close(roles);
    else await this.util.presentToast('Please select at least one role');
  }
}
