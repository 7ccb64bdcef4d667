import { Component, ContentChild, ContentChildren, inject, QueryList, ViewChild } from '@angular/core';
import { IonTabs } from '@ionic/angular/common';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { NavigationService } from '#core/pages/navigation';
import { PageTransitionDirective } from '#shell/page-transition.directive';
import { PageWidthDirective } from '#shell/page-width.directive';

/**
 * Replaces Ionic's `IonTabs` for tabs with routes. Its module includes every Ionic component that the app uses, and the home page would
 * have to wait for them.
 */
@Component({
  selector: 'ion-tabs',
  imports: [IonRouterOutlet, PageTransitionDirective, PageWidthDirective],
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
  // not signals, because the base class reads these members directly
  @ViewChild('outlet', { read: IonRouterOutlet }) outlet!: IonRouterOutlet;
  @ContentChild(IonTabBar) tabBar!: IonTabBar;
  @ContentChildren(IonTabBar) tabBars!: QueryList<IonTabBar>;
  /** Needed by the base class, for tabs without routes. */
  readonly tabs = new QueryList<never>();
  private readonly navigation = inject(NavigationService);

  /**
   * Changing the tab creates a new history entry for the page on top of it. Adds the page's state, so that its parameters survive a reload.
   */
  override select(chosen: string | CustomEvent<{ tab: string }>): Promise<boolean> | undefined {
    const page = this.outlet.getLastRouteView(typeof chosen === 'string' ? chosen : chosen.detail.tab);
    if (page) page.savedExtras = { ...page.savedExtras, state: this.navigation.visits.get(page.url)?.state };
    return super.select(chosen);
  }
}
