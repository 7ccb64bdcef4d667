import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { garageToday, localDays, localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { DateRangeComponent } from '#shared/period/date-range.component';
import { ANY_DAYS, type ChosenDays, type Days, daysChosen } from '#shared/period/period';
import { ListedDaysComponent } from '#blocks/reports/listed-days.component';
import { IntegrationService, type TallyExport } from '#backend/integrations';
import type { TallyExportType } from '#backend/value-types';
import '../icons';

const THIS_MONTH: ChosenDays = { period: 'MONTH_SO_FAR', range: ANY_DAYS };
const KINDS: Partial<Record<string, string>> = { pdf: text('PDF'), csv: text('CSV'), xml: text('XML') };

const kindOf = (link: string) => KINDS[link.replace(/^.*\./, '')] ?? '';
/** Returns a day as "05-12-2024". */
const dayFirst = (day: string) => day.split('-').reverse().join('-');
const asRow = (tallyExport: TallyExport) => ({ ...tallyExport, id: `${tallyExport.created_at} ${tallyExport.sales_xml_link}` });

/** Exports the garage's accounts to files for Tally, and lists previous exports. */
@Component({
  imports: [
    DateRangeComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    ListedDaysComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
  ],
  styles: `
    ion-button + .vm-chip {
      margin-top: 12px;
    }
  `,
  templateUrl: './tally-export.page.html',
})
export default class TallyExportPage {
  private readonly backend = inject(IntegrationService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  readonly zone = this.garage.time_zone;
  readonly localDays = localDays;
  readonly localTime = localTime;
  readonly openLink = openLink;
  readonly kindOf = kindOf;
  readonly t = t;

  readonly types: { type: TallyExportType; name: string }[] = [
    { type: 'SALES', name: text('Sales') },
    { type: 'SALES_RECEIPT', name: text('Receipts') },
    { type: 'EXPENSE', name: text('Expenses') },
  ];
  readonly type = signal<TallyExportType>('SALES');
  /** The days to export. The list below has its own period. */
  readonly range = signal(ANY_DAYS);
  readonly bounds = { months: 3, limitsFuture: true };
  /** The days of the latest export. They aren't exported again by a double click, only after the user has chosen them again. */
  private readonly exportedDays = linkedSignal<TallyExportType, Days | undefined>({ source: this.type, computation: () => undefined });
  readonly isExported = computed(() => this.exportedDays() === this.range());
  readonly exportedText = computed(() => {
    const { from, to } = this.exportedDays() ?? ANY_DAYS;
    return to && `${dayFirst(from)} - ${dayFirst(to)}`;
  });

  readonly listPeriod = linkedSignal({ source: this.type, computation: () => THIS_MONTH });
  readonly listedDays = signal(ANY_DAYS);
  readonly list = reloadingList(
    () => ({ type: this.type(), listPeriod: this.listPeriod() }),
    async (page, { type, listPeriod }) => {
      const { from, to } = daysChosen(listPeriod, garageToday(this.zone));
      this.listedDays.set({ from, to });
      const { tally_results, last } = await this.backend.getTallyReports(from, to, this.garage.garage_id, page, type);
      return { rows: tally_results.map(asRow), last };
    },
    'id',
  );

  generate = userAction(async () => {
    const range = this.range();
    if (!range.to) return this.util.presentToast('Please select date');
    if (this.isExported()) return;
    this.list.addFirst(asRow(await this.backend.getTallyExport(this.garage.garage_id, range.from, range.to, this.type())));
    this.exportedDays.set(range);
  });
}
