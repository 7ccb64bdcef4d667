import { isHandheld } from './device';

const TYPED_IN = 'input, textarea, [contenteditable]';

/** Browsers begin before the text that stands in a note. */
function goOnIn(field: HTMLElement): void {
  field.focus({ preventScroll: true });
  if (field instanceof HTMLTextAreaElement) field.setSelectionRange(field.value.length, field.value.length);
}

/**
 * Puts the cursor into a field as soon as its page or dialog is seen, unless somebody types elsewhere by then: who types at once doesn't
 * wait until it has slid in. Not on phones and tablets: it would open their keyboard. To be called when `part`, in which the field stands,
 * is drawn.
 */
export function beginIn(part: HTMLElement, field: () => HTMLElement | null | undefined | false): void {
  const frame = part.closest('ion-modal') ?? part.closest('.ion-page');
  if (isHandheld() || !frame) return;
  const begin = () => {
    const present = document.activeElement;
    if (frame.contains(present) && present!.matches(TYPED_IN)) return;
    const first = field();
    if (first) goOnIn(first);
  };
  if (!frame.matches('.overlay-hidden, .ion-page-invisible')) {
    // what comes late to a page that stands already must not take the cursor from what somebody does
    if (document.activeElement === document.body) begin();
    return;
  }
  const inTime = () => requestAnimationFrame(begin);
  for (const type of ['ionModalWillPresent', 'ionViewWillEnter']) frame.addEventListener(type, inTime, { once: true });
}
