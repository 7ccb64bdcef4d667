import { Component, computed, inject, input } from '@angular/core';
import { localTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Inspection } from '#backend/inspections';
import type { InspectionStatus } from '#backend/value-types';

const BADGES: Record<InspectionStatus, { label: string; color: string }> = {
  DRAFT: { label: text('Draft'), color: 'var(--vm-orange)' },
  CREATED: { label: text('Waiting for approval'), color: '#4382c4' },
  APPROVED: { label: text('Approved'), color: 'var(--vm-green)' },
  CONVERTED: { label: text('Converted'), color: 'var(--vm-green)' },
  CANCELLED: { label: text('Cancelled'), color: 'var(--vm-red)' },
  REJECTED: { label: text('Rejected'), color: 'var(--vm-red)' },
};

/** An inspection in a list. Its actions are projected into the card. */
@Component({
  selector: 'app-inspection-card',
  template: `
    <div class="vm-card">
      <div class="vm-body vm-stack">
        <div class="vm-bar">
          <span class="vm-chip"># {{ inspection().inspection_number }}</span>
          <span class="vm-status vm-end" [style.--c]="badge().color">{{ t(badge().label) }}</span>
        </div>
        <div class="vm-bar">
          <b>
            <bdi>{{ inspection().customer?.display_name }}</bdi>
          </b>
          @if (inspection().user_vehicle; as vehicle) {
            <span class="vm-bar vm-end">
              <bdi>{{ vehicle.display_name }}</bdi>
              @if (vehicle.reg_number) {
                <span class="vm-plate">{{ vehicle.reg_number }}</span>
              }
            </span>
          }
        </div>
        <div class="vm-bar vm-label">
          <span dir="ltr">{{ timeOf(inspection().created_at) }}</span>
          <span class="vm-end">
            {{ t('Created by') }}: <bdi>{{ inspection().created_by_name }}</bdi>
          </span>
        </div>
        @if (inspection().status === 'APPROVED' && inspection().approved_on) {
          <div class="vm-label">
            {{ t('approved on') }}: <span dir="ltr">{{ timeOf(inspection().approved_on) }}</span>
          </div>
        }
        <ng-content />
      </div>
    </div>
  `,
})
export class InspectionCardComponent {
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly t = t;
  readonly inspection = input.required<Inspection>();
  readonly badge = computed(() => BADGES[this.inspection().status]);
  readonly timeOf = (time?: string) => localTime(time, this.zone);
}
