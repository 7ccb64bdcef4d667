/** What may lie over a page. */
export const DIALOGS = 'ion-modal, ion-alert, ion-action-sheet, ion-popover';

export function onDialogs(change: 'WillPresent' | 'WillDismiss' | 'DidDismiss', run: (event: Event) => void): void {
  for (const dialog of ['ionModal', 'ionAlert', 'ionActionSheet', 'ionPopover']) addEventListener(dialog + change, run);
}

/** In frames: how long a button may take until it is drawn as pressable again. */
const MAX_FRAMES = 10;

const nextFrame = () => new Promise(requestAnimationFrame);
const isNowhere = () => !document.activeElement || document.activeElement === document.body;

/**
 * A button that can't be pressed loses the focus, and who uses a keyboard would begin at the top of the page again. Called before that,
 * this remembers it; the function that it answers with gives the focus back. Not to a field: that would open a phone's keyboard.
 */
export function holdFocus(): () => Promise<void> {
  // what stands behind the screens is tested without a document
  const pressed = typeof document === 'undefined' ? undefined : (document.activeElement as HTMLElement | null);
  if (!pressed || isNowhere() || pressed.matches('input, textarea')) return () => Promise.resolve();
  const inner = (pressed.shadowRoot?.activeElement as HTMLElement | null) ?? pressed;
  const { pathname } = location;

  return async () => {
    // a dialog keeps the focus to itself until it has gone, and the question that closed it may go before
    const top = () => [...document.querySelectorAll<HTMLIonModalElement>(DIALOGS)].at(-1);
    for (let dialog = top(); dialog && !dialog.contains(pressed); dialog = top()) await dialog.onDidDismiss();
    for (let frame = 0; frame < MAX_FRAMES && isNowhere() && location.pathname === pathname; frame++) {
      await nextFrame();
      if (isNowhere()) inner.focus({ preventScroll: true });
    }
  };
}

/**
 * The page under a dialog is free as soon as that begins to close. Ionic would take the cursor back from the page's fields until the dialog has
 * faded out. And it takes one that still fades out for open: the page of somebody who answers quickly stayed hidden from screen readers, and the
 * body marked as covered.
 */
export function freePageFromDialogs(): void {
  onDialogs('WillDismiss', ({ target }) => (target as HTMLElement).classList.add('ion-disable-focus-trap'));
  const show = () => {
    if (document.querySelector(DIALOGS)) return;
    document.querySelector('ion-app > ion-router-outlet')!.removeAttribute('aria-hidden');
    document.body.classList.remove('backdrop-no-scroll');
  };
  // it is taken out right after it has told
  onDialogs('DidDismiss', () => setTimeout(show));
}
