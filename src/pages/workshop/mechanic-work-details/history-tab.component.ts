import { Component, inject, input } from '@angular/core';
import { shortDay } from '#core/words/day-forms';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { type ActivityLog, MechanicAssignmentService } from '#backend/technicians';
import { diffDateInMinutes, formatTimeFromDateTime, hoursAndMinutes, prettyPrintHours } from '#rules/labour/durations';

const KINDS = {
  SERVICE: { label: text('Service'), colour: 'var(--vm-blue)' },
  PART: { label: text('Part'), colour: 'var(--vm-green)' },
  ORDER: { label: text('Order'), colour: 'brown' },
  GENERAL: { label: text('General'), colour: 'var(--vm-ink)' },
};

/** Lists everything that a technician has worked on. */
@Component({
  selector: 'app-history-tab',
  imports: [ListEndComponent],
  template: `
    @for (log of logs.rows(); track log.id) {
      <div class="vm-card">
        <div class="vm-body vm-stack">
          <div class="vm-bar">
            <b
              ><bdi>{{ titleOf(log) }}</bdi></b
            >
            @if (log.external_order_id; as number) {
              <b class="vm-end"
                ><bdi># {{ number }}</bdi></b
              >
            }
          </div>
          <div class="vm-bar">
            @if (log.vehicle_name; as name) {
              <bdi>{{ name }}</bdi>
            }
            @if (log.reg_number; as plate) {
              <span class="vm-plate">{{ plate }}</span>
            }
            @if (log.type === 'PART') {
              <span class="vm-chip">{{ log.quantity }}</span>
            } @else if (log.type === 'ORDER' && log.log_type === 'UNASSIGNED') {
              <span class="vm-chip">{{ t('Unassigned') }}</span>
            }
          </div>
          @if (log.note; as note) {
            <bdi class="vm-written">{{ note }}</bdi>
          }
        </div>
        <div class="vm-cells">
          <span class="vm-fact">
            <small dir="ltr">{{ dayOf(log.start_time) }}</small>
            <b dir="ltr">{{ timeOf(log.start_time) }}</b>
          </span>
          <span class="vm-fact vm-centre">
            <span class="vm-tag vm-filled" [style.--c]="kinds[log.type].colour">{{ t(kinds[log.type].label) }}</span>
            <span>{{ durationOf(log) }}</span>
          </span>
          <span class="vm-fact">
            <small dir="ltr">{{ dayOf(log.end_time) }}</small>
            <b dir="ltr">{{ timeOf(log.end_time) }}</b>
          </span>
        </div>
      </div>
    }
    <app-list-end [list]="logs" emptyIcon="order" [emptyText]="t('No work yet')" [moreText]="t('Load more')" />
  `,
})
export class HistoryTabComponent {
  private readonly backend = inject(MechanicAssignmentService);
  private readonly garage = inject(StorageService).garage;
  readonly technicianId = input.required<number>();
  readonly t = t;
  readonly kinds = KINDS;

  readonly logs = reloadingList(this.technicianId, async (page, technician) => {
    const response = await this.backend.getTechnicianActivityLog(this.garage.garage_id, page, false, technician);
    return { rows: response.technician_activity_logs, last: response.last };
  });

  titleOf({ type, service_name }: ActivityLog): string {
    if (type === 'ORDER') return t('Other work on repair order');
    return service_name ?? (type === 'GENERAL' ? t('General') : '');
  }
  dayOf(time?: string): string {
    return shortDay(time, this.garage.time_zone);
  }
  timeOf(time?: string): string {
    return formatTimeFromDateTime(time, this.garage.time_zone);
  }
  durationOf(log: ActivityLog): string {
    return log.end_time ? prettyPrintHours(hoursAndMinutes(diffDateInMinutes(log))) : '';
  }
}
