import { isHandheld } from './device';

const FIELDS = '.alert-input, .alert-radio[tabindex="0"], .alert-checkbox';
/** In these fields, Enter starts a new line. */
const MULTILINE = 'textarea';

/**
 * Lets Enter answer a question. If an answer is destructive, "Cancel" or "No" has the focus, so that a key press meant for the page below
 * deletes nothing. `destructiveRoles` are the roles of such buttons.
 */
function answerByKey(question: HTMLIonAlertElement, destructiveRoles: readonly string[]): void {
  const buttons = [...question.querySelectorAll<HTMLElement>('.alert-button')];
  const roles = question.buttons.map((button) => (typeof button === 'string' ? undefined : button.role));
  const cancelButton = buttons[roles.indexOf('cancel')];
  const confirmButton = buttons[roles.indexOf('confirm')] ?? buttons.find((button) => button !== cancelButton);
  const isLoss = roles.some((role) => role && destructiveRoles.includes(role));
  const field = question.querySelector<HTMLElement>(FIELDS);

  question.addEventListener('keydown', (event) => {
    const { key, repeat, target } = event;
    if (key !== 'Enter') return;
    const element = target as HTMLElement;
    const isChoosing = element.matches('.alert-radio[aria-checked="false"]');
    const isAnswer = !isChoosing && element.matches(FIELDS) && !element.matches(MULTILINE);
    // a key that is still held down was meant for something else
    if (repeat || isAnswer) event.preventDefault();
    if (isAnswer && !repeat) confirmButton?.click();
  });
  // focusing a field would open a phone's keyboard
  const first = field ? !isHandheld() && field : (isLoss && cancelButton) || confirmButton;
  if (first) first.focus();
}

/** Lets the user answer before the question has faded in. */
export async function presentQuestion(question: HTMLIonAlertElement, destructiveRoles: readonly string[]): Promise<void> {
  let focused: HTMLElement | undefined;
  question.addEventListener('focusin', ({ target }) => {
    if ((target as HTMLElement).matches('button, input, textarea')) focused = target as HTMLElement;
  });
  question.addEventListener('ionAlertWillPresent', () => requestAnimationFrame(() => answerByKey(question, destructiveRoles)), {
    once: true,
  });
  await question.present();
  // when it has faded in, Ionic moves the focus from the button or field to the question
  focused?.focus();
}
