/**
 * On phones Ionic moves a field above the keyboard once it has the focus, and makes it deaf while it moves. A button that stands in the field
 * needs no keyboard: moved away between finger down and finger up, it would never hear of its tap. The mark is Ionic's own.
 */
export function keepButtonsInFields(): void {
  const keep = ({ target }: FocusEvent) => {
    const pressed = target as Element;
    if (pressed.matches('input, textarea')) return;
    const field = pressed.closest('ion-input, ion-textarea')?.querySelector('input, textarea');
    field?.setAttribute('data-ionic-skip-scroll-assist', 'true');
  };
  // before the field itself hears of it
  addEventListener('focusin', keep, { capture: true });
}
