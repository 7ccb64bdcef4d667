const MOMENT = 400;
/** A finger doesn't come down twice on the same pixel. */
const NEAR = 24;
const CLOSING = ['ionModalWillDismiss', 'ionAlertWillDismiss', 'ionActionSheetWillDismiss', 'ionPopoverWillDismiss'];

/**
 * A second tap on what closes a dialog would press what lies beneath: for a moment it does nothing at the same place. Keys, and taps
 * elsewhere, aren't held up.
 */
export function ignoreSecondTaps(): void {
  let last: MouseEvent | undefined;
  let closed: { tap: MouseEvent; at: number } | undefined;
  for (const type of CLOSING) addEventListener(type, () => (closed = last && { tap: last, at: performance.now() }));
  const guard = (tap: PointerEvent) => {
    // a click without a count comes from a key or from the page itself
    if (!tap.detail) return;
    // a mouse's clicks are counted; touch screens count each tap as the first
    const isCounted = tap.detail > 1 || tap.pointerType === 'touch';
    // when it was tapped: a busy phone tells it later
    const isSecond = isCounted && closed && tap.timeStamp - closed.at < MOMENT;
    const isNear = closed && Math.hypot(tap.clientX - closed.tap.clientX, tap.clientY - closed.tap.clientY) < NEAR;
    if (isSecond && isNear) {
      tap.preventDefault();
      tap.stopImmediatePropagation();
    } else last = tap;
  };
  addEventListener('click', guard, { capture: true });
}
