import { inject, Injectable, Injector } from '@angular/core';
import type { AlertInput } from '@ionic/angular';
import { fetchCode } from '#core/pages/missing-file';
import { presentQuestion } from '#core/screen/answer-by-key';
import { atButton } from '#core/screen/menu-place';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { placeForToast } from './toast-place';

export interface Choice<T> {
  label: string;
  value: T;
}

/** A line to type into; text unless said. */
export interface Entry {
  placeholder: string;
  type?: AlertInput['type'];
  value?: string | number;
  attributes?: AlertInput['attributes'];
  /** Why the question can't be answered so. It stays open, with all that was typed. */
  check?: (typed: string) => string | undefined;
}

export interface SheetAction {
  text: string;
  icon: string;
  /** Shown in red. */
  destructive?: boolean;
  /** Runs within the tap, before the sheet goes: browsers open a file chooser or a window only then. */
  atOnce?: true;
  run: () => unknown;
}

const NOTES = {
  SMS: { header: text('Any note for SMS (optional)'), confirm: 'SMS' },
  Call: { header: text('Any note for call (optional)'), confirm: 'Call' },
};

const MINE = text('Keep mine');
const THEIRS = text('Take theirs');
const ANOTHER = text('Save as another one');
const STORED = text('Show what is stored');
/** The roles of buttons that delete something, give it up or store it twice. */
const LOSSES = ['destructive', THEIRS, ANOTHER, STORED];

/** How long a toast may take, and its code. */
const TOAST_TIMEOUT_MS = 1000;

/** A message whose toast can't be fetched, as when the connection goes in the first seconds. */
function showPlainly(message: string): HTMLElement {
  const previous = [...document.querySelectorAll('.vm-notice')].at(-1);
  const notice = document.body.appendChild(document.createElement('div'));
  notice.className = 'vm-notice';
  notice.role = 'status';
  notice.textContent = message;
  if (previous) notice.style.bottom = `${innerHeight - previous.getBoundingClientRect().top + 8}px`;
  return notice;
}

const radios = <T>(choices: Choice<T>[], chosen: T | undefined) =>
  choices.map(({ label, value }): AlertInput => ({ type: 'radio', label: t(label), value, checked: value === chosen }));

/** What somebody answered. */
async function answerTo<T>(alert: HTMLIonAlertElement) {
  // Back may close it while it still comes
  const answered = alert.onWillDismiss<T>();
  await presentQuestion(alert, LOSSES);
  return answered;
}

/** Short messages and questions, in the user's language. Texts that hold a name are translated by the caller. */
@Injectable({ providedIn: 'root' })
export class UtilService {
  private readonly injector = inject(Injector);
  /** Until when each message stays on the screen. */
  private readonly shown = new Map<string, number>();

  // Loaded when first shown: the first page needs none of them.
  private readonly alerts = () =>
    fetchCode(() => import('@ionic/angular/alert-controller')).then((file) => this.injector.get(file.AlertController));
  private readonly sheets = () =>
    fetchCode(() => import('@ionic/angular/action-sheet-controller')).then((file) => this.injector.get(file.ActionSheetController));
  private readonly toasts = () =>
    fetchCode(() => import('@ionic/angular/toast-controller')).then((file) => this.injector.get(file.ToastController));

  /** Fetches what messages and questions are shown with. */
  async prepare(): Promise<void> {
    await Promise.allSettled([this.toasts(), this.alerts(), this.sheets()]);
  }

  /** A text that is on the screen already isn't shown twice, but stays on: many side loads may fail at once. */
  async presentToast(text: string, icon: 'warning' | 'done' = 'warning', duration = 3000): Promise<void> {
    const message = t(text);
    const isShown = this.shown.has(message);
    this.shown.set(message, Date.now() + duration);
    if (isShown) return;
    const late = new Promise<undefined>((resolve) => setTimeout(resolve, TOAST_TIMEOUT_MS));
    // behind another window nothing is drawn until the page is seen again, and whoever waits may have that window to close
    await Promise.race([this.showToast(message, icon, duration, late), late]);
  }

  private async showToast(message: string, icon: string, duration: number, late: Promise<undefined>): Promise<void> {
    const positionAnchor = placeForToast();
    const gone = () => {
      this.shown.delete(message);
      positionAnchor?.remove();
    };
    const toasts = await Promise.race([this.toasts().catch(() => undefined), late]);
    const toast = await toasts?.create({ message, icon, position: 'bottom', positionAnchor });
    void toast?.onWillDismiss().then(gone);
    await toast?.present();
    const notice = toast ? undefined : showPlainly(message);
    // 0: the message was taken back before its toast came
    if (this.shown.get(message)) this.shown.set(message, Date.now() + duration);
    const close = () => {
      const left = (this.shown.get(message) ?? 0) - Date.now();
      if (left > 0) return void setTimeout(close, left);
      if (toast) return void toast.dismiss();
      notice!.remove();
      gone();
    };
    close();
  }

  /** A stray tap beside it doesn't take away what nobody has read yet; Back and Escape close it. */
  async alert(header: string, message: string, close = 'OK'): Promise<void> {
    const alert = await (await this.alerts()).create({ header: t(header), message: t(message), buttons: [t(close)] });
    alert.addEventListener('ionBackdropTap', (tap) => tap.stopPropagation(), true);
    await answerTo(alert);
  }

  /** Back and a tap beside it cancel, unless "no" is an answer of its own. Where something would be lost, it never is. */
  async confirm(header: string, message: string, confirm: string, cancel = 'Cancel', destructive = false): Promise<boolean> {
    const alert = await (
      await this.alerts()
    ).create({
      backdropDismiss: cancel === 'Cancel' || destructive,
      header: t(header),
      message: t(message),
      buttons: [
        { text: t(cancel), role: 'cancel' },
        { text: t(confirm), role: destructive ? 'destructive' : 'confirm' },
      ],
    });
    return ['confirm', 'destructive'].includes((await answerTo(alert)).role ?? '');
  }

  /** Whether somebody goes on though what they typed isn't stored. */
  confirmLoss(): Promise<boolean> {
    return this.confirm('Changes not saved', 'Do you want to continue without saving your changes?', 'Yes', 'Cancel', true);
  }

  /** Whether one's own change stays where somebody else was faster with another. Undefined when the user wants to look first. */
  async askWhoseStays(message: string): Promise<boolean | undefined> {
    const way = await this.decide(message, [THEIRS, MINE], 'Cancel', 'Somebody else has changed this meanwhile');
    return way && way === MINE;
  }

  /** What was saved without an answer, or in another window, is stored, and something else is saved now: whether that is another record. */
  async askIfAnother(
    news: string = text('Your first try was stored after all'),
    message: string = text('It is as you had sent it then. Is this another one?'),
  ): Promise<boolean> {
    return !!(await this.decide(message, [ANOTHER], 'Cancel', news));
  }

  /** The same where there can't be another one: whether the form goes on as that of what is stored. */
  async askToShowStored(): Promise<boolean> {
    const message = 'It is as you had sent it then. Look at it before you save once more.';
    return !!(await this.decide(message, [STORED], 'Cancel', 'Your first try was stored after all'));
  }

  /** Whether somebody leaves a page that has saved something without an answer. */
  askToLeaveUnanswered(): Promise<boolean> {
    const message = 'No answer came to what you saved here. Look whether it is there before you enter it once more.';
    return this.confirm('This may be stored all the same', message, 'Leave', 'Cancel', true);
  }

  /** One of several, as radio buttons. Undefined when closed without a choice. */
  async choose<T>(header: string, choices: Choice<T>[], chosen?: T, confirm = 'OK', message = ''): Promise<T | undefined> {
    return this.ask<T>(header, radios(choices, chosen), confirm, message);
  }

  /** As `choose`, with a way to change the choices themselves in place of "Cancel". */
  async chooseOr<T>(
    header: string,
    choices: Choice<T>[],
    chosen: T | undefined,
    other: string,
  ): Promise<{ chosen: T } | 'other' | undefined> {
    const alert = await (
      await this.alerts()
    ).create({
      header: t(header),
      inputs: radios(choices, chosen),
      buttons: [
        { text: t(other), role: 'other' },
        { text: t('OK'), role: 'confirm' },
      ],
    });
    const { role, data } = await answerTo<{ values?: T }>(alert);
    if (role === 'other') return role;
    return role === 'confirm' && data?.values !== undefined ? { chosen: data.values } : undefined;
  }

  /** Any number of several, as check boxes. Undefined when cancelled. */
  async chooseSome<T>(header: string, choices: Choice<T>[], chosen: readonly T[]): Promise<T[] | undefined> {
    const inputs = choices.map(({ label, value }): AlertInput => ({
      type: 'checkbox',
      label: t(label),
      value,
      checked: chosen.includes(value),
    }));
    return this.ask<T[]>(header, inputs, 'OK');
  }

  /**
   * Several ways to go on, each a button. Undefined when the user doesn't want to; without a button for that, a tap beside says it. What
   * opens a window runs `atOnce`, as that of a sheet.
   */
  async decide<T extends string>(
    message: string,
    ways: readonly T[],
    cancel = 'Cancel',
    header = '',
    atOnce?: (way: T) => unknown,
  ): Promise<T | undefined> {
    const handle = (way: T) => {
      atOnce?.(way);
      // a second press may come before the question has gone
      atOnce = undefined;
    };
    const no = cancel ? [{ text: t(cancel), role: 'cancel' }] : [];
    const buttons = [...no, ...ways.map((way) => ({ text: t(way), role: way, handler: () => handle(way) }))];
    const alert = await (await this.alerts()).create({ header: t(header), message: t(message), buttons });
    const { role } = await answerTo(alert);
    return ways.find((way) => way === role);
  }

  /** A note to add to a call or a message. Undefined when cancelled; the note may be empty. */
  async showActionModel(type: keyof typeof NOTES): Promise<string | undefined> {
    const { header, confirm } = NOTES[type];
    return this.enter(header, { type: 'text', placeholder: 'Add note' }, confirm);
  }

  /** One line of text. Undefined when cancelled. */
  async enter(header: string, field: Entry, confirm = 'OK', message = '', cancel = 'Cancel'): Promise<string | undefined> {
    return (await this.fill(header, { text: field }, confirm, message, cancel))?.text;
  }

  /** A few short texts at once, by name. Undefined when cancelled. */
  async fill<K extends string>(
    header: string,
    fields: Record<K, Entry>,
    confirm = 'OK',
    message = '',
    cancel = 'Cancel',
  ): Promise<Record<K, string> | undefined> {
    const entries = Object.entries<Entry>(fields);
    const inputs = entries.map(([name, { check: _check, ...field }]) => ({
      ...field,
      name,
      value: String(field.value ?? ''),
      placeholder: t(field.placeholder),
    }));
    const errorIn = (typed: Record<string, string>) => entries.map(([name, { check }]) => check?.(typed[name]!)).find(Boolean);
    return this.ask<Record<K, string>>(header, inputs, confirm, message, cancel, errorIn);
  }

  private async ask<T>(
    header: string,
    inputs: AlertInput[],
    confirm: string,
    message = '',
    cancel = 'Cancel',
    errorIn?: (answer: T) => string | undefined,
  ): Promise<T | undefined> {
    const take = (answer: T) => {
      const error = errorIn?.(answer);
      if (error) void this.presentToast(error);
      return !error;
    };
    const alert = await (
      await this.alerts()
    ).create({
      header: t(header),
      message: t(message),
      inputs,
      buttons: [
        { text: t(cancel), role: 'cancel' },
        { text: t(confirm), role: 'confirm', handler: take },
      ],
    });
    const { role, data } = await answerTo<{ values?: T }>(alert);
    return role === 'confirm' ? data?.values : undefined;
  }

  /** Runs the chosen action, after the sheet has gone. */
  async actions(header: string, actions: SheetAction[], close = 'Close'): Promise<void> {
    // a message would cover the last entries
    for (const toast of document.querySelectorAll('ion-toast')) void toast.dismiss();
    const place = atButton(actions.length);
    const sheet = await (
      await this.sheets()
    ).create({
      ...(place && { cssClass: 'vm-at-button', animated: false }),
      header: t(header),
      buttons: [
        ...actions.map(({ text, icon, destructive, atOnce, run }, index) => ({
          text: t(text),
          icon,
          role: destructive ? 'destructive' : undefined,
          data: index,
          handler: atOnce && (() => void run()),
        })),
        { text: t(close), icon: 'close', role: 'cancel' },
      ],
    });
    for (const [name, value] of Object.entries(place ?? {})) sheet.style.setProperty(name, value);
    await sheet.present();
    const { data } = await sheet.onDidDismiss<number>();
    const chosen = data === undefined ? undefined : actions[data];
    if (chosen && !chosen.atOnce) await chosen.run();
  }
}
