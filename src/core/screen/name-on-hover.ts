const BUTTONS = 'button, ion-button, a';

/** Ionic hands the name of its button on to the one within. */
const nameOf = (button: Element) => button.ariaLabel ?? button.shadowRoot?.querySelector('[aria-label]')?.ariaLabel;

/** The mouse resting on an icon shows the name that screen readers say. It goes with the mouse, since the name may change. */
export function showNamesOnHover(): void {
  let named: HTMLElement | null = null;
  addEventListener('mouseover', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>(BUTTONS);
    if (button === named) return;
    named?.removeAttribute('title');
    const name = button && !button.title && nameOf(button);
    named = name ? button : null;
    if (name) button.title = name;
  });
}
