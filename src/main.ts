import { ErrorHandler, inject, provideAppInitializer, provideBrowserGlobalErrorListeners } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter, RouteReuseStrategy, withRouterConfig } from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { provideIonicAngular } from '@ionic/angular/provide';
import { mdTransitionAnimation } from '@ionic/core/components';
import { FaultHandler } from '#core/backend/errors';
import { PAGES } from '#core/pages/page-table';
import { keepButtonsInFields } from '#core/screen/buttons-in-fields';
import { freePageFromDialogs } from '#core/screen/focus';
import { hideNamelessIcons } from '#core/screen/icons';
import { openListsAtChosen } from '#core/screen/chosen-entry';
import { showNamesOnHover } from '#core/screen/name-on-hover';
import { ignoreSecondTaps } from '#core/screen/second-tap';
import { StorageService } from '#core/session/session';
import { fetchAhead } from '#shell/fetch-ahead';
import '#shell/icons';
import { addKits } from '#shell/kits/kits';
import { followOtherWindows } from '#shell/other-windows';
import { pages } from '#shell/pages';
import { RootComponent } from '#shell/root.component';
import { routes } from '#shell/routes';
import { StartService } from '#shell/start.service';

hideNamelessIcons();
void bootstrapApplication(RootComponent, {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: FaultHandler },
    provideIonicAngular({
      mode: 'md',
      backButtonIcon: 'arrow-back',
      spinner: 'crescent',
      // without it the first change of pages would ask for a file, and a page that comes in while the connection is lost wouldn't load
      navAnimation: mdTransitionAnimation,
      animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
    }),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    { provide: PAGES, useValue: pages },
    provideRouter(routes, withRouterConfig({ canceledNavigationResolution: 'computed' })),
    provideAppInitializer(() => inject(StartService).prepare()),
  ],
}).then(async (app) => {
  followOtherWindows(app.injector.get(StorageService));
  ignoreSecondTaps();
  keepButtonsInFields();
  freePageFromDialogs();
  openListsAtChosen();
  showNamesOnHover();
  await app.whenStable();
  await Promise.all([app.injector.get(StartService).keepCurrent(), addKits(app.injector), fetchAhead(app.injector)]);
});
