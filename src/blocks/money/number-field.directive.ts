import { afterNextRender, computed, Directive, ElementRef, inject, Injector, input, output, signal } from '@angular/core';
import { type Amount, typedNumber } from '#rules/money/rounding';

const asText = (value: Amount) => String(value ?? '');

/** A plain field for a number: grouped as people read it, plain while they type, and chosen as a whole when they come to it. */
@Directive({
  selector: 'input[appNumber]',
  host: { inputmode: 'decimal', autocomplete: 'off', '[value]': 'text()', '(focus)': 'enter()', '(blur)': 'leave()', '(input)': 'read()' },
})
export class NumberFieldDirective {
  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  readonly appNumber = input.required<Amount>();
  /** How it reads while nobody types in it. */
  readonly shownAs = input<(value: Amount) => string>(asText);
  readonly typed = output<string>();
  /** The field was left with another number in it. */
  readonly changed = output<void>();

  private readonly focused = signal(false);
  private former = '';
  /** As typed, with its commas: "1,2" may become "1,200". */
  private readonly grouped = signal('');
  readonly text = computed(() => {
    if (!this.focused()) return this.shownAs()(this.appNumber());
    const number = asText(this.appNumber());
    return typedNumber(this.grouped()) === number ? this.grouped() : number;
  });

  enter(): void {
    // a dialog above has taken the focus back: to select would fetch it again, without end
    if (document.activeElement !== this.field) return;
    this.focused.set(true);
    this.grouped.set('');
    this.former = this.field.value = asText(this.appNumber());
    this.field.select();
    // a tap sets the cursor after this
    setTimeout(() => {
      if (this.field.value === this.former) this.field.select();
    });
  }

  read(): void {
    const { value } = this.field;
    this.grouped.set(/^-?\d[\d,]*$/.test(value) ? value : '');
    this.typed.emit(typedNumber(value));
    // what was refused or written otherwise doesn't stay in the field
    afterNextRender({ write: () => this.show() }, { injector: this.injector });
  }

  leave(): void {
    this.focused.set(false);
    if (asText(this.appNumber()) !== this.former) this.changed.emit();
  }

  private show(): void {
    if (this.field.value !== this.text()) this.field.value = this.text();
  }
}
