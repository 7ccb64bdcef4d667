import { Directive, ElementRef, inject, input } from '@angular/core';

/** Changes the text of a field while the user is typing, for example to upper case. The cursor keeps its position. */
@Directive({ selector: '[rewrite]' })
export class RewriteDirective {
  readonly rewrite = input.required<(text: string) => string>();

  constructor() {
    const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
    // must run before the field's own listener
    host.addEventListener('input', (event) => this.apply(event as InputEvent), { capture: true });
    // a phone's keyboard composes whole words, which can be changed only when they are complete
    host.addEventListener('compositionend', ({ target }) => target?.dispatchEvent(new InputEvent('input', { bubbles: true })));
  }

  private apply({ target, isComposing }: InputEvent): void {
    const field = target as HTMLInputElement;
    const text = this.rewrite()(field.value);
    if (isComposing || text === field.value) return;
    const fromEnd = field.value.length - (field.selectionEnd ?? field.value.length);
    field.value = text;
    field.setSelectionRange(text.length - fromEnd, text.length - fromEnd);
  }
}
