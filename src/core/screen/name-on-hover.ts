const BUTTONS = 'button, ion-button, a';

/** Ionic moves the name of `<ion-button>` to the button inside. */
const nameOf = (button: Element) => button.ariaLabel ?? button.shadowRoot?.querySelector('[aria-label]')?.ariaLabel;

/** Shows the accessible name of an icon button as a tooltip. The tooltip is removed when the mouse leaves, because the name may change. */
export function showNamesOnHover(): void {
  let buttonWithTitle: HTMLElement | null = null;
  addEventListener('mouseover', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>(BUTTONS);
    if (button === buttonWithTitle) return;
    buttonWithTitle?.removeAttribute('title');
    const name = button && !button.title && nameOf(button);
    buttonWithTitle = name ? button : null;
    if (name) button.title = name;
  });
}
