import { DIALOGS, onDialogs } from './focus';

const SECOND_TAP_MS = 400;
/** A finger doesn't come down twice on the same pixel. */
const SECOND_TAP_PX = 24;

let last: MouseEvent | undefined;
/** What the latest tap pressed. */
let pressed: Element | undefined;
let done: { tap: MouseEvent; at: number } | undefined;

/** The latest tap has done what it should: for a moment, a second one at the same place does nothing. */
export function ignoreSecondTap(): void {
  done = last && { tap: last, at: performance.now() };
}

const isClosing = () => !!document.querySelector(`:is(${DIALOGS})[style*='pointer-events: none']`);

function isSecond(tap: MouseEvent): boolean {
  // when it was tapped: a busy phone tells it later
  const isSoon = done && tap.timeStamp - done.at < SECOND_TAP_MS;
  const isNear = done && Math.hypot(tap.clientX - done.tap.clientX, tap.clientY - done.tap.clientY) < SECOND_TAP_PX;
  // a mouse's clicks are counted, but who waits for a dialog to close clicks again and again; touch screens count each tap as the first
  const isCounted = tap.detail > 1 || (tap as PointerEvent).pointerType === 'touch' || isClosing();
  return !!isSoon && !!isNear && isCounted;
}

/**
 * A second tap on what opens a dialog would choose an entry of it, or close a question unread; on what opens a section, it would close it
 * again; on what closes a dialog, it would press what lies beneath. Keys, and taps elsewhere, aren't held up.
 */
export function ignoreSecondTaps(): void {
  onDialogs('WillPresent', ignoreSecondTap);
  onDialogs('WillDismiss', ignoreSecondTap);
  const userAction = (tap: PointerEvent) => {
    // a click without a count comes from a key or from the page itself, and what covers a page that waits takes a tap for nothing
    if (!tap.detail || (tap.target as Element).closest('.vm-loader')) return;
    // what was pressed has gone, and another thing has come to its place, as the next row after "Remove"
    if (last && !pressed?.isConnected && done?.tap !== last) done = { tap: last, at: last.timeStamp };
    if (isSecond(tap)) {
      tap.preventDefault();
      tap.stopImmediatePropagation();
      return;
    }
    last = tap;
    const at = tap.composedPath()[0] as Element;
    pressed = at.closest('button, ion-button') ?? at;
    if (pressed.matches('button[aria-expanded]')) ignoreSecondTap();
  };
  addEventListener('click', userAction, { capture: true });
  // who has typed since, or let the browser fill a field in, means the next tap
  addEventListener('beforeinput', () => (last = done = undefined), { capture: true });
  // it would take the cursor out of the field that a new page or dialog begins with
  addEventListener('mousedown', (press) => isSecond(press) && press.preventDefault(), { capture: true });
}
