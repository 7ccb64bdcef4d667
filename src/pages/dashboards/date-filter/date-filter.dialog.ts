import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { AnalyticsService } from '#core/pages/analytics';
import { dayEnd, dayStart } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DayFieldComponent } from '#shared/day-field.component';
import { HeaderComponent } from '#shared/header.component';
import type { DateFilterOptions } from '#backend/reports';
import { hasTooManyDays } from './days';

@Component({
  imports: [DayFieldComponent, HeaderComponent, IonButton, IonFooter],
  template: `
    <app-header [headerTitle]="t('Date range')" />
    <div>
      <app-day-field [label]="t('From date')" [hint]="t('Click to select a date')" [(time)]="dateFrom" />
      <app-day-field [label]="t('To date')" [hint]="t('Click to select a date')" [(time)]="dateTo" />
      <div class="vm-body vm-stack">
        <div class="vm-label" id="group-by">{{ t('Group by') }}</div>
        <div class="vm-switch" role="group" aria-labelledby="group-by">
          <button [attr.aria-pressed]="groupedBy() === 'DAY'" (click)="groupedBy.set('DAY')">{{ t('Day') }}</button>
          <button [attr.aria-pressed]="groupedBy() === 'MONTH'" (click)="groupedBy.set('MONTH')">{{ t('Month') }}</button>
        </div>
      </div>
    </div>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="checkInterval()">{{ t('Apply') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class DateFilterDialog {
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ dateFilterOptions?: DateFilterOptions }, DateFilterOptions>();
  readonly t = t;

  private readonly options = this.page.params.dateFilterOptions;
  readonly dateFrom = signal<string | null | undefined>(this.options?.date_from);
  readonly dateTo = signal<string | null | undefined>(this.options?.date_to);
  readonly groupedBy = signal<DateFilterOptions['grouped_by']>(this.options?.grouped_by ?? 'MONTH');

  constructor() {
    inject(AnalyticsService).trackView('DateFilterModalPage');
  }

  checkInterval(): void {
    const [from, to, grouped_by] = [this.dateFrom(), this.dateTo(), this.groupedBy()];
    if (!from || !to) return void this.util.presentToast('Please select date range');
    if (grouped_by === 'DAY' && hasTooManyDays(from, to))
      return void this.util.alert('', 'For more than 30 days, please group by month.', 'Dismiss');
    this.page.close({ garage_ids: [], ...this.options, date_from: dayStart(from), date_to: dayEnd(to), grouped_by });
  }
}
