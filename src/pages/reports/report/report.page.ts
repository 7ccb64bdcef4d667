import { Component, computed, effect, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { garageToday } from '#core/words/dates';
import { keepTyped } from '#core/typed/keep-typed';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { ANY_DAYS, type ChosenDays, type Days, daysChosen, daysOf, PAST_PERIODS, type PeriodChoice } from '#shared/period/period';
import { PeriodComponent } from '#shared/period/period.component';
import { type GeneratedReport, ReportService } from '#backend/reports';
import { getReportGenerateDelayWarning } from '#rules/reports/delay-warning';
import { ListedDaysComponent } from '#blocks/reports/listed-days.component';
import { type Answers, listedType, missingIn, type PickedAnswers, requestOf, type Report } from './report';
import { ReportFieldsComponent } from './report-fields.component';
import { reportKeys, reportPage } from './report-pages';
import { ReportRowComponent } from './report-row.component';
import { whenGenerated } from './when-generated';

interface Typed {
  answers: Answers;
  picked: PickedAnswers;
  period: PeriodChoice | '';
  range: Days;
}

const THIS_MONTH: ChosenDays = { period: 'THIS_MONTH', range: ANY_DAYS };

/** Requests a report, which the backend generates later, and lists the requested reports. `reportPage` defines its fields. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonCheckbox,
    IonContent,
    IonIcon,
    IonItem,
    IonSegment,
    IonSegmentButton,
    ListEndComponent,
    ListedDaysComponent,
    PeriodComponent,
    ReportFieldsComponent,
    ReportRowComponent,
  ],
  styles: `
    ion-card > ion-segment {
      margin-bottom: 0;
    }
    app-period {
      display: block;
    }
  `,
  templateUrl: './report.page.html',
})
export default class ReportPage {
  private readonly backend = inject(ReportService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  private readonly visit = pageRef<PageParams['ReportsByTypePage'] & { typed?: Typed }>();
  private readonly params = this.visit.params;
  private readonly customerId = this.params.reportMetaData?.customerId;
  private readonly navigation = inject(NavigationService);
  private readonly key = reportKeys.find((key) => this.navigation.isAt(key))!;
  readonly page = reportPage(this.key, this.params)!;
  readonly t = t;

  readonly answers = signal(
    this.params.typed?.answers ??
      this.page.reports.reduce<Answers>((all, { initial }) => ({ ...all, ...initial }), { customer_id: this.customerId }),
  );
  readonly picked = signal(this.params.typed?.picked ?? this.page.picked ?? {});
  readonly chosen = signal<readonly Report[]>([this.page.reports[0]]);
  /** The report whose list is shown. */
  readonly shown = signal<Report>(this.page.reports[0]);
  readonly fields = computed(() => this.shown().fields ?? []);
  readonly basis = computed(() => {
    const texts = this.chosen().map(({ basis = '' }) => (typeof basis === 'function' ? basis(this.answers()) : basis));
    return texts
      .filter(Boolean)
      .map((text) => t(text))
      .join(' / ');
  });

  readonly asksDays = computed(() => !this.shown().isAsOfToday && (!this.page.days || this.page.days === 'ahead'));
  readonly periods = PAST_PERIODS;
  readonly period = signal(this.params.typed?.period ?? (this.key === 'ReportsByTypePage' ? 'WEEK_SO_FAR' : 'TODAY'));
  /** The chosen days, used if the period is "RANGE". */
  readonly range = signal(this.params.typed?.range ?? ANY_DAYS);
  readonly bounds = { pastOnly: this.page.days !== 'ahead', months: 6, limitsFuture: true } as const;

  private readonly today = () => garageToday(this.garage.time_zone);
  private readonly days = computed((): Pick<Answers, 'from' | 'to'> => {
    const days = this.shown().isAsOfToday ? 'today' : this.page.days;
    const today = this.today();
    if (days === 'none') return {};
    if (days === 'today') return { from: today };
    if (days === 'week') return { from: daysOf('WEEK_SO_FAR', today).from };
    const period = this.period();
    return period === 'RANGE' ? this.range() : period ? daysOf(period, today) : {};
  });
  private readonly requests = computed(() =>
    this.chosen().map((report) => {
      const request = requestOf(report, this.answers(), this.days());
      return { report, request, key: `${listedType(report)} ${JSON.stringify([report.name, request])}` };
    }),
  );

  /** The keys of the requests that were sent. A report takes a while, and otherwise users would request it again. */
  private readonly requestedKeys = signal<readonly string[]>([]);
  readonly isRequested = computed(() => !!this.requests().length && this.requests().every(({ key }) => this.requestedKeys().includes(key)));

  readonly listPeriod = signal(THIS_MONTH);
  readonly listedDays = signal(ANY_DAYS);
  readonly list = reloadingList(
    () => ({ type: listedType(this.shown()), listPeriod: this.listPeriod() }),
    async (page, { type, listPeriod }) => {
      const { from, to } = daysChosen(listPeriod, this.today());
      this.listedDays.set({ from, to });
      const { content, last } = await this.backend.getGeneratedReportsV2(type, from, to, page, this.customerId);
      if (!page && !content.length && listPeriod !== THIS_MONTH) void this.util.presentToast('No data found');
      this.notifyOfAwaited(content);
      return { rows: content, last };
    },
    'id',
  );

  constructor() {
    keepTyped(this.visit, () => ({ answers: this.answers(), picked: this.picked(), period: this.period(), range: this.range() }));
    whenGenerated(this.list.rows, (reports) => {
      for (const report of reports) this.showLatest(report);
      this.notifyIfReady(reports);
    });
    // a failed report can be requested again
    effect(() => {
      const [latest] = this.list.rows();
      if (latest?.report_status === 'FAIL')
        this.requestedKeys.update((requestedKeys) => requestedKeys.filter((key) => !key.startsWith(`${latest.type} `)));
    });
  }

  choose(index: number): void {
    const report = this.page.reports[index]!;
    this.shown.set(report);
    if (!this.page.together) this.chosen.set([report]);
  }

  tick(report: Report): void {
    this.chosen.update((chosen) => this.page.reports.filter((item) => chosen.includes(item) !== (item === report)));
  }

  async warnOfDelay({ from, to }: Days): Promise<void> {
    const warning = getReportGenerateDelayWarning(from, to);
    if (warning) await this.util.alert('Warning', warning);
  }

  generate = userAction(async () => {
    const requested = this.requests().filter(({ key }) => !this.requestedKeys().includes(key));
    const { report, request } = requested[0] ?? { report: this.shown(), request: this.answers() };
    const missing = missingIn(report, request) ?? (requested.length ? undefined : this.page.together);
    if (missing) return this.util.presentToast(missing);
    if (this.asksDays() && !this.period()) return this.util.presentToast('Please select date');
    if (this.asksDays() && !this.days().to) return this.util.presentToast('Please enter custom date');
    const refusal = report.refuse?.(request);
    if (refusal) return this.util.alert('', refusal, 'Dismiss');
    if (!this.page.isAtOnce && !(await this.util.confirm('Are you sure?', 'Do you want to generate the report?', 'Yes', 'No'))) return;

    const context = { today: this.today(), garage_id: this.garage.garage_id };
    const results = await this.loader.during(
      Promise.allSettled(
        requested.map(async ({ report, request, key }) => {
          await (report.send?.(this.backend, request, context) ?? this.backend.generateReport(report.type, request));
          this.requestedKeys.update((requestedKeys) => [...requestedKeys, key]);
        }),
      ),
    );
    if (results.some(({ status }) => status === 'fulfilled')) {
      // shows the list that contains the new report
      if (!this.chosen().includes(this.shown())) this.shown.set(report);
      this.reload();
      await this.util.presentToast('Please refresh to view the generated reports', 'done');
    }
    const failure = results.find((item) => item.status === 'rejected');
    if (failure) throw failure.reason;
  });

  /** The ids of reports that weren't ready when the user last clicked "Refresh". */
  private readonly awaitedIds = new Set<number>();
  refresh(): void {
    for (const { id, report_status } of this.list.rows()) if (report_status === 'GENERATING') this.awaitedIds.add(id);
    this.reload();
  }
  private notifyOfAwaited(reports: readonly GeneratedReport[]): void {
    this.notifyIfReady(reports.filter(({ id, report_status }) => report_status === 'SUCCESS' && this.awaitedIds.delete(id)));
  }
  private notifyIfReady(reports: readonly GeneratedReport[]): void {
    if (reports.some(({ report_status }) => report_status === 'SUCCESS'))
      void this.util.presentToast('Your report is ready under "View reports".', 'done');
  }

  /** Reads the list of this month, which contains the newest reports. */
  reload(): void {
    if (this.listPeriod() === THIS_MONTH) void this.list.reload();
    else this.listPeriod.set(THIS_MONTH);
  }

  showLatest(report: GeneratedReport): void {
    if (report.report_status !== 'GENERATING') this.awaitedIds.delete(report.id);
    this.list.replace(
      ({ id }) => id === report.id,
      () => report,
    );
  }
}
