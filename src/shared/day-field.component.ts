import { afterRenderEffect, booleanAttribute, Component, computed, ElementRef, input, output, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { dayStart, localDay, localTime } from '#core/words/dates';
import { t } from '#core/words/translation';

// "26" is typed for 2026, and a year has room for six digits
const FIRST = '1900-01-01T00:00';
const LAST = '9999-12-31T23:59';

/** The tap that left a field counts for nothing: "Save" would store the former day before anybody read why theirs was refused. */
function ignoreTap(): void {
  const stop = (event: Event) => {
    for (const type of EVENTS) removeEventListener(type, stop, true);
    if (event.type === 'click') event.stopPropagation();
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
        } @else if (!fault()) {
          {{ hint() }}
        }
        @if (fault()) {
          <span class="vm-fault" role="alert">{{ fault() }}</span>
        }
      </span>
      <ion-icon name="date" />
      <input
        #day
        [type]="withTime() ? 'datetime-local' : 'date'"
        [min]="min()"
        [max]="max()"
        (input)="take(day)"
        (blur)="finish(day)"
        (click)="day.showPicker()"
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
  readonly fault = signal('');

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('day');
  /** What somebody typed last. The field holds it already, and perhaps the next digit, which would be lost if it were written there. */
  private entered?: string;
  /** What the page held before somebody began to type: each valid day on the way to the typed one takes its place. */
  private former?: { time: string | null };

  constructor() {
    afterRenderEffect(() => {
      const value = this.value();
      if (value === this.entered) return;
      this.entered = undefined;
      this.field().nativeElement.value = value;
    });
  }

  /**
   * While somebody types, a year goes through 0002 and 0020: what can't be meant waits for the end. Each input counts, since Safari sends
   * `change` only after `blur`, when the former day would stand there again.
   */
  take({ value, validity: { badInput, rangeUnderflow, rangeOverflow } }: HTMLInputElement): void {
    this.former ??= { time: this.time() ?? null };
    if (badInput || rangeUnderflow || rangeOverflow) return;
    this.fault.set('');
    this.entered = value;
    this.timeChange.emit(!value ? null : this.withTime() ? value : dayStart(value));
  }

  finish(field: HTMLInputElement): void {
    const { badInput, rangeUnderflow, rangeOverflow } = field.validity;
    const { former } = this;
    this.former = undefined;
    if (field.value === this.value() && !badInput) return;
    // in Arabic, the year would come before the day
    const show = (limit: string) => `\u2066${this.withTime() ? localTime(limit, 'UTC') : localDay(limit)}\u2069`;
    if (rangeUnderflow) this.fault.set(t('Not before {{date}}', { date: show(this.min()) }));
    if (rangeOverflow) this.fault.set(t('Not after {{date}}', { date: show(this.max()) }));
    if (badInput) this.fault.set(t('This date is not complete'));
    const isRefused = badInput || rangeUnderflow || rangeOverflow;
    if (isRefused) ignoreTap();
    if (isRefused && former) this.timeChange.emit(former.time);
    // shows the day that the page holds, which may have kept another one
    field.value = isRefused && former ? this.typed(former.time) : this.value();
  }
}
