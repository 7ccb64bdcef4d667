import type { Tracker } from '#core/pages/analytics';
import { loadScript } from '#core/screen/load-script';

const SCRIPT = 'https://connect.facebook.net/en_US/fbevents.js';

type Pixel = ((...command: unknown[]) => void) & { callMethod?: (...command: unknown[]) => void; queue: unknown[][]; version: string };

export function pixel(id: string): Tracker {
  // the SDK's script handles the commands that wait in the queue
  const send: Pixel = Object.assign(
    (...command: unknown[]) => void (send.callMethod ? send.callMethod(...command) : send.queue.push(command)),
    { queue: [], version: '2.0' },
  );
  Object.assign(window, { fbq: send, _fbq: send });
  send('init', id);
  loadScript(SCRIPT).catch(() => undefined);
  return {
    view: (title) => send('trackCustom', `${title}-PageView`),
    event: (category, action) => send('trackCustom', `${category}-Event`, { action }),
    signUp: () => send('track', 'CompleteRegistration'),
  };
}
