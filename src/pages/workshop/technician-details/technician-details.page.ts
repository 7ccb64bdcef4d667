import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { isDesktop, saveFile } from '#core/screen/device';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { GARAGE_OWNER, JOB_CONTROLLER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { GarageService } from '#backend/garage.service';
import { MechanicAssignmentService } from '#backend/technicians';
import {
  isTechnician,
  partLines,
  serviceLines,
  remainingEdits,
  withChange,
  type WorkEdits,
  type WorkLine,
  type WorkPlan,
} from '#rules/labour/work';
import { WorkLinesComponent } from '../work-lines/work-lines.component';
import { WorkPlanService } from '../work-lines/work-plan.service';
import './icons';
import { WorkLogComponent } from './work-log.component';
import { processTechnicianNamesByUserId, worklogCsv } from './worklog-csv';

/** Shows which technicians are assigned to an order, and how long they have worked on it. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    WorkLinesComponent,
    WorkLogComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonSegment,
    IonSegmentButton,
  ],
  templateUrl: './technician-details.page.html',
})
export default class TechnicianDetailsPage {
  readonly page = pageRef<PageParams['TechnicianDetailsPage'] & { typed?: WorkEdits }>();
  private readonly backend = inject(MechanicAssignmentService);
  private readonly garages = inject(GarageService);
  private readonly plan = inject(WorkPlanService);
  private readonly storage = inject(StorageService);
  readonly order_id = Number(this.page.params.orderID);
  readonly allowTechnicianAssignment = mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, JOB_CONTROLLER]);
  readonly isPlatformWeb = isDesktop();
  readonly t = t;

  readonly technicianDetailsType = signal<'ASSIGNMENT' | 'WORKLOGGING'>('ASSIGNMENT');
  readonly work = singlePageList(async () => {
    const { garage_id } = this.storage.garage;
    return (await this.backend.getMechanicOrder(garage_id, { order_id: this.order_id })).technician_assignments.slice(0, 1);
  });
  readonly logs = singlePageList(() => this.backend.technicianWorkLogGrouping(this.order_id));
  private readonly staff = singlePageList(() => this.garages.getAllGarageUsers());

  readonly technicians = computed(() => new Map(this.staff.rows().flatMap((user) => (isTechnician(user) ? [[user.user_id, user]] : []))));
  private readonly technicianNames = computed(() => new Map([...this.technicians()].map(([id, user]) => [id, user.display_name ?? ''])));
  /** The names of all users, including those who are no longer technicians. */
  private readonly garageUserMap = computed(() => new Map(this.staff.rows().map((user) => [user.user_id, user.display_name ?? ''])));

  /** Unsaved changes. */
  readonly edits = signal<WorkEdits>(this.page.params.typed ?? {});
  private readonly typed = computed(() => (Object.keys(this.edits()).length ? this.edits() : undefined));
  /** Cleared hours are saved with the next change. They don't show the button by themselves. */
  readonly showSaveAssignmentBtn = computed(() =>
    Object.values(this.edits()).some(({ assigned_to, comment, hours }) => assigned_to || comment || Number(hours)),
  );
  readonly tables = computed(() =>
    this.work.rows().flatMap((order) =>
      [
        { title: text('Services'), lines: serviceLines(order, this.edits()) },
        { title: text('Parts'), lines: partLines(order, this.edits()) },
      ].filter(({ lines }) => lines.length),
    ),
  );
  readonly vehicle = computed(() => {
    const { vehicle_name = '', external_order_id = '' } = this.logs.rows()[0] ?? {};
    return vehicle_name || external_order_id ? `${vehicle_name}\u00A0\u00A0# ${external_order_id}` : undefined;
  });

  constructor() {
    const util = inject(UtilService);
    keepTyped(this.page, this.typed);
    askBeforeLeaving(async () => !this.showSaveAssignmentBtn() || util.confirmLoss());
  }

  ionViewWillEnter(): void {
    for (const list of [this.work, this.logs, this.staff]) void list.reload({ keepRows: true });
  }

  change({ line, change }: { line: WorkLine; change: WorkPlan }): void {
    this.edits.update((edits) => withChange(edits, line, change));
  }

  saveTechnicianAssignment = userAction(async () => {
    const [order] = this.work.rows();
    if (!order) return;
    const stored = await this.plan.save(order, this.edits(), (unsaved) => this.edits.set(unsaved));
    await this.work.reload({ keepRows: true });
    this.edits.update((edits) => remainingEdits(edits, stored));
  });

  namesOf(ids: string): string {
    return processTechnicianNamesByUserId(ids, this.technicianNames());
  }

  downloadCSV(): void {
    const table = new Blob([worklogCsv(this.logs.rows(), this.garageUserMap())], { type: 'text/csv;charset=utf8;' });
    saveFile(table, 'Technician_Worklog.csv');
  }
}
