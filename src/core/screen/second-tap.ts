import { DIALOGS, onDialogs } from './focus';

const SECOND_TAP_MS = 400;
/** The two taps of a finger are never on exactly the same pixel. */
const SECOND_TAP_PX = 24;

let lastTap: MouseEvent | undefined;
/** The element of the latest tap. */
let pressed: Element | undefined;
let handled: { tap: MouseEvent; at: number } | undefined;

/** Call this when a tap has had its effect. A second tap at the same position is then ignored for a moment. */
export function ignoreSecondTap(): void {
  handled = lastTap && { tap: lastTap, at: performance.now() };
}

const isClosing = () => !!document.querySelector(`:is(${DIALOGS})[style*='pointer-events: none']`);

function isSecond(tap: MouseEvent): boolean {
  // the time of the tap itself, since a busy phone reports it later
  const isSoon = handled && tap.timeStamp - handled.at < SECOND_TAP_MS;
  const isNear = handled && Math.hypot(tap.clientX - handled.tap.clientX, tap.clientY - handled.tap.clientY) < SECOND_TAP_PX;
  // browsers count a mouse's quick clicks, but touch screens always report 1; while a dialog closes, any click counts, because impatient
  // users click repeatedly
  const isCounted = tap.detail > 1 || (tap as PointerEvent).pointerType === 'touch' || isClosing();
  return !!isSoon && !!isNear && isCounted;
}

/**
 * Ignores the second tap of a double tap. It would choose an entry in the dialog that the first one has opened, collapse a section again,
 * or press a button below a closed dialog. Keys and taps elsewhere aren't affected.
 */
export function ignoreSecondTaps(): void {
  onDialogs('WillPresent', ignoreSecondTap);
  onDialogs('WillDismiss', ignoreSecondTap);
  const handleClick = (tap: PointerEvent) => {
    // clicks by keyboard or script have no count; a tap on the loading spinner has no effect anyway
    if (!tap.detail || (tap.target as Element).closest('.vm-loader')) return;
    // the pressed element was removed and another one has taken its position, such as the next row after "Remove"
    if (lastTap && !pressed?.isConnected && handled?.tap !== lastTap) handled = { tap: lastTap, at: lastTap.timeStamp };
    if (isSecond(tap)) {
      tap.preventDefault();
      tap.stopImmediatePropagation();
      return;
    }
    lastTap = tap;
    const at = tap.composedPath()[0] as Element;
    pressed = at.closest('button, ion-button') ?? at;
    if (pressed.matches('button[aria-expanded]')) ignoreSecondTap();
  };
  addEventListener('click', handleClick, { capture: true });
  // if the user has typed or used autofill since, the next tap is intended
  addEventListener('beforeinput', () => (lastTap = handled = undefined), { capture: true });
  // otherwise it would take the focus from the first field of a new page or dialog
  addEventListener('mousedown', (press) => isSecond(press) && press.preventDefault(), { capture: true });
}
