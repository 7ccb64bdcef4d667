import { afterRenderEffect, booleanAttribute, Component, computed, ElementRef, input, output, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ignoreSecondTap } from '#core/screen/second-tap';
import { dayStart, localDay, localTime } from '#core/words/dates';
import { t } from '#core/words/translation';

// the limits reject "26" for 2026, and years with more than four digits
const MIN_TIME = '1900-01-01T00:00';
const MAX_TIME = '9999-12-31T23:59';

/**
 * Ignores the tap with which the user has left an invalid field, even if it is a double tap. Otherwise "Save" would store the previous date
 * before the user has read the error message.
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
 * Picks a day, or a day and time with `withTime`. The value of a day is its first second in the garage's time zone. If the user doesn't
 * change the day, the value keeps its time. An incomplete or rejected date is replaced by the previous one, and the field shows why.
 */
@Component({
  selector: 'app-day-field',
  imports: [IonIcon],
  styles: `
    :host {
      display: block;
    }
    .vm-error {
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
          <span class="vm-error" role="alert">{{ error() }}</span>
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
  /** Shown while no day is chosen. */
  readonly hint = input('');
  readonly time = input<string | null>();
  readonly timeChange = output<string | null>();
  readonly withTime = input(false, { transform: booleanAttribute });
  readonly earliest = input<string | null>();
  readonly latest = input<string | null>();
  readonly localDay = localDay;
  readonly localTime = localTime;

  /** The format of the browser's input: "2025-12-24T17:30". */
  private readonly inputValue = (time: string | null | undefined) => time?.slice(0, this.withTime() ? 16 : 10) ?? '';
  readonly value = computed(() => this.inputValue(this.time()));
  readonly min = computed(() => this.inputValue(this.earliest() ?? MIN_TIME));
  readonly max = computed(() => this.inputValue(this.latest() ?? MAX_TIME));
  readonly error = signal('');

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('day');
  protected byKey = false;
  /** Whether the field contains typed input that the page hasn't received yet. */
  private isTyped = false;
  /**
   * The number of emitted values. Makes the effect below run even if the page has kept the previous value, so that the field shows it
   * again.
   */
  private readonly emitCount = signal(0);

  constructor() {
    afterRenderEffect(() => {
      const value = this.value();
      this.emitCount();
      const field = this.field().nativeElement;
      // doesn't overwrite what the user is typing if the page sets the value later
      if (!this.isTyped && !field.validity.badInput && field.value !== value) field.value = value;
    });
  }

  /**
   * A day from the calendar is emitted immediately. A typed one is emitted only when the user leaves the field, because typing leads
   * through other dates, such as 1 January for the 14th, or the year 0002. Listens to `input`, since Safari sends `change` only after
   * `blur`.
   */
  take(field: HTMLInputElement): void {
    this.isTyped = this.byKey;
    const isRefused = this.errorOf(field) !== '';
    if (!isRefused && !(this.isTyped && this.value())) this.emitTime(field.value);
  }

  finish(field: HTMLInputElement): void {
    const error = this.errorOf(field);
    if (error) {
      this.error.set(error);
      ignoreTap();
    } else if (this.isTyped && field.value !== this.value()) return this.emitTime(field.value);
    this.isTyped = false;
    field.value = this.value();
  }

  private emitTime(value: string): void {
    this.isTyped = false;
    this.error.set('');
    this.timeChange.emit(!value ? null : this.withTime() ? value : dayStart(value));
    this.emitCount.update((count) => count + 1);
  }

  private errorOf({ validity: { badInput, rangeUnderflow, rangeOverflow } }: HTMLInputElement): string {
    const show = (limit: string) => (this.withTime() ? localTime(limit, 'UTC') : localDay(limit));
    if (rangeUnderflow) return t('Not before {{date}}', { date: show(this.min()) });
    if (rangeOverflow) return t('Not after {{date}}', { date: show(this.max()) });
    return badInput ? t('This date is not complete') : '';
  }
}
