import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { guard, ReportedError } from '../../../app/core/busy';
import { garageToday, localTime } from '../../../app/core/dates';
import { NavigationService } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { PagedList } from '../../../app/shared/paged-list';
import { ANY_DAYS, daysOf, type PeriodChoice } from '../../../app/shared/period/period';
import { PeriodComponent } from '../../../app/shared/period/period.component';
import { OrderSearchService } from '../../../backend/order-search.service';
import type { Order, OrderHistoryQuery } from '../../../backend/orders';
import { AmountComponent } from '../../../domain/money/amount.component';
import { statusColor } from '../../../domain/orders/status';

type SearchKey = 'job' | 'invoice' | 'date';

/** Finds any order of the garage, however old, by a number or by its days. */
@Component({
  imports: [
    ...[AmountComponent, FormsModule, HeaderComponent, ListEndComponent, PeriodComponent, IonButton, IonCard, IonCardContent],
    ...[IonContent, IonInput, IonItem, IonRadio, IonRadioGroup],
  ],
  templateUrl: './order-search.page.html',
})
export default class OrderSearchPage {
  private readonly backend = inject(OrderSearchService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly t = t;
  readonly statusColor = statusColor;

  readonly keys: { key: SearchKey; label: string }[] = [
    { key: 'job', label: text('By Jobcards/Repair Order number') },
    { key: 'invoice', label: text('By invoice number') },
    { key: 'date', label: text('By date range') },
  ];
  readonly by = signal<SearchKey>('job');
  readonly jobId = signal<string | null | undefined>('');
  readonly invoiceId = signal<string | null | undefined>('');
  readonly day = signal<PeriodChoice | ''>('');
  readonly range = signal(ANY_DAYS);

  readonly asked = signal<OrderHistoryQuery | undefined>(undefined);
  readonly found = new PagedList<Order, OrderHistoryQuery | undefined>(
    async (page, query) => {
      const { orders, last } = await this.backend.getOrderSearch(query!, page);
      return { rows: orders, last };
    },
    { question: this.asked },
  );

  chooseKey(key: SearchKey): void {
    this.by.set(key);
    this.found.clear();
    this.asked.set(undefined);
  }

  chooseDay(day: PeriodChoice | ''): void {
    this.day.set(day);
    if (day === 'RANGE' && !this.range().to) void this.util.presentToast('Please select Date Range');
  }

  /** Another search needn't wait for the answer to this one. */
  search = guard(() => {
    this.asked.set(this.query());
    void this.found.reload();
  });

  /** What the fields ask for. Says what is missing and stops there. */
  private query(): OrderHistoryQuery {
    if (this.by() === 'job') return { external_order_id: this.jobId() || this.miss(text('Please enter jobcard number')) };
    if (this.by() === 'invoice') return { invoice_id: this.invoiceId() || this.miss(text('Please enter invoice number')) };
    const day = this.day();
    const { from, to } = day && day !== 'RANGE' ? daysOf(day, garageToday(this.zone)) : this.range();
    return to ? { date_from: from, date_to: to } : this.miss(text('Please select Date Range'));
  }

  private miss(what: string): never {
    void this.util.presentToast(what);
    throw new ReportedError(what);
  }

  show = guard((order: Order) => this.navigation.push('OrderDetails', { order }));

  completedAt({ order_fulfilment_date }: Order): string {
    return localTime(order_fulfilment_date, this.zone);
  }
}
