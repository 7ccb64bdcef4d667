import { DIALOGS } from '#core/screen/focus';

/** Covers the page while data is being saved. */
const LOADER = '.vm-loader';

export const isPageCovered = () => !!document.querySelector(`${DIALOGS}, ${LOADER}`);

/** Closes the top dialog as its own close button would. A question that must be answered stays open. Returns whether there is a dialog. */
export function closeTopDialog(): boolean {
  if (document.querySelector(LOADER)) return true;
  const top = [...document.querySelectorAll<HTMLIonModalElement>(DIALOGS)].at(-1);
  if (top?.backdropDismiss || top?.matches('ion-modal')) void top.dismiss(undefined, 'backdrop');
  return !!top;
}
