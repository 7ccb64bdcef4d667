import { closeTopDialog } from './top-dialog';

/** Escape closes the top dialog as a phone's Back button does, and never a page. */
export function installEscapeKey(): void {
  const close = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.repeat || !closeTopDialog()) return;
    // Ionic would close it once more, and not all of them
    event.stopImmediatePropagation();
  };
  addEventListener('keydown', close, { capture: true });
}
