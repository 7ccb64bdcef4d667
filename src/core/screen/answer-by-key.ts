import { isHandheld } from './device';

const FIELDS = '.alert-input, .alert-radio[tabindex="0"], .alert-checkbox';
/** Enter ends a line there. */
const LINES = 'textarea';

/**
 * A question that stands is answered by Enter. What would lose something begins at its "Cancel" or "No": nobody deletes with a key that
 * was meant for the page below. `losses`: the roles of buttons that do.
 */
function beginAnswer(question: HTMLIonAlertElement, losses: readonly string[]): void {
  const buttons = [...question.querySelectorAll<HTMLElement>('.alert-button')];
  const roles = question.buttons.map((button) => (typeof button === 'string' ? undefined : button.role));
  const cancel = buttons[roles.indexOf('cancel')];
  const goOn = buttons[roles.indexOf('confirm')] ?? buttons.find((button) => button !== cancel);
  const isLoss = roles.some((role) => role && losses.includes(role));
  const field = question.querySelector<HTMLElement>(FIELDS);

  question.addEventListener('keydown', (event) => {
    const { key, repeat, target } = event;
    if (key !== 'Enter') return;
    const at = target as HTMLElement;
    const isChoosing = at.matches('.alert-radio[aria-checked="false"]');
    const isAnswer = !isChoosing && at.matches(FIELDS) && !at.matches(LINES);
    // a key that is still held down has answered something else
    if (repeat || isAnswer) event.preventDefault();
    if (isAnswer && !repeat) goOn?.click();
  });
  // a field would open the keyboard of a phone
  const first = field ? !isHandheld() && field : (isLoss && cancel) || goOn;
  if (first) first.focus();
}

/** Who answers at once doesn't wait until the question has faded in. */
export async function presentQuestion(question: HTMLIonAlertElement, losses: readonly string[]): Promise<void> {
  let at: HTMLElement | undefined;
  question.addEventListener('focusin', ({ target }) => {
    if ((target as HTMLElement).matches('button, input, textarea')) at = target as HTMLElement;
  });
  question.addEventListener('ionAlertWillPresent', () => requestAnimationFrame(() => beginAnswer(question, losses)), { once: true });
  await question.present();
  // by then Ionic has given the focus to the question as a whole
  at?.focus();
}
