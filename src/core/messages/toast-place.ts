/** What an element covers, in px from the top of the screen. */
interface Stretch {
  top: number;
  bottom: number;
}

export interface Surroundings {
  height: number;
  /** Footers and tab bars, in the order of the document. That of a small dialog may stand anywhere, that of a closing one moves. */
  feet: (Stretch & { isTabBar: boolean })[];
  /** The messages that stand already. */
  toasts: Stretch[];
  /** Where somebody types. */
  field?: Stretch;
}

/** A toast that ends so close to the foot stands right on it. */
const NEAR = 40;
/** What a toast of two lines covers above its end. */
const TOAST_HEIGHT = 80;

export const overlap = (stretch: Stretch, other: Stretch) => stretch.top < other.bottom && stretch.bottom > other.top;

/** The top of the foot at the very bottom, or of a page's own foot, which stands on the tabs. */
function footLine({ feet, height }: Surroundings): number | undefined {
  const endingAt = (line: number) => feet.findLast(({ bottom }) => Math.round(bottom) === line);
  const lowest = endingAt(height);
  const onTabs = lowest?.isTabBar ? endingAt(Math.round(lowest.top)) : undefined;
  return (onTabs ?? lowest)?.top;
}

/** The line on which the next toast stands; none for the edge of the screen. */
export function toastLine(around: Surroundings): number | undefined {
  const { height, toasts, field } = around;
  const foot = footLine(around);
  // a second message, such as what a page adds to the backend's reason, stands above the first
  const isTaken = toasts.some(({ bottom }) => bottom > (foot ?? height) - NEAR);
  const line = isTaken ? toasts.at(-1)!.top : foot;
  const end = line ?? height;
  const isInTheWay = field && field.top > TOAST_HEIGHT && overlap(field, { top: end - TOAST_HEIGHT, bottom: end });
  return isInTheWay ? field.top : line;
}

function typedIn(): DOMRect | undefined {
  const typed = document.activeElement?.matches('input, textarea') ? document.activeElement : undefined;
  return (typed?.closest('label, ion-input, ion-textarea') ?? typed)?.getBoundingClientRect();
}

/** The messages on the screen. One that lies on the field where somebody has begun to type goes. */
function standingToasts(field: Stretch | undefined): Stretch[] {
  return [...document.querySelectorAll('ion-toast')].flatMap((toast) => {
    const place = toast.shadowRoot?.querySelector('.toast-wrapper')?.getBoundingClientRect();
    if (!place) return [];
    if (!field || !overlap(field, place)) return place;
    void toast.dismiss();
    return [];
  });
}

const PLACE = 'vm-toast-place';

/** Messages that are still on their way to their places: two may be given at once. */
function awaitedToasts(standing: Stretch[], field: Stretch | undefined): Stretch[] {
  return [...document.getElementsByClassName(PLACE)]
    .map((place) => place.getBoundingClientRect().top)
    .filter((line) => !standing.some(({ bottom }) => bottom <= line && bottom > line - NEAR))
    .map((bottom) => ({ top: bottom - TOAST_HEIGHT, bottom }))
    .filter((toast) => !field || !overlap(field, toast));
}

/** Marks where the next toast stands: a button or field may go with its dialog before the toast above it has come. */
export function placeForToast(): HTMLElement | undefined {
  const field = typedIn();
  const feet = [...document.querySelectorAll('ion-footer, ion-tab-bar')].map((foot) => {
    const { top, bottom } = foot.getBoundingClientRect();
    return { top, bottom, isTabBar: foot.localName === 'ion-tab-bar' };
  });
  const standing = standingToasts(field);
  const toasts = [...standing, ...awaitedToasts(standing, field)];
  const line = toastLine({ height: innerHeight, feet, toasts, field });
  if (line === undefined) return undefined;
  const place = document.body.appendChild(document.createElement('div'));
  place.className = PLACE;
  place.style.cssText = `position: absolute; top: ${line}px`;
  return place;
}
