/** The results of a search: suggestions below the field, and the rows of pickers, cards and tables. */
const ROWS = '.vm-hit, .vm-options > *, .vm-cover, td > .vm-check';
const LOADING = '[role="status"] ion-spinner';
const TICKED = '[aria-checked="true"], :has(:checked)';

/** How many frames to wait until a search has started. A search in the browser is finished by then. */
const MAX_FRAMES = 10;

const nextFrame = () => new Promise(requestAnimationFrame);
const isAfter = (element: Element, other: Element) => !!(other.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING);

/** Waits for the search and chooses the result if there is only one. Does nothing if the user has continued typing. */
export async function chooseOnlyResult(field: HTMLInputElement): Promise<void> {
  const { value } = field;
  // suggestions are shown above the page, so the page's own rows don't count
  const frame = field.closest('.vm-search') ?? field.closest('ion-modal, .ion-page')!;
  for (let count = 0; count < MAX_FRAMES && !frame.querySelector(LOADING); count++) await nextFrame();
  while (frame.querySelector(LOADING)) await nextFrame();
  const results = () => [...frame.querySelectorAll<HTMLElement>(ROWS)].filter((row) => isAfter(row, field));
  const isOnlyResult = () => field.value === value && document.activeElement === field && results().length === 1;
  // on a busy device, the field and the rows are updated a moment later
  for (let count = 0; count < MAX_FRAMES && !isOnlyResult(); count++) await nextFrame();
  const [result] = results();
  if (!isOnlyResult() || result!.matches(TICKED)) return;
  result!.click();
  // if several rows can be ticked, the next search text replaces this one
  field.select();
}
