/**
 * The list of a select opens at the chosen entry, and keys go on from there. The select sees to both by itself, but before its list is
 * laid out, when nothing can be scrolled or take the focus yet.
 */
export function openListsAtChosen(): void {
  addEventListener('ionPopoverWillPresent', ({ target }) => {
    const list = (target as HTMLElement).querySelector('ion-select-popover');
    if (!list) return;
    requestAnimationFrame(() => {
      const chosen = list.querySelector('.item-radio-checked, .item-checkbox-checked');
      chosen?.scrollIntoView({ block: 'center' });
      void (chosen ?? list).querySelector<HTMLIonRadioElement | HTMLIonCheckboxElement>('ion-radio, ion-checkbox')?.setFocus();
    });
  });
}
