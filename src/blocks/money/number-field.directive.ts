import { computed, DestroyRef, Directive, effect, ElementRef, inject, input, output, signal, untracked } from '@angular/core';
import { markUnread } from '#core/typed/unread-fields';
import { t } from '#core/words/translation';
import type { Amount } from '#rules/money/rounding';
import { type NumberKind, NumberReader } from './take-number';

const asText = (value: Amount) => String(value ?? '');
type IonicField = HTMLElement & { value: string; errorText?: string; getInputElement(): Promise<HTMLInputElement> };

/**
 * A field for a number. What stands in it is nobody's but the typist's: the page hears of the number with each key, and of nothing while
 * there is none. Left, the field shows the number as it was understood, or keeps the text and says why it can't be one.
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
  readonly takes = input<NumberKind>({});
  /** How it reads while nobody types in it. */
  readonly shownAs = input<(value: Amount) => string>(asText);
  /** The number's text, or nothing. */
  readonly typed = output<string>();
  /** The field was left with another number in it than the one that is given. */
  readonly changed = output<string>();

  private readonly isFocused = signal(false);
  /** What somebody typed, until it is understood. */
  private readonly entered = signal<string | undefined>(undefined);
  private previous = '';
  private objection = '';
  readonly text = computed(() => this.entered() ?? (this.isFocused() ? asText(this.appNumber()) : this.shownAs()(this.appNumber())));

  constructor() {
    effect(() => {
      const text = this.text();
      if (this.host.value !== text) this.host.value = text;
    });
    // another field has settled what stands here
    effect(() => {
      const number = this.appNumber();
      // a page may keep 0 where it heard of no number
      if (untracked(this.isFocused) || (this.isMarked && !Number(number))) return;
      this.entered.set(undefined);
      this.say('');
    });
    inject(DestroyRef).onDestroy(() => markUnread(this.field, false));
  }

  /** The field itself: `ion-input` lies around it. */
  private get field(): HTMLInputElement {
    return this.host.querySelector('input') ?? (this.host as HTMLInputElement);
  }

  enter(): void {
    // a dialog above has taken the focus back: to select would fetch it again, without end
    if (document.activeElement !== this.field) return;
    this.isFocused.set(true);
    if (this.entered() !== undefined) return;
    this.previous = this.host.value = asText(this.appNumber());
    this.field.select();
    // A tap sets the cursor after this. Whoever typed and went on before it stays where they are: to select would fetch them back.
    setTimeout(() => {
      if (this.entered() === undefined && document.activeElement === this.field) this.field.select();
    });
  }

  take({ target }: Event): void {
    const { value } = target as HTMLInputElement;
    this.entered.set(value);
    this.objection = '';
    const { number, error } = this.numbers.take(value, this.takes());
    if (!error) this.say('');
    this.typed.emit(asText(number));
  }

  /** The page hasn't taken the number that it was just told: the field says why once it is left, and keeps its text. */
  refuse(why: string | undefined): void {
    this.objection = why ? t(why) : '';
  }

  /** Whether the field holds a number, or nothing. */
  settle(): boolean {
    const entered = this.entered();
    const { error = this.objection } = entered === undefined ? {} : this.numbers.take(entered, this.takes());
    this.say(error);
    if (!error) this.entered.set(undefined);
    return !error;
  }

  leave(): void {
    this.isFocused.set(false);
    if (this.settle() && asText(this.appNumber()) !== this.previous) this.changed.emit(this.previous);
  }

  private isMarked = false;
  private notice?: HTMLElement;
  /** At once: the tap that left the field may be on a button that stores it. */
  private say(error: string): void {
    if (!error && !this.isMarked) return;
    this.isMarked = !!error;
    markUnread(this.field, this.isMarked);
    this.field.ariaInvalid = this.isMarked ? 'true' : null;
    if (this.host !== this.field) {
      (this.host as IonicField).errorText = error;
      // Ionic renews its own classes from those of a form
      for (const name of ['ng-invalid', 'ng-touched', 'ion-invalid', 'ion-touched']) this.host.classList.toggle(name, this.isMarked);
      return;
    }
    this.notice?.remove();
    // the reason stands in the field's label, but is no part of its name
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
