/** Everything that can cover a page. */
export const DIALOGS = 'ion-modal, ion-alert, ion-action-sheet, ion-popover';

export function onDialogs(change: 'WillPresent' | 'WillDismiss' | 'DidDismiss', run: (event: Event) => void): void {
  for (const dialog of ['ionModal', 'ionAlert', 'ionActionSheet', 'ionPopover']) addEventListener(dialog + change, run);
}

/** How many frames a button may take until it is enabled again. */
const MAX_FRAMES = 10;

const nextFrame = () => new Promise(requestAnimationFrame);
const isFocusLost = () => !document.activeElement || document.activeElement === document.body;

/**
 * A disabled button loses the focus, and keyboard users would start at the top of the page again. Call this before the button is disabled,
 * and the returned function afterwards, to restore the focus. Fields don't get it back, because that would open a phone's keyboard.
 */
export function rememberFocus(): () => Promise<void> {
  // unit tests run without a document
  const pressed = typeof document === 'undefined' ? undefined : (document.activeElement as HTMLElement | null);
  if (!pressed || isFocusLost() || pressed.matches('input, textarea')) return () => Promise.resolve();
  const inner = (pressed.shadowRoot?.activeElement as HTMLElement | null) ?? pressed;
  const { pathname } = location;

  return async () => {
    // an open dialog doesn't let the focus out; a question may close before the dialog that has opened it
    const top = () => [...document.querySelectorAll<HTMLIonModalElement>(DIALOGS)].at(-1);
    for (let dialog = top(); dialog && !dialog.contains(pressed); dialog = top()) await dialog.onDidDismiss();
    for (let frame = 0; frame < MAX_FRAMES && isFocusLost() && location.pathname === pathname; frame++) {
      await nextFrame();
      if (isFocusLost()) inner.focus({ preventScroll: true });
    }
  };
}

/**
 * Releases the page as soon as a dialog starts to close. Otherwise Ionic takes the focus away from the page's fields until the dialog has
 * faded out. If another dialog closes at the same time, Ionic would also leave the page hidden from screen readers and the body marked as
 * covered.
 */
export function freePageFromDialogs(): void {
  onDialogs('WillDismiss', ({ target }) => (target as HTMLElement).classList.add('ion-disable-focus-trap'));
  const show = () => {
    if (document.querySelector(DIALOGS)) return;
    document.querySelector('ion-app > ion-router-outlet')!.removeAttribute('aria-hidden');
    document.body.classList.remove('backdrop-no-scroll');
  };
  // the dialog is removed right after this event
  onDialogs('DidDismiss', () => setTimeout(show));
}
