/** Of a drawn bar, in px from the top: its end, and where it stands on the axis. */
export interface Bar {
  y: number;
  base: number;
}

/** Of a bar's end, or of the axis. */
const GAP_PX = 4;

/**
 * Where a value stands that takes so much of the height: in the middle of its bar, or beyond the end of one that is too low. Where it
 * would leave the chart there, as over the labels under it, it stands on the other side of the axis.
 */
export function valuePlace({ y, base }: Bar, isNegative: boolean, height: number, chart: { top: number; bottom: number }) {
  if (Math.abs(base - y) > height) return { y: (y + base) / 2, side: 'inside' as const };
  const room = isNegative ? chart.bottom - y : y - chart.top;
  const [from, isBelow] = room < height + GAP_PX ? [base, !isNegative] : [y, isNegative];
  return isBelow ? { y: from + GAP_PX, side: 'below' as const } : { y: from - GAP_PX, side: 'above' as const };
}
