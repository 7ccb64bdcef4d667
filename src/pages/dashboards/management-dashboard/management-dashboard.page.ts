import { Component, computed, inject, linkedSignal, resource, signal, untracked } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { userAction } from '#core/backend/busy';
import { dayEnd, dayStart, garageToday, localDay, monthsLater } from '#core/words/dates';
import { isDesktop } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { BarChartComponent } from '#shared/bar-chart.component';
import { HeaderComponent } from '#shared/header.component';
import { daysOf } from '#shared/period/period';
import { type DashboardStats, type DateFilterOptions, type GarageAnalytics, ReportService } from '#backend/reports';
import { DASHBOARD_REPORTS, type DashboardReportName } from '#rules/reports/dashboard-reports';
import { dateFilter, outletFilter } from '../dialogs';
import { type Charts, mapCharts } from './charts';
import { FiguresComponent } from './figures.component';
import './icons';
import { OutletsService } from './outlets.service';
import { KINDS, statsRequest, pickStats } from './statistics';

/** Shows the owner the figures of all branches for today and this month, charts for any period, and links to the reports. */
@Component({
  imports: [
    BarChartComponent,
    FiguresComponent,
    FormsModule,
    HeaderComponent,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
  ],
  styles: `
    .views {
      margin-bottom: var(--vm-gap);
    }
    .vm-card {
      cursor: auto;
    }
    /* charts of the previous selection, while those of the new one are loading */
    .outdated {
      opacity: 0.35;
    }
  `,
  templateUrl: './management-dashboard.page.html',
})
export default class ManagementDashboardPage {
  private readonly reports = inject(ReportService);
  private readonly outletsService = inject(OutletsService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly garage = inject(StorageService).garage;
  readonly t = t;
  readonly localDay = localDay;

  readonly tab = signal<'dashboard' | 'analytics' | 'reports'>('dashboard');
  readonly isHeadOffice = !!this.garage.head_office;

  readonly outlets = resource({ loader: () => this.outletsService.getGarageOutlets() });
  readonly allOutlets = computed(() => (this.outlets.hasValue() ? this.outlets.value() : []));
  /** Ids as strings. */
  readonly selectedOutlets = linkedSignal(() => this.allOutlets().map(({ garage_id }) => String(garage_id)));
  /** The name of the branch if only one is selected, since the badge shows only a number. */
  readonly onlyOutlet = computed(() => {
    const [id, ...others] = this.selectedOutlets();
    return others.length ? undefined : this.allOutlets().find(({ garage_id }) => String(garage_id) === id)?.garage_name;
  });
  /** Undefined until the branches are loaded, so that nothing is requested before. */
  private readonly requestedOutlets = computed(() => (this.selectedOutlets().length ? this.selectedOutlets() : undefined));

  readonly period = signal<Omit<DateFilterOptions, 'garage_ids'>>(this.threeMonths());
  readonly view = signal<keyof Charts>('byDate');
  readonly analytics = resource({
    params: () => {
      const garage_ids = this.requestedOutlets();
      return garage_ids && { ...this.period(), garage_ids };
    },
    loader: async ({ params, abortSignal }) => {
      const response = await this.reports.getAnalyticsForGarage(params);
      if (!abortSignal.aborted) this.view.set('byDate');
      return response;
    },
  });
  private readonly charts = linkedSignal<GarageAnalytics | undefined, Charts | undefined>({
    source: () => (this.analytics.hasValue() ? this.analytics.value() : undefined),
    // the previous charts are shown until the new ones are loaded
    computation: (response, previous) =>
      response
        ? mapCharts(
            response,
            untracked(() => this.outletDetails()),
            previous?.value,
          )
        : previous?.value,
  });
  readonly shownCharts = computed(() => {
    const series = this.charts()?.[this.view()];
    if (!series) return [];
    return [
      { title: text('Income'), colour: '--vm-green', decimals: 2, bars: series.income },
      { title: text('Expense'), colour: '--vm-orange', decimals: 2, bars: series.expense },
      { title: text('Order count'), colour: '--vm-blue', decimals: 0, bars: series.orderCount },
    ];
  });
  /** Whether there are too many bars to show two charts side by side. */
  readonly isCrowded = computed(() => this.shownCharts().some(({ bars }) => bars.length > 12));

  private readonly figures = (['TODAY', 'MONTH_SO_FAR'] as const).map((period) =>
    KINDS.map((kind) =>
      resource({
        params: this.requestedOutlets,
        loader: async ({ params }) => {
          const days = daysOf(period, garageToday(this.garage.time_zone));
          return pickStats(kind, await this.reports.getStatsForGarage(statsRequest(kind, params, days)));
        },
      }),
    ),
  );
  private readonly periods = this.figures.map((kinds) =>
    computed(() => Object.assign({}, ...kinds.map((kind) => (kind.hasValue() ? kind.value() : {}))) as DashboardStats),
  );
  readonly dashboardStatsToday = this.periods[0]!;
  readonly dashboardStatsMTD = this.periods[1]!;
  private readonly failed = computed(() => this.figures.flat().filter((item) => item.error()));
  readonly isLoading = computed(() => this.figures.flat().some((item) => item.isLoading()));
  readonly hasFailed = computed(() => !!this.failed().length);

  readonly sections = DASHBOARD_REPORTS;

  /** The last three months in the garage's time zone. */
  private threeMonths() {
    const today = garageToday(this.garage.time_zone);
    return { date_from: dayStart(monthsLater(today, -3)), date_to: dayEnd(today), grouped_by: 'MONTH' as const };
  }

  private outletDetails() {
    const names = Object.fromEntries(this.allOutlets().map(({ garage_id, garage_name }) => [garage_id, garage_name]));
    return { names, selected: this.selectedOutlets(), isDesktop: isDesktop() };
  }

  loadMissing(): void {
    for (const item of this.failed()) item.reload();
  }

  onFilterClick = userAction(async () => {
    const result = await this.dialogs.open(outletFilter, { selectedOutlets: this.selectedOutlets(), allOutlets: this.allOutlets() });
    if (result?.toUpdate) this.selectedOutlets.set([...result.selectedOutlets]);
    else if (result) this.view.set('byOutlet');
  });

  onDateFilterClick = userAction(async () => {
    const dateFilterOptions = { ...this.period(), garage_ids: this.selectedOutlets() };
    const chosen = await this.dialogs.open(dateFilter, { dateFilterOptions });
    if (!chosen) return;
    const { date_from, date_to, grouped_by } = chosen;
    this.period.set({ date_from, date_to, grouped_by });
  });

  redirectToreports = userAction((report_name: DashboardReportName) =>
    this.navigation.push('DashboardReportsPage', { report_name, outlets: this.allOutlets() }),
  );
}
