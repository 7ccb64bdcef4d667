import { Component, computed, ElementRef, inject, signal, viewChild } from '@angular/core';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { NavigationService } from '#core/pages/navigation';
import type { PageKey } from '#core/pages/page-table';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import './icons';
import { TabsFrameComponent } from './tabs-frame.component';

const TABS = [
  { tab: 'dashboard', page: 'Dashboard', icon: 'home', label: text('Home') },
  { tab: 'private', page: 'InventoryNewPage', icon: 'box', label: text('Inventory') },
  { tab: 'finance', page: 'Finance', icon: 'wallet', label: text('Accounts') },
  { tab: 'menu-screen', page: 'MenuScreen', icon: 'more', label: text('More') },
] satisfies { page: PageKey; [look: string]: string }[];

@Component({
  imports: [IonLabel, IonTabBar, IonTabButton, TabsFrameComponent],
  template: `
    <ion-tabs (ionTabsDidChange)="current.set($event.tab)">
      <ion-tab-bar slot="bottom">
        @for (tab of tabs(); track tab.tab) {
          <ion-tab-button [tab]="tab.tab">
            <i class="vm-icon" [style.--i]="'var(--i-' + tab.icon + (current() === tab.tab ? 'Fill' : '') + ')'"></i>
            <ion-label>{{ t(tab.label) }}</ion-label>
          </ion-tab-button>
        }
      </ion-tab-bar>
    </ion-tabs>
  `,
})
export default class TabsPage {
  private readonly navigation = inject(NavigationService);
  private readonly frame = viewChild.required(TabsFrameComponent);
  readonly current = signal('dashboard');
  /** Updated whenever the tab changes, because composite roles of earlier versions are replaced after the start. */
  readonly tabs = computed(() => {
    this.current();
    return TABS.filter(({ page }) => this.navigation.canAccess(page));
  });
  readonly t = t;

  constructor() {
    this.forwardPageEvents();
  }

  /**
   * If another page covers or uncovers the tabs, Ionic sends its enter and leave events only to this component. This passes them on to the
   * current tab's page, and makes sure that each page gets them only once.
   */
  private forwardPageEvents(): void {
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
