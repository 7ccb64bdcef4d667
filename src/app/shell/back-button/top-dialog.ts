/** Closes the topmost dialog, as its own way out would. True while there was one; one that waits for an answer stays. */
export function closeTopDialog(): boolean {
  const top = [...document.querySelectorAll<HTMLIonModalElement>('ion-modal, ion-alert, ion-action-sheet, ion-popover')].at(-1);
  if (top?.backdropDismiss || top?.matches('ion-modal')) void top.dismiss(undefined, 'backdrop');
  return !!top;
}
