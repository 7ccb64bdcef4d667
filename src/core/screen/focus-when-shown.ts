import { isHandheld } from './device';

const TEXT_FIELDS = 'input, textarea, [contenteditable]';

/** By default, browsers place the cursor before the text of a `<textarea>`. */
function focusAtEnd(field: HTMLElement): void {
  field.focus({ preventScroll: true });
  if (field instanceof HTMLTextAreaElement) field.setSelectionRange(field.value.length, field.value.length);
}

/**
 * Focuses a field as soon as its page or dialog appears, so that the user can type before it has slid in. Does nothing if the user is
 * already typing in another field there, or on phones and tablets, whose keyboard would open. Must be called when `part`, which contains
 * the field, is rendered.
 */
export function focusWhenShown(part: HTMLElement, field: () => HTMLElement | null | undefined | false): void {
  const frame = part.closest('ion-modal') ?? part.closest('.ion-page');
  if (isHandheld() || !frame) return;
  const focusField = () => {
    const focused = document.activeElement;
    if (frame.contains(focused) && focused!.matches(TEXT_FIELDS)) return;
    const first = field();
    if (first) focusAtEnd(first);
  };
  if (!frame.matches('.overlay-hidden, .ion-page-invisible')) {
    // if the page is already shown, the user may be doing something else by now
    if (document.activeElement === document.body) focusField();
    return;
  }
  const focusNextFrame = () => requestAnimationFrame(focusField);
  for (const type of ['ionModalWillPresent', 'ionViewWillEnter']) frame.addEventListener(type, focusNextFrame, { once: true });
}
