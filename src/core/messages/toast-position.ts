/** The area that an element covers, in px from the top of the screen. */
interface VerticalRange {
  top: number;
  bottom: number;
}

export interface ScreenLayout {
  height: number;
  /** Footers and tab bars in the order of the document. Those of small dialogs may be anywhere, and those of closing dialogs are moving. */
  footers: (VerticalRange & { isTabBar: boolean })[];
  /** The toasts that are already shown. */
  toasts: VerticalRange[];
  /** The field that has the focus. */
  field?: VerticalRange;
}

/** A toast that ends this close to the footer belongs directly above it. */
const MAX_GAP_PX = 40;
/** The height of a toast with two lines, including its margin. */
const TOAST_HEIGHT_PX = 80;

export const overlaps = (range: VerticalRange, other: VerticalRange) => range.top < other.bottom && range.bottom > other.top;

/** The top of the footer at the bottom of the screen. If that is the tab bar and the page has a footer above it, the top of the latter. */
function footerTop({ footers, height }: ScreenLayout): number | undefined {
  const footerEndingAt = (line: number) => footers.findLast(({ bottom }) => Math.round(bottom) === line);
  const lowest = footerEndingAt(height);
  const aboveTabs = lowest?.isTabBar ? footerEndingAt(Math.round(lowest.top)) : undefined;
  return (aboveTabs ?? lowest)?.top;
}

/** Where the next toast ends, in px from the top. Undefined for the edge of the screen. */
export function toastBottom(layout: ScreenLayout): number | undefined {
  const { height, toasts, field } = layout;
  const footer = footerTop(layout);
  // a second toast, such as one that a page adds to the backend's message, is shown above the first
  const hasToast = toasts.some(({ bottom }) => bottom > (footer ?? height) - MAX_GAP_PX);
  const line = hasToast ? toasts.at(-1)!.top : footer;
  const end = line ?? height;
  const isInTheWay = field && field.top > TOAST_HEIGHT_PX && overlaps(field, { top: end - TOAST_HEIGHT_PX, bottom: end });
  return isInTheWay ? field.top : line;
}

function focusedField(): DOMRect | undefined {
  const typed = document.activeElement?.matches('input, textarea') ? document.activeElement : undefined;
  return (typed?.closest('label, ion-input, ion-textarea') ?? typed)?.getBoundingClientRect();
}

/** The toasts on the screen. Closes those that cover the focused field. */
function visibleToasts(field: VerticalRange | undefined): VerticalRange[] {
  return [...document.querySelectorAll('ion-toast')].flatMap((toast) => {
    const area = toast.shadowRoot?.querySelector('.toast-wrapper')?.getBoundingClientRect();
    if (!area) return [];
    if (!field || !overlaps(field, area)) return area;
    void toast.dismiss();
    return [];
  });
}

const ANCHOR_CLASS = 'vm-toast-place';

/** Toasts that aren't shown yet, because two may be requested at the same time. */
function pendingToasts(visible: VerticalRange[], field: VerticalRange | undefined): VerticalRange[] {
  return [...document.getElementsByClassName(ANCHOR_CLASS)]
    .map((anchor) => anchor.getBoundingClientRect().top)
    .filter((line) => !visible.some(({ bottom }) => bottom <= line && bottom > line - MAX_GAP_PX))
    .map((bottom) => ({ top: bottom - TOAST_HEIGHT_PX, bottom }))
    .filter((toast) => !field || !overlaps(field, toast));
}

/**
 * Creates an invisible element to which the next toast is anchored. The button or field below may disappear with its dialog before the
 * toast is shown.
 */
export function createToastAnchor(): HTMLElement | undefined {
  const field = focusedField();
  const footers = [...document.querySelectorAll('ion-footer, ion-tab-bar')].map((footer) => {
    const { top, bottom } = footer.getBoundingClientRect();
    return { top, bottom, isTabBar: footer.localName === 'ion-tab-bar' };
  });
  const visible = visibleToasts(field);
  const toasts = [...visible, ...pendingToasts(visible, field)];
  const line = toastBottom({ height: innerHeight, footers, toasts, field });
  if (line === undefined) return undefined;
  const anchor = document.body.appendChild(document.createElement('div'));
  anchor.className = ANCHOR_CLASS;
  anchor.style.cssText = `position: absolute; top: ${line}px`;
  return anchor;
}
