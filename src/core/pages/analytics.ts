import { Injectable } from '@angular/core';

/** Where views and events go. Kits of outside services add themselves once they are loaded. */
export interface Tracker {
  view?(title: string): void;
  event?(category: string, action: string): void;
  signUp?(): void;
}

/** Reports what users do. It never stops an action and never shows anything. */
@Injectable({ providedIn: 'root' })
export class AnalyticsService {
  private readonly trackers: Tracker[] = [];
  private present?: string;

  /** A kit that comes late learns what the user is looking at. */
  add(tracker: Tracker): void {
    this.trackers.push(tracker);
    const { present } = this;
    if (present) this.tell((one) => one.view?.(present), [tracker]);
  }

  trackView(title: string): void {
    this.present = title;
    this.tell((tracker) => tracker.view?.(title));
  }

  trackEvent(action: string, category: string): void {
    this.tell((tracker) => tracker.event?.(category, action));
  }

  trackSignupEvent(): void {
    this.tell((tracker) => tracker.signUp?.());
  }

  private tell(report: (tracker: Tracker) => void, trackers = this.trackers): void {
    for (const tracker of trackers)
      try {
        report(tracker);
      } catch (error) {
        console.warn('Analytics', error);
      }
  }
}
