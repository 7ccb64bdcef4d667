import type { Tracker } from '#core/pages/analytics';
import { loadScript } from '#core/screen/load-script';

const SCRIPT = 'https://connect.facebook.net/en_US/fbevents.js';

type Pixel = ((...command: unknown[]) => void) & { callMethod?: (...command: unknown[]) => void; queue: unknown[][]; version: string };

export function pixel(id: string): Tracker {
  // the SDK's script handles the commands that wait in the queue
  const tell: Pixel = Object.assign(
    (...command: unknown[]) => void (tell.callMethod ? tell.callMethod(...command) : tell.queue.push(command)),
    { queue: [], version: '2.0' },
  );
  Object.assign(window, { fbq: tell, _fbq: tell });
  tell('init', id);
  loadScript(SCRIPT).catch(() => undefined);
  return {
    view: (title) => tell('trackCustom', `${title}-PageView`),
    event: (category, action) => tell('trackCustom', `${category}-Event`, { action }),
    signUp: () => tell('track', 'CompleteRegistration'),
  };
}
