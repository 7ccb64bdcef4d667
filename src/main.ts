import { ErrorHandler, inject, provideAppInitializer, provideBrowserGlobalErrorListeners } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter, RouteReuseStrategy, withRouterConfig } from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { provideIonicAngular } from '@ionic/angular/provide';
import { FaultHandler } from './app/core/errors';
import { PAGES } from './app/core/page-table';
import { StorageService } from './app/core/session';
import { fetchAhead } from './app/shell/fetch-ahead';
import './app/shell/icons';
import { addKits } from './app/shell/kits/kits';
import { followOtherWindows } from './app/shell/other-windows';
import { pages } from './app/shell/pages';
import { RootComponent } from './app/shell/root.component';
import { routes } from './app/shell/routes';
import { StartService } from './app/shell/start.service';

void bootstrapApplication(RootComponent, {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: FaultHandler },
    provideIonicAngular({
      mode: 'md',
      backButtonIcon: 'arrow-back',
      spinner: 'crescent',
      animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
    }),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    { provide: PAGES, useValue: pages },
    provideRouter(routes, withRouterConfig({ canceledNavigationResolution: 'computed' })),
    provideAppInitializer(() => inject(StartService).prepare()),
  ],
}).then(async (app) => {
  followOtherWindows(app.injector.get(StorageService));
  await app.whenStable();
  await Promise.all([app.injector.get(StartService).keepCurrent(), addKits(app.injector), fetchAhead(app.injector)]);
});
