import { Component, ContentChild, ContentChildren, inject, QueryList, ViewChild } from '@angular/core';
import { IonTabs } from '@ionic/angular/common';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { NavigationService } from '#core/pages/navigation';
import { PageLeftDirective } from '#shell/page-left.directive';
import { PageWidthDirective } from '#shell/page-width.directive';

/**
 * Ionic's tabs, for pages with a route each. Its own component brings along every control that the app uses anywhere, and home would
 * wait for them.
 */
@Component({
  selector: 'ion-tabs',
  imports: [IonRouterOutlet, PageLeftDirective, PageWidthDirective],
  styles: `
    :host {
      position: absolute;
      inset: 0;
      display: flex;
      flex-direction: column;
      contain: layout size style;
    }
    div {
      position: relative;
      flex: 1;
      contain: layout size style;
    }
  `,
  template: `
    <div #tabsInner>
      <ion-router-outlet #outlet tabs="true" (stackWillChange)="onStackWillChange($event)" (stackDidChange)="onStackDidChange($event)" />
    </div>
    <ng-content />
  `,
})
export class TabsFrameComponent extends IonTabs {
  // the base class reads them as they are: no signals
  @ViewChild('outlet', { read: IonRouterOutlet }) outlet!: IonRouterOutlet;
  @ContentChild(IonTabBar) tabBar!: IonTabBar;
  @ContentChildren(IonTabBar) tabBars!: QueryList<IonTabBar>;
  /** Tabs without routes, of which there are none. */
  readonly tabs = new QueryList<never>();
  private readonly navigation = inject(NavigationService);

  /** The page on top of the chosen tab gets a new entry in the browser's history, where a reload must find what it was opened with. */
  override select(chosen: string | CustomEvent<{ tab: string }>): Promise<boolean> | undefined {
    const page = this.outlet.getLastRouteView(typeof chosen === 'string' ? chosen : chosen.detail.tab);
    if (page) page.savedExtras = { ...page.savedExtras, state: this.navigation.visits.get(page.url)?.state };
    return super.select(chosen);
  }
}
