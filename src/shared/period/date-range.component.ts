/*
 * Shows the chosen days on a button that opens a calendar below it. A pick arrives from the
 * calendar as one string, is written to `days` and is then checked by `rangeError` against today
 * and the bounds. An allowed range closes the calendar and is emitted through `picked`. A refused
 * one leads to an alert, after which `days` is empty again, so a parent bound to `days` can
 * briefly see a range that `picked` never emits.
 */
import { Component, computed, CUSTOM_ELEMENTS_SCHEMA, inject, input, model, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { fetchCode } from '#core/pages/missing-file';
import { daysFromTo, garageToday } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { locale, t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import './icons';
import { ANY_DAYS, type Days, type RangeBounds, rangeError } from './period';

/** The messages for ranges that are too long, by the maximum number of months. */
const LIMIT_MESSAGES: Partial<Record<number, string>> = {
  3: text('Please select date range up to 3 months'),
  6: text('Please select date range up to 6 months'),
};

/** Lets the user choose the first and last day in a calendar. */
@Component({
  selector: 'app-date-range',
  imports: [IonIcon],
  schemas: [CUSTOM_ELEMENTS_SCHEMA], // for the elements of the calendar, which aren't Angular components
  template: `
    <button class="vm-pick" type="button" [attr.aria-expanded]="isOpen()" (click)="toggle()">
      <span class="vm-fact">
        <small>{{ t('Date range') }}</small>
        @if (days().to) {
          {{ daysFromTo(days().from, days().to) }}
        } @else {
          {{ t('Click to select a date') }}
        }
      </span>
      <ion-icon name="calendar" />
    </button>
    @if (isOpen()) {
      <calendar-range class="vm-calendar" [value]="value()" [today]="today" [locale]="locale" (change)="pick($event)">
        <ion-icon slot="previous" name="chevron-back" [attr.aria-label]="t('Previous')" />
        <ion-icon slot="next" name="chevron-forward" [attr.aria-label]="t('Next')" />
        <calendar-month></calendar-month>
      </calendar-range>
    }
  `,
})
export class DateRangeComponent {
  private readonly util = inject(UtilService);
  readonly days = model<Days>(ANY_DAYS);
  readonly bounds = input<RangeBounds>({});
  /** Emits only ranges that are within the bounds. */
  readonly picked = output<Days>();
  readonly t = t;
  readonly daysFromTo = daysFromTo;

  readonly isOpen = signal(false);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  /**
   * A getter, so the day is worked out again at each read and isn't fixed when the component is
   * created.
   */
  get today(): string {
    return garageToday(this.zone);
  }
  readonly locale = locale();
  /** The format of the calendar. */
  readonly value = computed(() => (this.days().to ? `${this.days().from}/${this.days().to}` : ''));

  async toggle(): Promise<void> {
    // The import defines the elements `calendar-range` and `calendar-month`, so it comes before
    // opening. If it rejects, `isOpen` keeps its value.
    await fetchCode(() => import('cally'));
    this.isOpen.update((open) => !open);
  }

  async pick({ target }: Event): Promise<void> {
    const [from = '', to = ''] = (target as HTMLInputElement).value.split('/');
    // Set before the check, so that the reset below is a real change of `value`. Otherwise,
    // starting from no range, the binding would stay '' and the calendar would keep showing the
    // refused days.
    this.days.set({ from, to });
    const refusal = rangeError({ from, to }, this.today, this.bounds());
    if (!refusal) {
      this.isOpen.set(false);
      return this.picked.emit({ from, to });
    }
    // The other refusal, "tooLong", is possible only if `months` is set, hence the `!` below. The
    // text of that alert depends on an entry for this number in `LIMIT_MESSAGES`.
    if (refusal === 'future') await this.util.alert('Future date selected', 'No future dates allowed', 'Dismiss');
    else await this.util.alert('Date range limit exceeded', LIMIT_MESSAGES[this.bounds().months!] ?? '', 'Dismiss');
    this.days.set(ANY_DAYS);
  }
}
