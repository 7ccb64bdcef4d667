import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { succeeds } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { MechanicAssignmentService, type TechnicianWorkSummary } from '#backend/technicians';
import type { WorkStatus } from '#backend/value-types';
import { prettyPrintHours } from '#rules/labour/durations';
import { ownWork } from '../work-choice';
import { WORK_STATUSES } from '../work-statuses';

/**
 * The time that a technician has worked, and the assigned work. While the technician is working on an order, only the work on that order is
 * shown.
 */
@Component({
  selector: 'app-jobs-tab',
  imports: [FormsModule, IonIcon, IonSegment, IonSegmentButton, ListEndComponent],
  templateUrl: './jobs-tab.component.html',
})
export class JobsTabComponent implements OnInit {
  private readonly backend = inject(MechanicAssignmentService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly technicianId = input.required<number>();
  readonly orderId = input<number>();
  readonly t = t;

  private readonly summary = signal<Partial<TechnicianWorkSummary>>({});
  readonly times = computed(() => {
    const { time_spent_today, time_spent_week, time_spent_month } = this.summary();
    return [
      { label: text('Today'), time: prettyPrintHours(time_spent_today) },
      { label: text('This week'), time: prettyPrintHours(time_spent_week) },
      { label: text('This month'), time: prettyPrintHours(time_spent_month) },
    ];
  });

  readonly statuses = WORK_STATUSES;
  readonly status = signal<WorkStatus>('ASSIGNED');
  readonly jobs = reloadingList(
    () => ({ status: this.status(), order_id: this.orderId() }),
    async (page, { status, order_id }) => {
      const response = await this.backend.getMechanicOrderForUser(this.garageId, this.technicianId(), status, page, order_id);
      // The backend returns orders with all their work, whatever its status. While the technician is working on an order, it returns only
      // that one. "Assigned" then also lists the work that has begun, because otherwise it would often claim that there is none.
      const statuses: WorkStatus[] = order_id && status === 'ASSIGNED' ? ['ASSIGNED', 'IN_PROGRESS'] : [status];
      return { rows: ownWork(response.technician_assignments, this.technicianId(), statuses), last: response.last };
    },
  );
  private readonly open = signal<readonly number[]>([]);

  ngOnInit(): void {
    void succeeds(this.backend.getMechanicWorkSummary(this.garageId, this.technicianId()).then((summary) => this.summary.set(summary)));
  }

  isOpen(orderId: number): boolean {
    return this.open().includes(orderId);
  }
  toggle(orderId: number): void {
    this.open.update((open) => (open.includes(orderId) ? open.filter((value) => value !== orderId) : [...open, orderId]));
  }
}
