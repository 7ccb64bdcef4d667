/** Fields with a text that can't be stored. Each shows its own error message. */
const invalidFields = new Set<HTMLElement>();

/**
 * Buttons that save or continue are in the footer of a page or dialog. Tabs in a page would hide the field. Other such buttons have the
 * attribute `data-stores`.
 */
const SAVE_BUTTONS = 'ion-footer, .vm-foot, ion-segment, [data-stores]';

/** Buttons that delete the record or leave without saving work even with invalid fields. */
const DISCARD_BUTTONS = '[color=danger], [data-leaves]';

/** If the user tries to save a page with an invalid field, focuses the field instead. */
function returnToField(tap: Event): void {
  const tapped = tap.target as Element;
  const page = tapped.closest?.(DISCARD_BUTTONS) ? undefined : tapped.closest?.(SAVE_BUTTONS)?.closest('.ion-page');
  const field = page && [...invalidFields].find((item) => page.contains(item) && item.checkVisibility());
  if (!field) return;
  tap.preventDefault();
  tap.stopImmediatePropagation();
  field.scrollIntoView({ block: 'center' });
  field.focus();
}

/** Marks a field as invalid. As long as one is, its page can't be saved. */
export function markInvalid(field: HTMLElement, isInvalid: boolean): void {
  if (!isInvalid) invalidFields.delete(field);
  else invalidFields.add(field);
  if (invalidFields.size) addEventListener('click', returnToField, { capture: true });
  else removeEventListener('click', returnToField, { capture: true });
}
