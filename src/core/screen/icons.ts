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
