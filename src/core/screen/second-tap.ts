const MOMENT = 400;
/** A finger doesn't come down twice on the same pixel. */
const NEAR = 24;
const CLOSING = ['ionModalWillDismiss', 'ionAlertWillDismiss', 'ionActionSheetWillDismiss', 'ionPopoverWillDismiss'];

let last: MouseEvent | undefined;
let done: { tap: MouseEvent; at: number } | undefined;

/** The latest tap has done what it should: for a moment, a second one at the same place does nothing. */
export function ignoreSecondTap(): void {
  done = last && { tap: last, at: performance.now() };
}

/** A second tap on what closes a dialog would press what lies beneath. Keys, and taps elsewhere, aren't held up. */
export function ignoreSecondTaps(): void {
  for (const type of CLOSING) addEventListener(type, ignoreSecondTap);
  const guard = (tap: PointerEvent) => {
    // a click without a count comes from a key or from the page itself
    if (!tap.detail) return;
    // a mouse's clicks are counted; touch screens count each tap as the first
    const isCounted = tap.detail > 1 || tap.pointerType === 'touch';
    // when it was tapped: a busy phone tells it later
    const isSecond = isCounted && done && tap.timeStamp - done.at < MOMENT;
    const isNear = done && Math.hypot(tap.clientX - done.tap.clientX, tap.clientY - done.tap.clientY) < NEAR;
    if (isSecond && isNear) {
      tap.preventDefault();
      tap.stopImmediatePropagation();
    } else last = tap;
  };
  addEventListener('click', guard, { capture: true });
}
