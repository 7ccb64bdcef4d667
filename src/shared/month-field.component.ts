import { Component, computed, effect, ElementRef, inject, input, linkedSignal, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { markInvalid } from '#core/typed/invalid-fields';
import { dayStart, monthNames } from '#core/words/dates';
import { t } from '#core/words/translation';

const FIRST_YEAR = 1950;

/** Picks a month. The value is its first second in the garage's time zone. A previous value in the same month isn't changed. */
@Component({
  selector: 'app-month-field',
  imports: [FormsModule, IonIcon, IonSelect, IonSelectOption],
  host: { tabindex: '-1' },
  styles: `
    :host {
      display: block;
    }
    ion-select {
      flex: 1;
      min-width: 0;
    }
  `,
  template: `
    <div class="vm-line">
      <ion-select
        labelPlacement="stacked"
        interface="popover"
        toggleIcon="chevron-down"
        [label]="label()"
        [placeholder]="t('Month')"
        [ngModel]="month()"
        (ngModelChange)="month.set($event); take()"
      >
        @for (item of months(); track item.value) {
          <ion-select-option [value]="item.value">{{ item.name }}</ion-select-option>
        }
      </ion-select>
      <ion-select
        labelPlacement="stacked"
        interface="popover"
        toggleIcon="chevron-down"
        [label]="t('Year')"
        [placeholder]="t('Year')"
        [ngModel]="year()"
        (ngModelChange)="year.set($event); take()"
      >
        @for (item of years; track item) {
          <ion-select-option [value]="item">{{ item }}</ion-select-option>
        }
      </ion-select>
      @if (month() || year()) {
        <button class="vm-tap" [attr.aria-label]="t('Clear')" (click)="clear()"><ion-icon name="close" /></button>
      }
    </div>
    @if (isHalf()) {
      <p class="vm-error" role="alert">{{ t('This date is not complete') }}</p>
    }
  `,
})
export class MonthFieldComponent {
  readonly label = input.required<string>();
  readonly time = input<string | null>();
  readonly timeChange = output<string | null>();
  readonly t = t;
  /** The values are as in a date: "03" is March. */
  readonly months = computed(() => monthNames().map((name, month) => ({ name, value: String(month + 1).padStart(2, '0') })));
  readonly years = Array.from({ length: new Date().getFullYear() - FIRST_YEAR + 1 }, (_, back) => String(new Date().getFullYear() - back));

  readonly month = linkedSignal(() => this.time()?.slice(5, 7) ?? '');
  readonly year = linkedSignal(() => this.time()?.slice(0, 4) ?? '');
  readonly isHalf = computed(() => !this.month() !== !this.year());

  constructor() {
    const field = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // a month without a year can't be saved
    effect((onCleanup) => {
      markInvalid(field, this.isHalf());
      onCleanup(() => markInvalid(field, false));
    });
  }

  take(): void {
    const chosen = `${this.year()}-${this.month()}`;
    if (!this.isHalf() && chosen !== this.time()?.slice(0, 7)) this.timeChange.emit(dayStart(`${chosen}-01`));
  }

  clear(): void {
    this.month.set('');
    this.year.set('');
    this.timeChange.emit(null);
  }
}
