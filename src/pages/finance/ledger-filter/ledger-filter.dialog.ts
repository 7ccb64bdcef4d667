import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { garageToday } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ANY_DAYS, type Days, daysOf, type PeriodChoice } from '#shared/period/period';
import { PeriodComponent } from '#shared/period/period.component';
import type { LedgerDirection } from '#backend/ledgers';

export interface LedgerFilterData {
  day: PeriodChoice | '';
  /** The first and last day of the period, also if the user has picked them. */
  range_values: Days;
  type: LedgerDirection | '';
  cmnt: string;
}
/** "Credit" alone has another translation: money that is still to be paid. */
export const DIRECTIONS: Record<LedgerDirection, string> = { CREDIT: text('Credit (ledger)'), DEBIT: text('Debit (ledger)') };
export const ALL_MOVEMENTS: LedgerFilterData = { day: '', range_values: ANY_DAYS, type: '', cmnt: '' };

@Component({
  imports: [FormsModule, HeaderComponent, PeriodComponent, IonButton, IonCard, IonContent, IonFooter, IonInput, IonSelect, IonSelectOption],
  template: `
    <app-header [headerTitle]="t('Filter')" />
    <ion-content>
      <ion-card>
        <ion-select
          labelPlacement="stacked"
          interface="popover"
          toggleIcon="chevron-down"
          [label]="t('By transaction type')"
          [placeholder]="t('All')"
          [(ngModel)]="type"
        >
          @for (item of types; track item.value) {
            <ion-select-option [value]="item.value">{{ t(item.label) }}</ion-select-option>
          }
        </ion-select>
        <ion-input labelPlacement="stacked" [label]="t('By comment')" [(ngModel)]="comment" />
        <app-period isOptional [(period)]="day" [(range)]="range" [bounds]="bounds" />
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="apply()">{{ t('Apply') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class LedgerFilterDialog {
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ filters: LedgerFilterData }, LedgerFilterData>();
  readonly t = t;
  readonly bounds = { pastOnly: true, months: 3 };
  readonly types: { value: LedgerFilterData['type']; label: string }[] = [
    { value: '', label: text('All') },
    { value: 'CREDIT', label: DIRECTIONS.CREDIT },
    { value: 'DEBIT', label: DIRECTIONS.DEBIT },
  ];

  private readonly initialFilter = this.page.params.filters ?? ALL_MOVEMENTS;
  readonly type = signal(this.initialFilter.type);
  readonly comment = signal(this.initialFilter.cmnt);
  readonly day = signal(this.initialFilter.day);
  readonly range = signal(this.initialFilter.day === 'RANGE' ? this.initialFilter.range_values : ANY_DAYS);

  apply(): void {
    const day = this.day();
    if (day === 'RANGE' && !this.range().to) return void this.util.presentToast('Please select date range');
    const namedPeriod = day && day !== 'RANGE' ? daysOf(day, garageToday(this.zone)) : ANY_DAYS;
    const range_values = day === 'RANGE' ? this.range() : namedPeriod;
    this.page.close({ day, range_values, type: this.type(), cmnt: this.comment().trim() });
  }
}
