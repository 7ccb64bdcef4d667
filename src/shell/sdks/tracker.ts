import type { Tracker } from '#core/pages/analytics';
import { loadScript } from '#core/screen/load-script';
import type { StorageService } from '#core/session/session';

const SCRIPT = 'https://www.googletagmanager.com/gtag/js?id=';

export function tracker(id: string, storage: StorageService): Tracker {
  const queue = ((window as { dataLayer?: unknown[] }).dataLayer ??= []);
  const send: (...command: unknown[]) => void = function () {
    // eslint-disable-next-line prefer-rest-params -- the SDK's script ignores arrays
    queue.push(arguments);
  };
  send('js', new Date());
  send('config', id, { send_page_view: false });
  loadScript(SCRIPT + encodeURIComponent(id)).catch(() => undefined);
  return {
    view: (page_title) => send('event', 'page_view', { page_title, user_id: storage.get('GARAGE_INFO')?.garage_id }),
    event: (event_category, action) => send('event', action, { event_category }),
  };
}
