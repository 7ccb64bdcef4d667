import { addIcons } from 'ionicons';

/** `{ chevronDown }` becomes `<ion-icon name="chevron-down">`. */
export function useIcons(svgs: Record<string, string>): void {
  for (const [name, svg] of Object.entries(svgs)) addIcons({ [name]: `data:image/svg+xml;utf8,${svg}` });
}

/**
 * For rows by the hundred, at a tenth of the cost: `{ phone }` becomes `<i class="vm-icon" style="--i: var(--i-phone)"></i>`. They stand
 * under each other in one picture, since each picture costs the browser as much as a small page.
 */
export function usePlainIcons(svgs: Record<string, string>): void {
  const icons = Object.entries(svgs);
  const rows = icons.map(([, svg], row) => svg.replace('<svg', `<svg y="${row * 256}" height="256"`));
  const sheet = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 ${icons.length * 256}">${rows.join('')}</svg>`;
  const address = URL.createObjectURL(new Blob([sheet], { type: 'image/svg+xml' }));
  for (const [row, [name]] of icons.entries())
    document.documentElement.style.setProperty(`--i-${name}`, `url("${address}") 0 ${-row}em / 1em auto`);
}

/**
 * Icons stand beside a text, or in a button that has a name: screen readers pass over those without one of their own. Must be called before
 * the first icon's code is there, since a browser element can't be changed once it is defined.
 */
export function hideNamelessIcons(): void {
  const define = customElements.define.bind(customElements);
  customElements.define = (name, element, options) => {
    const icon = element.prototype as HTMLElement & { connectedCallback?: (this: HTMLElement) => void };
    const { connectedCallback } = icon;
    if (name === 'ion-icon')
      icon.connectedCallback = function () {
        // a page gives the name right after the icon
        queueMicrotask(() => this.hasAttribute('aria-label') || this.setAttribute('aria-hidden', 'true'));
        connectedCallback?.call(this);
      };
    define(name, element, options);
  };
}
