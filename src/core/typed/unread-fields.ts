/** Fields that hold a text which can't be stored, and say why. */
const unread = new Set<HTMLElement>();

/** What stores or leads on stands in the foot of a page or dialog; tabs within a page take the field away. Buttons elsewhere that do either are marked. */
const GOES_ON = 'ion-footer, .vm-foot, ion-segment, [data-stores]';

/** What deletes the whole or leaves it as it was needs no text put right. */
const GIVES_UP = '[color=danger], [data-leaves]';

/** A tap on what would store the page without the field's text leads back to the field. */
function leadBack(tap: Event): void {
  const tapped = tap.target as Element;
  const page = tapped.closest?.(GIVES_UP) ? undefined : tapped.closest?.(GOES_ON)?.closest('.ion-page');
  const field = page && [...unread].find((item) => page.contains(item) && item.checkVisibility());
  if (!field) return;
  tap.preventDefault();
  tap.stopImmediatePropagation();
  field.scrollIntoView({ block: 'center' });
  field.focus();
}

/** Nothing is stored while a field of the page says that its text can't be. */
export function markUnread(field: HTMLElement, isUnread: boolean): void {
  if (!isUnread) unread.delete(field);
  else unread.add(field);
  if (unread.size) addEventListener('click', leadBack, { capture: true });
  else removeEventListener('click', leadBack, { capture: true });
}
