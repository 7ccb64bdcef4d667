import { addIcons } from 'ionicons';

/** `{ chevronDown }` becomes `<ion-icon name="chevron-down">`. */
export function useIcons(svgs: Record<string, string>): void {
  for (const [name, svg] of Object.entries(svgs)) addIcons({ [name]: `data:image/svg+xml;utf8,${svg}` });
}
