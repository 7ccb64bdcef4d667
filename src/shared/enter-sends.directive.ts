import { afterNextRender, Directive, ElementRef, inject, output } from '@angular/core';
import { isHandheld } from '#core/screen/device';
import { focusWhenShown } from '#core/screen/focus-when-shown';

/** `INPUTS` are for typing. `FIELDS` also include the buttons that open a choice which the form needs. */
const INPUTS = 'input:not([type="checkbox"], [type="radio"], [type="search"], [readonly], :disabled)';
const FIELDS = `${INPUTS}, button[data-field]:enabled`;

/**
 * For forms that are often filled in with a hand scanner, which ends each code with Enter. Enter moves to the next field, and submits the
 * form from the last one.
 */
@Directive({ selector: '[enterSends]', host: { '(keydown.enter)': 'focusNext($event)' } })
export class EnterSendsDirective {
  readonly enterSends = output();
  private readonly form = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterNextRender(() => focusWhenShown(this.form, () => this.fields(INPUTS)[0]));
  }

  focusNext(event: Event): void {
    const field = event.target as HTMLInputElement;
    // a search field handles Enter itself, and an incomplete date shows an error message
    if (event.defaultPrevented || !field.matches('input') || !field.validity.valid) return;
    // otherwise the key would also press the button that gets the focus
    event.preventDefault();
    const next = this.fieldAfter(field);
    if (next) next.focus();
    else if (!(event as KeyboardEvent).repeat) this.enterSends.emit();
  }

  /**
   * Moves on after the user has chosen something in the dialog of this field. If its button kept the focus, Enter would open the dialog
   * again. Does nothing on phones and tablets, because their keyboard would open.
   */
  async focusNextAfter(name: string): Promise<void> {
    if (isHandheld()) return;
    // an open dialog doesn't let the focus out
    await document.querySelector('ion-modal')?.onDidDismiss();
    this.fieldAfter(this.form.querySelector(`[data-field="${name}"]`)!)?.focus();
  }

  private fieldAfter(field: Element): HTMLElement | undefined {
    return this.fields(FIELDS).find((item) => field.compareDocumentPosition(item) & Node.DOCUMENT_POSITION_FOLLOWING);
  }

  private fields(kind: string): HTMLElement[] {
    return [...this.form.querySelectorAll<HTMLElement>(kind)].filter((field) => field.checkVisibility());
  }
}
