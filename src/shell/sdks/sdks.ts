import type { Injector } from '@angular/core';
import { AnalyticsService } from '#core/pages/analytics';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';

/** Loads the SDKs of third-party services whose setting isn't empty. If one can't be loaded, the app works without it. */
export async function loadSdks(injector: Injector): Promise<void> {
  const { TRACKER_ID, PIXEL_ID, CHAT_SITE_ID, SURVEY_SCRIPT_URL } = settings;
  const analytics = injector.get(AnalyticsService);
  const storage = injector.get(StorageService);
  await Promise.allSettled([
    TRACKER_ID && import('./tracker').then(({ tracker }) => analytics.add(tracker(TRACKER_ID, storage))),
    PIXEL_ID && import('./pixel').then(({ pixel }) => analytics.add(pixel(PIXEL_ID))),
    SURVEY_SCRIPT_URL && import('./survey').then(({ startSurvey }) => startSurvey(storage)),
    CHAT_SITE_ID &&
      import('#core/messages/chat').then(({ ChatService }) => {
        const chat = injector.get(ChatService);
        chat.start();
        analytics.add(chat);
      }),
  ]);
}
