import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ANY_DAYS, type ChosenDays, type PeriodChoice } from '#shared/period/period';
import { PeriodComponent } from '#shared/period/period.component';

/** Chooses the days whose reports are listed. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonFooter, PeriodComponent],
  template: `
    <app-header [headerTitle]="t('Filter')" />
    <ion-content>
      <ion-card>
        <app-period [choices]="choices" [(period)]="period" [(range)]="range" [bounds]="{ pastOnly: true, months: 3 }" />
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="apply()">{{ t('Apply') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class ReportFilterDialog {
  private readonly util = inject(UtilService);
  readonly page = pageRef<ChosenDays, ChosenDays>();
  readonly choices = ['TODAY', 'YESTERDAY', 'THIS_WEEK', 'THIS_MONTH', 'LAST_MONTH', 'RANGE'] as const;
  readonly t = t;

  readonly period = signal<PeriodChoice | ''>(this.page.params.period ?? '');
  readonly range = signal(this.page.params.range ?? ANY_DAYS);

  apply(): void {
    const period = this.period();
    if (!period) void this.util.presentToast('Please select date');
    else if (period === 'RANGE' && !this.range().to) void this.util.presentToast('Please enter custom date');
    else this.page.close({ period, range: this.range() });
  }
}
