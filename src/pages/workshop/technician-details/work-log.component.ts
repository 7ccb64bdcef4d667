import { Component, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { dayOfTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { type ActivityLog, MechanicAssignmentService, type WorkLogGroup } from '#backend/technicians';
import { convertMinutesToPrettyPrintTime, diffDateInMinutes, formatTimeFromDateTime } from '#rules/labour/durations';

const COLOURS = { SERVICE: 'var(--vm-blue)', PART: 'var(--vm-green)', ORDER: 'brown', GENERAL: 'black' };

/** The time spent on one item of an order. For a service, the user can open the single log entries. */
@Component({
  selector: 'app-work-log',
  imports: [IonButton, IonCard, IonIcon],
  template: `
    @let group = this.group();
    <ion-card>
      <div class="vm-body vm-stack">
        <div class="vm-bar">
          <b
            ><bdi>{{ group.service_name }}</bdi>
            @if (group.quantity) {
              ({{ group.quantity }})
            }
          </b>
          <span class="vm-tag vm-end" [style.--c]="colours[group.type]">{{ t(group.type) }}</span>
        </div>
        <div class="vm-bar">
          <bdi>{{ names() }}</bdi>
          <span class="vm-chip vm-end"
            ><bdi>{{ total(group.total_time) }}</bdi></span
          >
          @if (group.type === 'SERVICE') {
            <ion-button
              fill="clear"
              size="small"
              [attr.aria-label]="t('Work logs')"
              [attr.aria-expanded]="isOpen()"
              [disabled]="toggle.busy()"
              (click)="toggle()"
            >
              <ion-icon slot="icon-only" [name]="isOpen() ? 'chevron-up' : 'chevron-down'" />
            </ion-button>
          }
        </div>
      </div>
      @if (isOpen()) {
        @for (log of activity_logs(); track log.id) {
          <div class="vm-body vm-bar">
            <span class="vm-stack"
              ><bdi>{{ log.user_name }}</bdi
              ><span class="vm-label" dir="ltr">{{ dayOf(log) }}</span></span
            >
            <span class="vm-stack vm-end"
              ><span dir="ltr">{{ clock(log.start_time) }} - {{ clock(log.end_time) }}</span
              ><span class="vm-label" dir="ltr">{{ total(minutes(log)) }}</span></span
            >
          </div>
        }
      }
    </ion-card>
  `,
})
export class WorkLogComponent {
  private readonly backend = inject(MechanicAssignmentService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly colours = COLOURS;
  readonly total = convertMinutesToPrettyPrintTime;
  readonly minutes = diffDateInMinutes;
  readonly t = t;

  readonly order_id = input.required<number>();
  readonly group = input.required<WorkLogGroup>();
  readonly names = input.required<string>();
  readonly activity_logs = signal<ActivityLog[]>([]);
  readonly isOpen = signal(false);

  toggle = userAction(async () => {
    const { service_id, type } = this.group();
    if (!this.isOpen()) {
      const { technician_activity_logs: logs } = await this.backend.technicianWorkLog(this.order_id(), 0, service_id);
      // a part may have the same id as a service
      this.activity_logs.set(logs.filter((log) => log.type === type));
    }
    this.isOpen.update((isOpen) => !isOpen);
  });

  dayOf({ start_time }: ActivityLog): string {
    return dayOfTime(start_time, this.zone);
  }
  clock(time: string | undefined): string {
    return formatTimeFromDateTime(time, this.zone);
  }
}
