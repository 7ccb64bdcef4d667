import { afterNextRender, Directive, ElementRef, inject, output } from '@angular/core';
import { isHandheld } from '#core/screen/device';
import { beginIn } from '#core/screen/begin-in';

/** What is typed in, and what opens a choice that the form needs. */
const INPUTS = 'input:not([type="checkbox"], [type="radio"], [type="search"], [readonly], :disabled)';
const FIELDS = `${INPUTS}, button[data-field]:enabled`;

/** In a form whose numbers are often scanned, Enter goes on to the next field, and sends it from the last one: hand scanners end with it. */
@Directive({ selector: '[enterSends]', host: { '(keydown.enter)': 'goOn($event)' } })
export class EnterSendsDirective {
  readonly enterSends = output();
  private readonly form = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterNextRender(() => beginIn(this.form, () => this.fields(INPUTS)[0]));
  }

  goOn(event: Event): void {
    const field = event.target as HTMLInputElement;
    // a search answers Enter itself until somebody is chosen, and a day that isn't complete is explained
    if (event.defaultPrevented || !field.matches('input') || !field.validity.valid) return;
    // else the key would also press the button that gets the focus
    event.preventDefault();
    const next = this.after(field);
    if (next) next.focus();
    else if (!(event as KeyboardEvent).repeat) this.enterSends.emit();
  }

  /**
   * A choice was made in the dialog of the field with this name: on its button, Enter would only open the dialog again. Not on phones and
   * tablets, whose keyboard would open.
   */
  async goOnAfter(name: string): Promise<void> {
    if (isHandheld()) return;
    // a dialog keeps the focus to itself until it has gone
    await document.querySelector('ion-modal')?.onDidDismiss();
    this.after(this.form.querySelector(`[data-field="${name}"]`)!)?.focus();
  }

  private after(field: Element): HTMLElement | undefined {
    return this.fields(FIELDS).find((item) => field.compareDocumentPosition(item) & Node.DOCUMENT_POSITION_FOLLOWING);
  }

  private fields(kind: string): HTMLElement[] {
    return [...this.form.querySelectorAll<HTMLElement>(kind)].filter((field) => field.checkVisibility());
  }
}
