import { Directive, ElementRef, inject, input } from '@angular/core';

/** Changes what is typed into a text field as it is typed, such as small letters to capitals. The cursor stays where it is. */
@Directive({ selector: '[rewrite]' })
export class RewriteDirective {
  readonly rewrite = input.required<(text: string) => string>();

  constructor() {
    const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
    // before the field itself reads it
    host.addEventListener('input', (event) => this.apply(event as InputEvent), { capture: true });
    // a phone's keyboard composes whole words, which break when they change under it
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
