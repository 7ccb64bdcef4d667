import { Component, ElementRef, inject, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { IonTabs } from '@ionic/angular/ion-tabs';
import {
  ACCOUNTS_MANAGEMENT,
  CREATE_INVENTORY,
  EDIT_INVENTORY,
  GARAGE_OWNER,
  mayOpen,
  PARTS_APPROVAL,
  STOCK_AUDIT,
  VIEW_INVENTORY,
} from '../../core/roles';
import { StorageService } from '../../core/session';
import { t, text } from '../../core/translation';
import './icons';

const STOCK = [GARAGE_OWNER, VIEW_INVENTORY, CREATE_INVENTORY, EDIT_INVENTORY, PARTS_APPROVAL, STOCK_AUDIT];
const MONEY = [GARAGE_OWNER, ACCOUNTS_MANAGEMENT];
const TABS = [
  { tab: 'dashboard', icon: 'home', label: text('Home'), roles: [] },
  { tab: 'private', icon: 'box', label: text('Inventory'), roles: STOCK },
  { tab: 'finance', icon: 'wallet', label: text('Accounts'), roles: MONEY },
  { tab: 'menu-screen', icon: 'more', label: text('More'), roles: [] },
];

@Component({
  imports: [IonIcon, IonLabel, IonTabBar, IonTabButton, IonTabs],
  template: `
    <ion-tabs (ionTabsDidChange)="current.set($event.tab)">
      <ion-tab-bar slot="bottom">
        @for (tab of tabs; track tab.tab) {
          <ion-tab-button [tab]="tab.tab">
            <ion-icon [name]="current() === tab.tab ? tab.icon + '-fill' : tab.icon" />
            <ion-label>{{ t(tab.label) }}</ion-label>
          </ion-tab-button>
        }
      </ion-tab-bar>
    </ion-tabs>
  `,
})
export default class TabsPage {
  private readonly user = inject(StorageService).get('GARAGE_USER_INFO');
  private readonly frame = viewChild.required(IonTabs);
  readonly tabs = TABS.filter(({ roles }) => mayOpen(this.user, roles));
  readonly current = signal('dashboard');
  readonly t = t;

  constructor() {
    this.tellTabPages();
  }

  /** A page that covers or uncovers the tabs is told only to the frame: each tab page must hear it, and once. */
  private tellTabPages(): void {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    for (const step of ['Will', 'Did']) {
      const entered = new WeakMap<EventTarget, boolean>();
      for (const enter of [true, false]) {
        const name = `ionView${step}${enter ? 'Enter' : 'Leave'}`;
        host.addEventListener(
          name,
          (event) => {
            const outlet = this.frame().outlet;
            if (event.target === host) outlet.getLastRouteView(outlet.getActiveStackId())?.element.dispatchEvent(new CustomEvent(name));
            else if (entered.get(event.target!) === enter) event.stopImmediatePropagation();
            else entered.set(event.target!, enter);
          },
          true,
        );
      }
    }
  }
}
