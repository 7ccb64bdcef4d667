/** What a search leaves to press: answers of its own, rows of pickers, of cards and tables. */
const ROWS = '.vm-hit, .vm-options > *, .vm-cover, td > .vm-check';
const LOADING = '[role="status"] ion-spinner';
const TICKED = '[aria-checked="true"], :has(:checked)';

/** In frames: how long it may take until a search is seen to have begun. One on the screen is done by then. */
const PATIENCE = 10;

const nextFrame = () => new Promise(requestAnimationFrame);
const isAfter = (one: Element, other: Element) => !!(other.compareDocumentPosition(one) & Node.DOCUMENT_POSITION_FOLLOWING);

/** Presses what was found once the search has answered, if there is nothing else to choose. Whoever types on chooses for themselves. */
export async function takeOnlyHit(field: HTMLInputElement): Promise<void> {
  const { value } = field;
  // answers that lie over the page have nothing to do with its own rows
  const frame = field.closest('.vm-search') ?? field.closest('ion-modal, .ion-page')!;
  for (let count = 0; count < PATIENCE && !frame.querySelector(LOADING); count++) await nextFrame();
  while (frame.querySelector(LOADING)) await nextFrame();
  const rows = () => [...frame.querySelectorAll<HTMLElement>(ROWS)].filter((row) => isAfter(row, field));
  // the spinner may go some frames before the answers are drawn
  for (let count = 0; count < PATIENCE && !rows().length; count++) await nextFrame();
  if (field.value !== value || document.activeElement !== field) return;
  const hits = rows();
  if (hits.length !== 1 || hits[0]!.matches(TICKED)) return;
  hits[0]!.click();
  // where several are ticked, the next one is typed in its place
  field.select();
}
