import { addIcons } from 'ionicons';

/** `{ chevronDown }` becomes `<ion-icon name="chevron-down">`. */
export function useIcons(svgs: Record<string, string>): void {
  for (const [name, svg] of Object.entries(svgs)) addIcons({ [name]: `data:image/svg+xml;utf8,${svg}` });
}

/** For rows by the hundred, at a tenth of the cost: `{ phone }` becomes `<i class="vm-icon" style="--i: var(--i-phone)"></i>`. */
export function usePlainIcons(svgs: Record<string, string>): void {
  for (const [name, svg] of Object.entries(svgs))
    document.documentElement.style.setProperty(`--i-${name}`, `url("data:image/svg+xml,${encodeURIComponent(svg)}")`);
}
