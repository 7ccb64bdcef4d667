import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { succeeds } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { MechanicAssignmentService, type TechnicianAssignment } from '#backend/technicians';
import type { WorkStatus } from '#backend/value-types';
import { choicesOf, ownWork, type WorkChoice } from '../work-choice';
import { WorkRowsComponent } from '../work-rows.component';
import { WORK_STATUSES } from '../work-statuses';

/** Lists everything that a technician can work on: the assigned work, and other orders as a whole. */
@Component({
  imports: [FormsModule, HeaderComponent, IonContent, IonSegment, IonSegmentButton, ListEndComponent, WorkRowsComponent],
  template: `
    <app-header [headerTitle]="t('Choose an order, service or part to work on')" />
    <ion-content>
      <ion-segment [(ngModel)]="group">
        <ion-segment-button value="ASSIGNED">{{ t('Assigned') }}</ion-segment-button>
        <ion-segment-button value="UNASSIGNED">{{ t('Unassigned') }}</ion-segment-button>
      </ion-segment>
      @if (group() === 'ASSIGNED') {
        <ion-segment [(ngModel)]="status">
          @for (item of statuses; track item.value) {
            <ion-segment-button [value]="item.value">
              {{ t(item.label) }}
              @if (item.value === 'IN_PROGRESS' && inProgressCount()) {
                <bdi>({{ inProgressCount() }})</bdi>
              }
            </ion-segment-button>
          }
        </ion-segment>
        @if (status() === 'ASSIGNED') {
          <app-work-rows [choices]="general" [current]="page.params.current" (choose)="page.close($event)" />
        }
        @for (choices of assignedChoices(); track $index) {
          <app-work-rows [choices]="choices" [current]="page.params.current" (choose)="page.close($event)" />
        }
        <!-- this tab always offers general work, so it is never empty -->
        @if (status() !== 'ASSIGNED' || !assigned.empty()) {
          <app-list-end [list]="assigned" emptyIcon="order" [emptyText]="t('No orders found')" [moreText]="t('Load more')" />
        }
      } @else {
        @for (order of unassigned.rows(); track order.order_id) {
          <app-work-rows [choices]="[wholeOrder(order)]" [current]="page.params.current" (choose)="page.close($event)" />
        }
        <app-list-end [list]="unassigned" emptyIcon="order" [emptyText]="t('No orders found')" [moreText]="t('Load more')" />
      }
    </ion-content>
  `,
})
export default class WorkChooserDialog {
  private readonly backend = inject(MechanicAssignmentService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  /** `current` is the key of the chosen or running work. `group` is the tab where it was chosen. */
  readonly page = pageRef<{ technicianId: number; current?: string; group?: 'ASSIGNED' | 'UNASSIGNED' }, WorkChoice>();
  readonly t = t;
  private readonly technicianId = this.page.params.technicianId!;

  readonly general: WorkChoice[] = [{ selectedType: 'GENERAL' }];
  readonly statuses = WORK_STATUSES;
  readonly group = signal(this.page.params.group ?? 'ASSIGNED');
  readonly status = signal<WorkStatus>('ASSIGNED');

  private readonly load = async (page: number, status: WorkStatus) => {
    const response = await this.backend.getMechanicOrderForUser(this.garageId, this.technicianId, status, page);
    return { rows: response.technician_assignments, last: response.last };
  };
  readonly assigned = reloadingList(this.status, this.load);
  /** The number of orders in progress, for example "10+". It is shown on their tab, because another tab is open at first. */
  readonly inProgressCount = signal('');
  readonly assignedChoices = computed(() => ownWork(this.assigned.rows(), this.technicianId).map(choicesOf));
  readonly unassigned = reloadingList(
    () => undefined,
    async (page) => {
      const response = await this.backend.getUnassignedTechnicianOrder(this.garageId, page, this.technicianId);
      return { rows: response.technician_assignments, last: response.last };
    },
  );

  constructor() {
    void succeeds(
      this.load(0, 'IN_PROGRESS').then(({ rows, last }) => {
        const { length } = ownWork(rows, this.technicianId);
        if (length) this.inProgressCount.set(`${length}${last ? '' : '+'}`);
      }),
    );
  }

  wholeOrder(order: TechnicianAssignment): WorkChoice {
    return { selectedType: 'ORDER', order, orderType: 'UNASSIGNED' };
  }
}
