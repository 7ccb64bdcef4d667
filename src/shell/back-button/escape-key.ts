import { closeTopDialog } from './top-dialog';

/** Lets the Escape key close the top dialog, like a phone's Back button, but never a page. */
export function installEscapeKey(): void {
  const close = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.repeat || !closeTopDialog()) return;
    // Ionic would close some dialogs, too, and then the next one
    event.stopImmediatePropagation();
  };
  addEventListener('keydown', close, { capture: true });
}
