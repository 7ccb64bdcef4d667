import { DIALOGS } from '#core/screen/focus';

/** Lies over everything while something is being written. */
const LOADER = '.vm-loader';

export const isPageCovered = () => !!document.querySelector(`${DIALOGS}, ${LOADER}`);

/** Closes the topmost dialog, as its own way out would. True while there was one; one that waits for an answer stays. */
export function closeTopDialog(): boolean {
  if (document.querySelector(LOADER)) return true;
  const top = [...document.querySelectorAll<HTMLIonModalElement>(DIALOGS)].at(-1);
  if (top?.backdropDismiss || top?.matches('ion-modal')) void top.dismiss(undefined, 'backdrop');
  return !!top;
}
