import { computed, DestroyRef, Directive, effect, ElementRef, inject, input, output, signal, untracked } from '@angular/core';
import { markInvalid } from '#core/typed/invalid-fields';
import { t } from '#core/words/translation';
import type { Amount } from '#rules/money/rounding';
import { type NumberKind, NumberReader } from './parse-number';

const asText = (value: Amount) => String(value ?? '');
type IonicField = HTMLElement & { value: string; errorText?: string; getInputElement(): Promise<HTMLInputElement> };

/**
 * A field for a number. Only the user changes its text while typing: the page gets the number after each key press, or an empty text while
 * the input isn't valid. When the user leaves the field, it shows the number in the usual format, or keeps the text and shows why it isn't
 * valid.
 */
@Directive({
  selector: 'input[appNumber], ion-input[appNumber]',
  exportAs: 'appNumber',
  host: {
    inputmode: 'decimal',
    autocomplete: 'off',
    '(focusin)': 'enter()',
    '(focusout)': 'leave()',
    '(input)': 'take($event)',
    '(keydown.enter)': 'settle() || $event.stopImmediatePropagation()',
  },
})
export class NumberFieldDirective {
  private readonly host = inject<ElementRef<HTMLInputElement | IonicField>>(ElementRef).nativeElement;
  private readonly numbers = inject(NumberReader);

  readonly appNumber = input.required<Amount>();
  readonly kind = input<NumberKind>({});
  /** The format of the number while the user isn't editing it. */
  readonly shownAs = input<(value: Amount) => string>(asText);
  /** The number as text, or an empty text if there is no valid number. */
  readonly typed = output<string>();
  /** The user has left the field after changing the number. Emits the previous number. */
  readonly changed = output<string>();

  private readonly isFocused = signal(false);
  /** The text that the user is typing. Undefined as soon as it was accepted as a number. */
  private readonly entered = signal<string | undefined>(undefined);
  private previous = '';
  private refusal = '';
  readonly text = computed(() => this.entered() ?? (this.isFocused() ? asText(this.appNumber()) : this.shownAs()(this.appNumber())));

  constructor() {
    effect(() => {
      const text = this.text();
      if (this.host.value !== text) this.host.value = text;
    });
    // another field has changed this number
    effect(() => {
      const number = this.appNumber();
      // a page may store 0 while the text isn't valid; the text must stay then
      if (untracked(this.isFocused) || (this.isMarked && !Number(number))) return;
      this.entered.set(undefined);
      this.showError('');
    });
    inject(DestroyRef).onDestroy(() => markInvalid(this.field, false));
  }

  /** The input element itself. For `ion-input`, it is inside the host. */
  private get field(): HTMLInputElement {
    return this.host.querySelector('input') ?? (this.host as HTMLInputElement);
  }

  enter(): void {
    // the focus has already returned to a dialog above: selecting the text would move it here again, endlessly
    if (document.activeElement !== this.field) return;
    this.isFocused.set(true);
    if (this.entered() !== undefined) return;
    this.previous = this.host.value = asText(this.appNumber());
    this.field.select();
    // A tap sets the cursor after this event, so the text is selected again later. Not if the user has typed or left the field since,
    // because selecting would move the focus back.
    setTimeout(() => {
      if (this.entered() === undefined && document.activeElement === this.field) this.field.select();
    });
  }

  take({ target }: Event): void {
    const { value } = target as HTMLInputElement;
    this.entered.set(value);
    this.refusal = '';
    const { number, error } = this.numbers.parse(value, this.kind());
    if (!error) this.showError('');
    this.typed.emit(asText(number));
  }

  /**
   * Called by the page if it refuses the number that it just got. The field keeps its text, and shows the reason when the user leaves it.
   */
  refuse(why: string | undefined): void {
    this.refusal = why ? t(why) : '';
  }

  /** Accepts the typed text, or shows why it isn't valid. Returns whether the field contains a valid number or is empty. */
  settle(): boolean {
    const entered = this.entered();
    const { error = this.refusal } = entered === undefined ? {} : this.numbers.parse(entered, this.kind());
    this.showError(error);
    if (!error) this.entered.set(undefined);
    return !error;
  }

  leave(): void {
    this.isFocused.set(false);
    if (this.settle() && asText(this.appNumber()) !== this.previous) this.changed.emit(this.previous);
  }

  private isMarked = false;
  private notice?: HTMLElement;
  /** Changes the page immediately, because the user may have left the field with a tap on a button that saves it. */
  private showError(error: string): void {
    if (!error && !this.isMarked) return;
    this.isMarked = !!error;
    markInvalid(this.field, this.isMarked);
    this.field.ariaInvalid = this.isMarked ? 'true' : null;
    if (this.host !== this.field) {
      (this.host as IonicField).errorText = error;
      // Ionic derives its own classes from those that Angular sets in forms
      for (const name of ['ng-invalid', 'ng-touched', 'ion-invalid', 'ion-touched']) this.host.classList.toggle(name, this.isMarked);
      return;
    }
    this.notice?.remove();
    // the error is shown inside the field's label, but must not become part of the label's text for screen readers
    const name = this.host.closest('label')?.textContent.trim();
    if (name && !this.field.ariaLabel) this.field.ariaLabel = name;
    if (!error) return;
    this.notice = document.createElement('small');
    this.notice.className = 'vm-unread';
    this.notice.role = 'alert';
    this.notice.textContent = error;
    this.host.after(this.notice);
  }
}
