import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { timeSince } from '#core/words/elapsed';
import type { GarageUser } from '#core/session/records';
import { t } from '#core/words/translation';
import type { CurrentActivitySummary } from '#backend/technicians';
import { prettyPrintHours } from '#rules/labour/durations';

export interface Activity extends GarageUser {
  now?: CurrentActivitySummary;
}

/** Shows what each technician is working on now. */
@Component({
  selector: 'app-technician-cards',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-cards' },
  template: `
    @for (technician of technicians(); track technician.user_id) {
      @let now = technician.now;
      @let isOccupied = !!now?.start_time;
      <button class="vm-card" [style.--c]="isOccupied ? 'var(--vm-orange)' : 'var(--vm-green)'" (click)="open.emit(technician)">
        <span class="who">
          @if (technician.profile_pic; as picture) {
            <img class="vm-emblem" alt="" [src]="picture" />
          } @else {
            <i class="vm-icon" style="--i: var(--i-technician)"></i>
          }
          <b
            ><bdi>{{ technician.display_name }}</bdi>
            @if (now?.external_order_id) {
              <small>{{ t(now?.service_name ? '(Service)' : '(Order)') }}</small>
            }
          </b>
          <span class="vm-status vm-end">{{ t(isOccupied ? 'Occupied' : 'Idle') }}</span>
        </span>
        @if (now?.external_order_id; as number) {
          <span class="number" dir="ltr"># {{ number }}</span>
        }
        @if (now?.service_name; as service) {
          <span class="pair"
            ><bdi>{{ service }}</bdi
            ><span class="vm-end">{{ now?.start_time ? timeSince(now!.start_time!) : '' }}</span></span
          >
        }
        @if (now?.time_spent_today; as time) {
          <span class="pair vm-label"
            >{{ t('Work done (today)') }}<bdi class="vm-end">{{ prettyPrintHours(time) }}</bdi></span
          >
        }
      </button>
    }
  `,
  styleUrl: './technician-cards.component.css',
})
export class TechnicianCardsComponent {
  readonly technicians = input.required<Activity[]>();
  readonly open = output<Activity>();
  readonly prettyPrintHours = prettyPrintHours;
  readonly timeSince = timeSince;
  readonly t = t;
}
