import { ErrorHandler, inject, provideAppInitializer, provideBrowserGlobalErrorListeners } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter, RouteReuseStrategy, withRouterConfig } from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { provideIonicAngular } from '@ionic/angular/provide';
import { mdTransitionAnimation } from '@ionic/core/components';
import { UnexpectedErrorHandler } from '#core/backend/errors';
import { keepEntryCopy } from '#core/pages/entry-copy';
import { PAGES } from '#core/pages/page-table';
import { keepButtonsInFields } from '#core/screen/buttons-in-fields';
import { freePageFromDialogs } from '#core/screen/focus';
import { hideNamelessIcons } from '#core/screen/icons';
import { scrollSelectsToChosen } from '#core/screen/chosen-entry';
import { showNamesOnHover } from '#core/screen/name-on-hover';
import { ignoreSecondTaps } from '#core/screen/second-tap';
import { StorageService } from '#core/session/session';
import { preloadPages } from '#shell/preload-pages';
import '#shell/icons';
import { loadSdks } from '#shell/sdks/sdks';
import { followOtherWindows } from '#shell/other-windows';
import { pages } from '#shell/pages';
import { RootComponent } from '#shell/root.component';
import { routes } from '#shell/routes';
import { StartService } from '#shell/start.service';

hideNamelessIcons();
keepEntryCopy();
void bootstrapApplication(RootComponent, {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: UnexpectedErrorHandler },
    provideIonicAngular({
      mode: 'md',
      backButtonIcon: 'arrow-back',
      spinner: 'crescent',
      // without this, Ionic loads the animation at the first change of pages, which fails if the connection is lost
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
  scrollSelectsToChosen();
  showNamesOnHover();
  await app.whenStable();
  await Promise.all([app.injector.get(StartService).keepUpToDate(), loadSdks(app.injector), preloadPages(app.injector)]);
});
