import type { Tracker } from '#core/pages/analytics';
import { loadScript } from '#core/screen/load-script';
import type { StorageService } from '#core/session/session';

const SCRIPT = 'https://www.googletagmanager.com/gtag/js?id=';

export function tracker(id: string, storage: StorageService): Tracker {
  const queue = ((window as { dataLayer?: unknown[] }).dataLayer ??= []);
  const tell: (...command: unknown[]) => void = function () {
    // eslint-disable-next-line prefer-rest-params -- its script overlooks arrays
    queue.push(arguments);
  };
  tell('js', new Date());
  tell('config', id, { send_page_view: false });
  loadScript(SCRIPT + encodeURIComponent(id)).catch(() => undefined);
  return {
    view: (page_title) => tell('event', 'page_view', { page_title, user_id: storage.get('GARAGE_INFO')?.garage_id }),
    event: (event_category, action) => tell('event', action, { event_category }),
  };
}
