import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { garageToday } from '#core/words/dates';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ANY_DAYS, daysOf } from '#shared/period/period';
import { PeriodComponent } from '#shared/period/period.component';
import { newOrderFilter, type OrderFilterData } from '#blocks/orders/order-filter';
import { FilterListsService, type ListedChoice, type ListName } from './filter-lists.service';

/** What a list can be filtered by. */
export type FilterChoice = 'incomeType' | 'period' | 'delay' | 'credit' | ListName;

interface Params {
  /** The current filter. It isn't changed, because the dialog returns a new object. */
  filters: OrderFilterData;
  choices: readonly FilterChoice[];
  /** The list has no dates in the future. */
  pastOnly?: boolean;
}

/** The filter for the lists of all areas. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    PeriodComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonItem,
    IonRadio,
    IonRadioGroup,
    IonSelect,
    IonSelectOption,
    IonToggle,
  ],
  templateUrl: './order-filter.dialog.html',
})
export default class OrderFilterDialog {
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<Params, OrderFilterData>();
  readonly t = t;

  private readonly choices = this.page.params.choices ?? [];
  readonly offers = (choice: FilterChoice) => this.choices.includes(choice);
  readonly lists = Object.entries<ListedChoice>(inject(FilterListsService).lists)
    .filter(([name]) => this.offers(name as ListName))
    .map(([, list]) => ({ ...list, items: new OptionList(async () => list.options()).items }));
  readonly bounds = { pastOnly: this.page.params.pastOnly, months: 3 };
  readonly incomeTypes = [
    { value: 'INVOICE', label: text('Income by invoices') },
    { value: 'PAYMENT', label: text('Income by payments') },
  ];
  readonly creditChoices = [
    { value: 'ALL', isCredit: null, label: text('All orders') },
    { value: 'CREDIT', isCredit: true, label: text('Only orders on credit') },
    { value: 'NO_CREDIT', isCredit: false, label: text('Only orders without credit') },
  ];

  readonly filter = signal<OrderFilterData>(this.page.params.filters ?? newOrderFilter());
  readonly credit = signal(this.creditChoices.find(({ isCredit }) => isCredit !== null && isCredit === this.filter().isCreditOrder)?.value);
  /** Delayed orders, and those filtered by credit, are listed regardless of their date. */
  readonly needsNoDay = computed(() => this.filter().isDelayed || !!this.credit());

  set<K extends keyof OrderFilterData>(member: K, value: OrderFilterData[K] | ''): void {
    this.filter.update((filter) => ({ ...filter, [member]: value }));
  }

  apply(): void {
    const filter = this.filter();
    const day = this.needsNoDay() ? '' : filter.day;
    if (day === 'RANGE' && !filter.range_values.to) return void this.util.presentToast('Please select date range');
    const today = garageToday(this.storage.get('GARAGE_INFO')?.time_zone);
    const periodDays = day && day !== 'RANGE' ? daysOf(day, today) : ANY_DAYS;
    const credit = this.creditChoices.find(({ value }) => value === this.credit());
    this.page.close({
      ...filter,
      day,
      range_values: day === 'RANGE' ? filter.range_values : periodDays,
      isCreditOrder: credit?.isCredit ?? null,
      told: [
        ...this.lists.flatMap((list) => this.describeChoice(list)),
        ...(filter.isDelayed ? [t('Delayed orders')] : []),
        ...(credit && credit.isCredit !== null ? [t(credit.label)] : []),
      ],
    });
  }

  /** Describes what was chosen from a list. Empty if that filters nothing. */
  private describeChoice({ member, label, items, isOnEachRow }: (typeof this.lists)[number]): string[] {
    const chosen = [this.filter()[member] ?? []].flat() as unknown[];
    const labels = items().flatMap((option) => (chosen.includes(option.value) ? option.label : []));
    const isAll = isOnEachRow && labels.length === items().length;
    if (!chosen.length || isAll || member === 'status') return [];
    return [labels.length ? `${t(label)}: ${labels.join(', ')}` : t(label)];
  }
}
