/** What a search leaves to press: answers of its own, rows of pickers, of cards and tables. */
const ROWS = '.vm-hit, .vm-options > *, .vm-cover, td > .vm-check';
const LOADING = '[role="status"] ion-spinner';
const TICKED = '[aria-checked="true"], :has(:checked)';

/** In frames: how long it may take until a search is seen to have begun. One on the screen is done by then. */
const MAX_FRAMES = 10;

const nextFrame = () => new Promise(requestAnimationFrame);
const isAfter = (element: Element, other: Element) => !!(other.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING);

/** Presses what was found once the search has answered, if there is nothing else to choose. Whoever types on chooses for themselves. */
export async function takeOnlyHit(field: HTMLInputElement): Promise<void> {
  const { value } = field;
  // answers that lie over the page have nothing to do with its own rows
  const frame = field.closest('.vm-search') ?? field.closest('ion-modal, .ion-page')!;
  for (let count = 0; count < MAX_FRAMES && !frame.querySelector(LOADING); count++) await nextFrame();
  while (frame.querySelector(LOADING)) await nextFrame();
  const hits = () => [...frame.querySelectorAll<HTMLElement>(ROWS)].filter((row) => isAfter(row, field));
  const isTheOne = () => field.value === value && document.activeElement === field && hits().length === 1;
  // on a busy device the field and the rows settle a moment later
  for (let count = 0; count < MAX_FRAMES && !isTheOne(); count++) await nextFrame();
  const [hit] = hits();
  if (!isTheOne() || hit!.matches(TICKED)) return;
  hit!.click();
  // where several are ticked, the next one is typed in its place
  field.select();
}
