/** A drawn bar, in px from the top of the chart: its end (`y`) and the axis (`base`). */
export interface Bar {
  y: number;
  base: number;
}

/** The distance between the value and the end of its bar, or the axis. */
const GAP_PX = 4;

/**
 * Where to write a value with this `height`: in the middle of its bar, or beyond its end if the bar is too low. If the value would leave
 * the chart there, it is written on the other side of the axis.
 */
export function valuePosition({ y, base }: Bar, isNegative: boolean, height: number, chart: { top: number; bottom: number }) {
  if (Math.abs(base - y) > height) return { y: (y + base) / 2, side: 'inside' as const };
  const room = isNegative ? chart.bottom - y : y - chart.top;
  const [from, isBelow] = room < height + GAP_PX ? [base, !isNegative] : [y, isNegative];
  return isBelow ? { y: from + GAP_PX, side: 'below' as const } : { y: from - GAP_PX, side: 'above' as const };
}
