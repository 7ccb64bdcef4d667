import { inject, Injectable, signal } from '@angular/core';
import type { Tracker } from '#core/pages/analytics';
import { isPhone } from '#core/screen/device';
import { loadScript } from '#core/screen/load-script';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';

const SCRIPT = 'https://client.crisp.chat/l.js';
const UNREAD = 'countMsg';

/** The chat's queue: commands wait in it until the script is there. */
interface ChatPage {
  CRISP_WEBSITE_ID?: string;
  $crisp?: { push(command: unknown[]): unknown; get?(value: 'chat:unread:count'): number };
}

/** Talks with the support team. Without its setting there is no chat, and nothing here does anything. */
@Injectable({ providedIn: 'root' })
export class ChatService implements Tracker {
  private readonly storage = inject(StorageService);
  private readonly page = window as ChatPage;
  private knownAs = '';

  readonly isAvailable = !!settings.CHAT_SITE_ID;
  /** Messages that wait to be read. */
  readonly unread = signal(Number(localStorage.getItem(UNREAD)) || 0);

  start(): void {
    if (!this.isAvailable || this.page.$crisp) return;
    this.page.$crisp = [];
    this.page.CRISP_WEBSITE_ID = settings.CHAT_SITE_ID;
    this.tell('safe', true);
    this.tell('do', 'chat:hide');
    for (const moment of ['session:loaded', 'message:received']) this.tell('on', moment, () => this.count());
    // on a phone the chat's button would cover those of the page
    this.tell('on', 'chat:closed', () => isPhone() && this.tell('do', 'chat:hide'));
    loadScript(SCRIPT).catch(() => undefined);
  }

  open(): void {
    this.start();
    this.identify();
    this.tell('do', 'chat:show');
    this.tell('do', 'chat:open');
    this.unread.set(0);
    localStorage.removeItem(UNREAD);
  }

  /** What the support team sees beside the conversation. */
  setData(data: Record<string, string | number | boolean>): void {
    this.tell('set', 'session:data', [Object.entries(data)]);
  }

  view(title: string): void {
    this.identify();
    this.log(title, { Page: 'Open' });
  }

  event(category: string): void {
    this.log(category, { action: 'true' });
  }

  /** Tells once who is signed in, and again when it is somebody else. */
  private identify(): void {
    const garage = this.storage.get('GARAGE_INFO');
    const user = this.storage.get('GARAGE_USER_INFO');
    if (!garage || !user || this.knownAs === `${user.user_id}/${garage.garage_id}`) return;
    this.knownAs = `${user.user_id}/${garage.garage_id}`;
    this.tell('set', 'user:nickname', [`${garage.garage_name}(${user.display_name})`]);
    this.tell('set', 'user:company', [garage.garage_name]);
    if (garage.email) this.tell('set', 'user:email', [garage.email]);
    if (garage.mobile_number) this.tell('set', 'user:phone', [garage.mobile_number]);
    this.setData({ garage_id: garage.garage_id, roles: user.roles ?? '' });
  }

  private log(name: string, data: Record<string, string>): void {
    this.tell('set', 'session:event', [[[name, data]]]);
  }

  private count(): void {
    const unread = this.page.$crisp?.get?.('chat:unread:count') ?? 0;
    this.unread.set(unread);
    localStorage.setItem(UNREAD, String(unread));
  }

  private tell(...command: unknown[]): void {
    this.page.$crisp?.push(command);
  }
}
