/**
 * On phones, Ionic moves a focused field above the keyboard and ignores taps during that time. A button inside the field would miss its own
 * tap, because it moves away between touch and release. This sets Ionic's attribute that turns it off.
 */
export function keepButtonsInFields(): void {
  const keep = ({ target }: FocusEvent) => {
    const pressed = target as Element;
    if (pressed.matches('input, textarea')) return;
    const field = pressed.closest('ion-input, ion-textarea')?.querySelector('input, textarea');
    field?.setAttribute('data-ionic-skip-scroll-assist', 'true');
  };
  // must run before Ionic's own listener
  addEventListener('focusin', keep, { capture: true });
}
