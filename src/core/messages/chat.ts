import { inject, Injectable, signal } from '@angular/core';
import type { Tracker } from '#core/pages/analytics';
import { isPhone } from '#core/screen/device';
import { loadScript } from '#core/screen/load-script';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';

const SCRIPT = 'https://client.crisp.chat/l.js';
const UNREAD = 'countMsg';

/** The global variables of the chat's script. Commands wait in the array `$crisp` until the script is loaded. */
interface ChatPage {
  CRISP_WEBSITE_ID?: string;
  $crisp?: { push(command: unknown[]): unknown; get?(value: 'chat:unread:count'): number };
}

/** The chat with the support team. Does nothing if `CHAT_SITE_ID` is empty. */
@Injectable({ providedIn: 'root' })
export class ChatService implements Tracker {
  private readonly storage = inject(StorageService);
  private readonly page = window as ChatPage;
  private identifiedAs = '';

  readonly isAvailable = !!settings.CHAT_SITE_ID;
  /** The number of unread messages. */
  readonly unread = signal(Number(localStorage.getItem(UNREAD)) || 0);

  start(): void {
    if (!this.isAvailable || this.page.$crisp) return;
    this.page.$crisp = [];
    this.page.CRISP_WEBSITE_ID = settings.CHAT_SITE_ID;
    this.send('safe', true);
    this.send('do', 'chat:hide');
    for (const moment of ['session:loaded', 'message:received']) this.send('on', moment, () => this.count());
    // on a phone, the chat's button would cover the buttons of the page
    this.send('on', 'chat:closed', () => isPhone() && this.send('do', 'chat:hide'));
    loadScript(SCRIPT).catch(() => undefined);
  }

  open(): void {
    this.start();
    this.identify();
    this.send('do', 'chat:show');
    this.send('do', 'chat:open');
    this.unread.set(0);
    localStorage.removeItem(UNREAD);
  }

  /** Sends data that the support team sees next to the conversation. */
  setData(data: Record<string, string | number | boolean>): void {
    this.send('set', 'session:data', [Object.entries(data)]);
  }

  view(title: string): void {
    this.identify();
    this.log(title, { Page: 'Open' });
  }

  event(category: string): void {
    this.log(category, { action: 'true' });
  }

  /** Sends the user's details once, and again after another user or garage has signed in. */
  private identify(): void {
    const garage = this.storage.get('GARAGE_INFO');
    const user = this.storage.get('GARAGE_USER_INFO');
    if (!garage || !user || this.identifiedAs === `${user.user_id}/${garage.garage_id}`) return;
    this.identifiedAs = `${user.user_id}/${garage.garage_id}`;
    this.send('set', 'user:nickname', [`${garage.garage_name}(${user.display_name})`]);
    this.send('set', 'user:company', [garage.garage_name]);
    if (garage.email) this.send('set', 'user:email', [garage.email]);
    if (garage.mobile_number) this.send('set', 'user:phone', [garage.mobile_number]);
    this.setData({ garage_id: garage.garage_id, roles: user.roles ?? '' });
  }

  private log(name: string, data: Record<string, string>): void {
    this.send('set', 'session:event', [[[name, data]]]);
  }

  private count(): void {
    const unread = this.page.$crisp?.get?.('chat:unread:count') ?? 0;
    this.unread.set(unread);
    localStorage.setItem(UNREAD, String(unread));
  }

  private send(...command: unknown[]): void {
    this.page.$crisp?.push(command);
  }
}
