import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { timeSince } from '#core/words/elapsed';
import type { GarageUser } from '#core/session/records';
import { t } from '#core/words/translation';
import type { CurrentActivitySummary } from '#backend/technicians';
import { prettyPrintHours } from '#rules/labour/durations';

export interface TechnicianWithActivity extends GarageUser {
  activity?: CurrentActivitySummary;
}

/** Shows what each technician is working on now. */
@Component({
  selector: 'app-technician-cards',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-cards' },
  template: `
    @for (technician of technicians(); track technician.user_id) {
      @let activity = technician.activity;
      @let isOccupied = !!activity?.start_time;
      <button class="vm-card" [style.--c]="isOccupied ? 'var(--vm-orange)' : 'var(--vm-green)'" (click)="open.emit(technician)">
        <span class="who">
          @if (technician.profile_pic; as picture) {
            <img class="vm-emblem" alt="" [src]="picture" />
          } @else {
            <i class="vm-icon" style="--i: var(--i-technician)"></i>
          }
          <b
            ><bdi>{{ technician.display_name }}</bdi>
            @if (activity?.external_order_id) {
              <small>{{ t(activity?.service_name ? '(Service)' : '(Order)') }}</small>
            }
          </b>
          <span class="vm-status vm-end">{{ t(isOccupied ? 'Occupied' : 'Idle') }}</span>
        </span>
        @if (activity?.external_order_id; as number) {
          <span class="number" dir="ltr"># {{ number }}</span>
        }
        @if (activity?.service_name; as service) {
          <span class="pair"
            ><bdi>{{ service }}</bdi
            ><span class="vm-end">{{ activity?.start_time ? timeSince(activity!.start_time!) : '' }}</span></span
          >
        }
        @if (activity?.time_spent_today; as time) {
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
  readonly technicians = input.required<TechnicianWithActivity[]>();
  readonly open = output<TechnicianWithActivity>();
  readonly prettyPrintHours = prettyPrintHours;
  readonly timeSince = timeSince;
  readonly t = t;
}
