import { Injectable } from '@angular/core';

/** Where views and events go. Kits of outside services add themselves once they are loaded. */
export interface Tracker {
  view?(title: string): void;
  event?(category: string, action: string): void;
}

/** Reports what users do. It never stops an action and never shows anything. */
@Injectable({ providedIn: 'root' })
export class AnalyticsService {
  private readonly trackers: Tracker[] = [];

  add(tracker: Tracker): void {
    this.trackers.push(tracker);
  }

  trackView(title: string): void {
    this.tell((tracker) => tracker.view?.(title));
  }

  trackEvent(action: string, category: string): void {
    this.tell((tracker) => tracker.event?.(category, action));
  }

  private tell(report: (tracker: Tracker) => void): void {
    for (const tracker of this.trackers)
      try {
        report(tracker);
      } catch (error) {
        console.warn('Analytics', error);
      }
  }
}
