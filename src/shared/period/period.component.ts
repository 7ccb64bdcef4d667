import { booleanAttribute, Component, input, model, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { t } from '#core/words/translation';
import { DateRangeComponent } from './date-range.component';
import { ANY_DAYS, type Days, PERIODS, type PeriodChoice, type RangeBounds, USUAL_PERIODS } from './period';

/** Lets the user choose a period, such as "This month", or a range of days. */
@Component({
  selector: 'app-period',
  imports: [DateRangeComponent, FormsModule, IonSelect, IonSelectOption],
  template: `
    <ion-select
      labelPlacement="stacked"
      interface="popover"
      toggleIcon="chevron-down"
      [label]="t('Period')"
      [placeholder]="t('Select')"
      [disabled]="disabled()"
      [(ngModel)]="period"
    >
      @if (isOptional()) {
        <ion-select-option value="">{{ t('Any time') }}</ion-select-option>
      }
      @for (choice of choices(); track choice) {
        <ion-select-option [value]="choice">{{ t(names[choice]) }}</ion-select-option>
      }
    </ion-select>
    @if (period() === 'RANGE' && !disabled()) {
      <app-date-range [(days)]="range" [bounds]="bounds()" (picked)="picked.emit($event)" />
    }
  `,
})
export class PeriodComponent {
  readonly period = model<PeriodChoice | ''>('');
  /** The chosen days. Used only if the period is "RANGE". */
  readonly range = model<Days>(ANY_DAYS);
  readonly bounds = input<RangeBounds>({});
  readonly disabled = input(false);
  readonly choices = input<readonly PeriodChoice[]>(USUAL_PERIODS);
  /** Adds the option "Any time". */
  readonly isOptional = input(false, { transform: booleanAttribute });
  /** Emits only ranges that are within the bounds. */
  readonly picked = output<Days>();
  readonly names = PERIODS;
  readonly t = t;
}
