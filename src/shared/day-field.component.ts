import { afterRenderEffect, booleanAttribute, Component, computed, ElementRef, input, output, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ignoreSecondTap } from '#core/screen/second-tap';
import { dayStart, localDay, localTime } from '#core/words/dates';
import { t } from '#core/words/translation';

// "26" is typed for 2026, and a year has room for six digits
const FIRST = '1900-01-01T00:00';
const LAST = '9999-12-31T23:59';

/**
 * The tap that left a field counts for nothing, nor does the second one of a double: "Save" would store the former day before anybody read
 * why theirs was refused.
 */
function ignoreTap(): void {
  const stop = (event: Event) => {
    for (const type of EVENTS) removeEventListener(type, stop, true);
    if (event.type !== 'click') return;
    event.stopPropagation();
    ignoreSecondTap();
  };
  const EVENTS = ['click', 'pointerdown', 'keydown'];
  for (const type of EVENTS) addEventListener(type, stop, true);
}

/**
 * Picks a day, held as the time at which it begins in the garage, or a time of it. Another time of an unchanged day stays. What is typed
 * in part or outside of the limits gives way to the former day, and the field says why.
 */
@Component({
  selector: 'app-day-field',
  imports: [IonIcon],
  styles: `
    :host {
      display: block;
    }
    .vm-fault {
      padding: 0;
    }
  `,
  template: `
    <label class="vm-pick vm-day">
      <span class="vm-fact"
        ><small>{{ label() }}</small>
        @if (time()) {
          <span dir="ltr">{{ withTime() ? localTime(time(), 'UTC') : localDay(time()) }}</span>
        } @else if (!error()) {
          {{ hint() }}
        }
        @if (error()) {
          <span class="vm-fault" role="alert">{{ error() }}</span>
        }
      </span>
      <ion-icon name="date" />
      <input
        #day
        [type]="withTime() ? 'datetime-local' : 'date'"
        [min]="min()"
        [max]="max()"
        (keydown)="byKey = true"
        (keydown.enter)="finish(day)"
        (input)="take(day)"
        (blur)="finish(day)"
        (click)="byKey = false; day.showPicker()"
      />
    </label>
  `,
})
export class DayFieldComponent {
  readonly label = input.required<string>();
  /** Stands there while no day is chosen. */
  readonly hint = input('');
  readonly time = input<string | null>();
  readonly timeChange = output<string | null>();
  readonly withTime = input(false, { transform: booleanAttribute });
  readonly earliest = input<string | null>();
  readonly latest = input<string | null>();
  readonly localDay = localDay;
  readonly localTime = localTime;

  /** As the browser's field takes it: "2025-12-24T17:30". */
  private readonly typed = (time: string | null | undefined) => time?.slice(0, this.withTime() ? 16 : 10) ?? '';
  readonly value = computed(() => this.typed(this.time()));
  readonly min = computed(() => this.typed(this.earliest() ?? FIRST));
  readonly max = computed(() => this.typed(this.latest() ?? LAST));
  readonly error = signal('');

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('day');
  protected byKey = false;
  /** Whether the field holds what somebody typed, and the page hasn't heard of it. */
  private isTyped = false;
  /** Counts what was handed on. The page may have kept another day, which then stands here again. */
  private readonly handedOn = signal(0);

  constructor() {
    afterRenderEffect(() => {
      const value = this.value();
      this.handedOn();
      const field = this.field().nativeElement;
      // a day that comes late from the page doesn't write over what is being typed
      if (!this.isTyped && !field.validity.badInput && field.value !== value) field.value = value;
    });
  }

  /**
   * A day of the calendar is handed on at once. Typing over a day goes through others (14 January, 14 February, 1 February …) and through
   * the years 0002 and 0020: the page hears of the last one when the field is left. Each input counts, since Safari sends `change` only
   * after `blur`.
   */
  take(field: HTMLInputElement): void {
    this.isTyped = this.byKey;
    const isRefused = this.errorOf(field) !== '';
    if (!isRefused && !(this.isTyped && this.value())) this.handOn(field.value);
  }

  finish(field: HTMLInputElement): void {
    const error = this.errorOf(field);
    if (error) {
      this.error.set(error);
      ignoreTap();
    } else if (this.isTyped && field.value !== this.value()) return this.handOn(field.value);
    this.isTyped = false;
    field.value = this.value();
  }

  private handOn(value: string): void {
    this.isTyped = false;
    this.error.set('');
    this.timeChange.emit(!value ? null : this.withTime() ? value : dayStart(value));
    this.handedOn.update((count) => count + 1);
  }

  private errorOf({ validity: { badInput, rangeUnderflow, rangeOverflow } }: HTMLInputElement): string {
    const show = (limit: string) => (this.withTime() ? localTime(limit, 'UTC') : localDay(limit));
    if (rangeUnderflow) return t('Not before {{date}}', { date: show(this.min()) });
    if (rangeOverflow) return t('Not after {{date}}', { date: show(this.max()) });
    return badInput ? t('This date is not complete') : '';
  }
}
