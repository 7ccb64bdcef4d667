import { Injectable } from '@angular/core';

/** Receives page views and events. The SDKs of analytics services register here once they are loaded. */
export interface Tracker {
  view?(title: string): void;
  event?(category: string, action: string): void;
  signUp?(): void;
}

/** Reports what users do. Errors in it never interrupt the user or become visible. */
@Injectable({ providedIn: 'root' })
export class AnalyticsService {
  private readonly trackers: Tracker[] = [];
  private currentPage?: string;

  /** A tracker that is added late immediately gets the current page view. */
  add(tracker: Tracker): void {
    this.trackers.push(tracker);
    const { currentPage } = this;
    if (currentPage) this.notify((item) => item.view?.(currentPage), [tracker]);
  }

  trackView(title: string): void {
    this.currentPage = title;
    this.notify((tracker) => tracker.view?.(title));
  }

  trackEvent(action: string, category: string): void {
    this.notify((tracker) => tracker.event?.(category, action));
  }

  trackSignupEvent(): void {
    this.notify((tracker) => tracker.signUp?.());
  }

  private notify(report: (tracker: Tracker) => void, trackers = this.trackers): void {
    for (const tracker of trackers)
      try {
        report(tracker);
      } catch (error) {
        console.warn('Analytics', error);
      }
  }
}
