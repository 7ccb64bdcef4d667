import { inject, Injectable, Injector } from '@angular/core';
import type { AlertInput } from '@ionic/angular';
import { fetchCode } from '#core/pages/missing-file';
import { presentQuestion } from '#core/screen/answer-by-key';
import { menuPosition } from '#core/screen/menu-position';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { createToastAnchor } from './toast-position';

export interface Choice<T> {
  label: string;
  value: T;
}

/** A text field in a question. */
export interface PromptField {
  placeholder: string;
  type?: AlertInput['type'];
  value?: string | number;
  attributes?: AlertInput['attributes'];
  /** Returns an error message if the input isn't accepted. The question then stays open and keeps the input. */
  check?: (typed: string) => string | undefined;
}

export interface SheetAction {
  text: string;
  icon: string;
  /** Shown in red. */
  destructive?: boolean;
  /** Runs the action during the tap, before the sheet has closed. Browsers open a file chooser or a window only then. */
  immediate?: true;
  run: () => unknown;
}

const NOTES = {
  SMS: { header: text('Any note for SMS (optional)'), confirm: 'SMS' },
  Call: { header: text('Any note for call (optional)'), confirm: 'Call' },
};

const MINE = text('Keep mine');
const THEIRS = text('Use theirs');
const ANOTHER = text('Save as another');
const STORED = text('Show what was saved');
/** The roles of buttons that delete, discard or duplicate something. */
const DESTRUCTIVE_ROLES = ['destructive', THEIRS, ANOTHER, STORED];

/** How long the caller waits for a toast, including its code. */
const TOAST_TIMEOUT_MS = 1000;

/** Shows a message without Ionic, for example if the connection is lost before the code of toasts is loaded. */
function showNotice(message: string): HTMLElement {
  const previous = [...document.querySelectorAll('.vm-notice')].at(-1);
  const notice = document.body.appendChild(document.createElement('div'));
  notice.className = 'vm-notice';
  notice.role = 'status';
  notice.textContent = message;
  if (previous) notice.style.bottom = `${innerHeight - previous.getBoundingClientRect().top + 8}px`;
  return notice;
}

const radioInputs = <T>(choices: Choice<T>[], chosen: T | undefined) =>
  choices.map(({ label, value }): AlertInput => ({ type: 'radio', label: t(label), value, checked: value === chosen }));

async function presentAndWait<T>(alert: HTMLIonAlertElement) {
  // before the alert is shown, because Back may close it while it opens
  const answered = alert.onWillDismiss<T>();
  await presentQuestion(alert, DESTRUCTIVE_ROLES);
  return answered;
}

/** Shows short messages and questions. They are translated here, except for texts that contain a name, which the caller translates. */
@Injectable({ providedIn: 'root' })
export class UtilService {
  private readonly injector = inject(Injector);
  /** The time until which each message is shown. */
  private readonly shown = new Map<string, number>();

  // loaded on first use, because the first page needs none of them
  private readonly alerts = () =>
    fetchCode(() => import('@ionic/angular/alert-controller')).then((file) => this.injector.get(file.AlertController));
  private readonly sheets = () =>
    fetchCode(() => import('@ionic/angular/action-sheet-controller')).then((file) => this.injector.get(file.ActionSheetController));
  private readonly toasts = () =>
    fetchCode(() => import('@ionic/angular/toast-controller')).then((file) => this.injector.get(file.ToastController));

  /** Loads the code for messages and questions in advance. */
  async prepare(): Promise<void> {
    await Promise.allSettled([this.toasts(), this.alerts(), this.sheets()]);
  }

  /** If the same message is already shown, it only stays longer, because many requests may fail at once. */
  async presentToast(text: string, icon: 'warning' | 'done' = 'warning', duration = 3000): Promise<void> {
    const message = t(text);
    const isShown = this.shown.has(message);
    this.shown.set(message, Date.now() + duration);
    if (isShown) return;
    const late = new Promise<undefined>((resolve) => setTimeout(resolve, TOAST_TIMEOUT_MS));
    // a hidden page shows no toast, but the caller may have to close the window that covers it
    await Promise.race([this.showToast(message, icon, duration, late), late]);
  }

  private async showToast(message: string, icon: string, duration: number, late: Promise<undefined>): Promise<void> {
    const positionAnchor = createToastAnchor();
    const forget = () => {
      this.shown.delete(message);
      positionAnchor?.remove();
    };
    const toasts = await Promise.race([this.toasts().catch(() => undefined), late]);
    const toast = await toasts?.create({ message, icon, position: 'bottom', positionAnchor });
    void toast?.onWillDismiss().then(forget);
    await toast?.present();
    const notice = toast ? undefined : showNotice(message);
    // not if the toast was closed while it was opening
    if (this.shown.get(message)) this.shown.set(message, Date.now() + duration);
    const close = () => {
      const remainingMs = (this.shown.get(message) ?? 0) - Date.now();
      if (remainingMs > 0) return void setTimeout(close, remainingMs);
      if (toast) return void toast.dismiss();
      notice!.remove();
      forget();
    };
    close();
  }

  /** A tap outside doesn't close the message, since the user may not have read it. Back and Escape do. */
  async alert(header: string, message: string, close = 'OK'): Promise<void> {
    const alert = await (await this.alerts()).create({ header: t(header), message: t(message), buttons: [t(close)] });
    alert.addEventListener('ionBackdropTap', (tap) => tap.stopPropagation(), true);
    await presentAndWait(alert);
  }

  /**
   * Back and a tap outside cancel the question, unless "No" is an answer in its own right. A destructive question can always be cancelled
   * this way.
   */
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
    return ['confirm', 'destructive'].includes((await presentAndWait(alert)).role ?? '');
  }

  /** Asks whether to continue although the input isn't saved. */
  confirmLoss(): Promise<boolean> {
    return this.confirm('Changes not saved', 'Do you want to continue without saving your changes?', 'Yes', 'Cancel', true);
  }

  /**
   * Asks whose change to keep if a colleague was faster: true for the user's, false for the colleague's, undefined if the user wants to
   * look first.
   */
  async askToKeepMine(message: string): Promise<boolean | undefined> {
    const way = await this.decide(message, [THEIRS, MINE], 'Cancel', 'A colleague has changed this');
    return way && way === MINE;
  }

  /** Asks whether the input is another record, because an earlier attempt or another window has already stored one with other content. */
  async askIfAnotherRecord(
    header: string = text('Your first attempt was saved after all'),
    message: string = text('It contains what you entered the first time. Do you want to save this as another one?'),
  ): Promise<boolean> {
    return !!(await this.decide(message, [ANOTHER], 'Cancel', header));
  }

  /** Asks whether to continue with the record that the first attempt has stored. For records of which there can't be another one. */
  async askToShowStored(): Promise<boolean> {
    const message = 'It contains what you entered the first time. Please check it before you save again.';
    return !!(await this.decide(message, [STORED], 'Cancel', 'Your first attempt was saved after all'));
  }

  /** Asks whether to leave a page although one of its requests got no response. */
  askToLeaveUnanswered(): Promise<boolean> {
    const message = "The server didn't confirm what you saved here. Check whether it is there before you enter it again.";
    return this.confirm('This may have been saved', message, 'Leave', 'Cancel', true);
  }

  /** Lets the user choose one option with radio buttons. Returns undefined if nothing was chosen. */
  async choose<T>(header: string, choices: Choice<T>[], chosen?: T, confirm = 'OK', message = ''): Promise<T | undefined> {
    return this.ask<T>(header, radioInputs(choices, chosen), confirm, message);
  }

  /** Like `choose`, but "Cancel" is replaced by the button `other`, which is for changing the options. */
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
      inputs: radioInputs(choices, chosen),
      buttons: [
        { text: t(other), role: 'other' },
        { text: t('OK'), role: 'confirm' },
      ],
    });
    const { role, data } = await presentAndWait<{ values?: T }>(alert);
    if (role === 'other') return role;
    return role === 'confirm' && data?.values !== undefined ? { chosen: data.values } : undefined;
  }

  /** Lets the user choose any number of options with check boxes. Returns undefined if cancelled. */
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
   * Shows a button for each way to continue. Returns undefined if the user cancels; with an empty `cancel`, only a tap outside does that.
   * `immediate` runs during the tap, as for `SheetAction`.
   */
  async decide<T extends string>(
    message: string,
    ways: readonly T[],
    cancel = 'Cancel',
    header = '',
    immediate?: (way: T) => unknown,
  ): Promise<T | undefined> {
    const handle = (way: T) => {
      immediate?.(way);
      // the user may press again before the question has closed
      immediate = undefined;
    };
    const no = cancel ? [{ text: t(cancel), role: 'cancel' }] : [];
    const buttons = [...no, ...ways.map((way) => ({ text: t(way), role: way, handler: () => handle(way) }))];
    const alert = await (await this.alerts()).create({ header: t(header), message: t(message), buttons });
    const { role } = await presentAndWait(alert);
    return ways.find((way) => way === role);
  }

  /** Asks for a note to add to a call or message. Returns undefined if cancelled. The note may be empty. */
  async showActionModel(type: keyof typeof NOTES): Promise<string | undefined> {
    const { header, confirm } = NOTES[type];
    return this.enter(header, { type: 'text', placeholder: 'Add note' }, confirm);
  }

  /** Asks for a line of text. Returns undefined if cancelled. */
  async enter(header: string, field: PromptField, confirm = 'OK', message = '', cancel = 'Cancel'): Promise<string | undefined> {
    return (await this.fill(header, { text: field }, confirm, message, cancel))?.text;
  }

  /** Asks for a few short texts at once. Returns them by the names of their fields, or undefined if cancelled. */
  async fill<K extends string>(
    header: string,
    fields: Record<K, PromptField>,
    confirm = 'OK',
    message = '',
    cancel = 'Cancel',
  ): Promise<Record<K, string> | undefined> {
    const entries = Object.entries<PromptField>(fields);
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
    const accept = (answer: T) => {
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
        { text: t(confirm), role: 'confirm', handler: accept },
      ],
    });
    const { role, data } = await presentAndWait<{ values?: T }>(alert);
    return role === 'confirm' ? data?.values : undefined;
  }

  /** Lets the user choose an action, which runs after the sheet has closed. */
  async showActions(header: string, choices: SheetAction[], close = 'Close'): Promise<void> {
    // a toast would cover the last actions
    for (const toast of document.querySelectorAll('ion-toast')) void toast.dismiss();
    const position = menuPosition(choices.length);
    const sheet = await (
      await this.sheets()
    ).create({
      ...(position && { cssClass: 'vm-at-button', animated: false }),
      header: t(header),
      buttons: [
        ...choices.map(({ text, icon, destructive, immediate, run }, index) => ({
          text: t(text),
          icon,
          role: destructive ? 'destructive' : undefined,
          data: index,
          handler: immediate && (() => void run()),
        })),
        { text: t(close), icon: 'close', role: 'cancel' },
      ],
    });
    for (const [name, value] of Object.entries(position ?? {})) sheet.style.setProperty(name, value);
    await sheet.present();
    const { data } = await sheet.onDidDismiss<number>();
    const chosen = data === undefined ? undefined : choices[data];
    if (chosen && !chosen.immediate) await chosen.run();
  }
}
