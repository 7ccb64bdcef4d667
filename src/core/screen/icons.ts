import { addIcons } from 'ionicons';

/** `{ chevronDown }` registers `<ion-icon name="chevron-down">`. */
export function useIcons(svgs: Record<string, string>): void {
  for (const [name, svg] of Object.entries(svgs)) addIcons({ [name]: `data:image/svg+xml;utf8,${svg}` });
}

/**
 * Icons for long lists, ten times faster than `<ion-icon>`: `{ phone }` registers `<i class="vm-icon" style="--i: var(--i-phone)"></i>`.
 * All icons are in one picture, because each picture takes the browser as long as a small page.
 */
export function useCssIcons(svgs: Record<string, string>): void {
  const icons = Object.entries(svgs);
  const rows = icons.map(([, svg], row) => svg.replace('<svg', `<svg y="${row * 256}" height="256"`));
  const sheet = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 ${icons.length * 256}">${rows.join('')}</svg>`;
  const address = URL.createObjectURL(new Blob([sheet], { type: 'image/svg+xml' }));
  for (const [row, [name]] of icons.entries())
    document.documentElement.style.setProperty(`--i-${name}`, `url("${address}") 0 ${-row}em / 1em auto`);
}

/**
 * Hides icons without a name from screen readers, because they are next to a text or in a button with a name. Must be called before the
 * code of `<ion-icon>` is loaded, since a custom element can't be changed after it is defined.
 */
export function hideNamelessIcons(): void {
  const define = customElements.define.bind(customElements);
  customElements.define = (name, element, options) => {
    const icon = element.prototype as HTMLElement & { connectedCallback?: (this: HTMLElement) => void };
    const { connectedCallback } = icon;
    if (name === 'ion-icon')
      icon.connectedCallback = function () {
        // Angular may set the name just after the icon is added
        queueMicrotask(() => this.hasAttribute('aria-label') || this.setAttribute('aria-hidden', 'true'));
        connectedCallback?.call(this);
      };
    define(name, element, options);
  };
}
