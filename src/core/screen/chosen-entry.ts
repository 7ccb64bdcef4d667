/** Scrolls the list of a select to the chosen entry and focuses it. Ionic tries the same, but too early: the list has no layout yet. */
export function scrollSelectsToChosen(): void {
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
