import { Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { userAction } from '#core/backend/busy';
import { localTime, utcNow } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import { timer } from '#rules/labour/durations';
import { orderNotes } from '#pages/order-details/dialogs';
import { workChooser } from '../dialogs';
import { choicesOf, keyOf, keyOfLog } from '../work-choice';
import { WorkRowsComponent } from '../work-rows.component';
import { labelOf, labelOfChoice } from './messages';
import { PartFieldsComponent } from './part-fields.component';
import type { TechnicianWork } from './technician-work';

/** The clock of a technician, with the next jobs. Starting work takes two taps: on the job and on "Clock in". */
@Component({
  selector: 'app-clock-tab',
  imports: [
    FormsModule,
    IonButton,
    IonCard,
    IonCheckbox,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonSpinner,
    IonTextarea,
    PartFieldsComponent,
    WorkRowsComponent,
  ],
  styles: `
    :host {
      display: contents;
    }
    /* fills the row if it is alone in it */
    .start:nth-child(odd) {
      grid-column: span 2;
    }
  `,
  templateUrl: './clock-tab.component.html',
})
export class ClockTabComponent {
  private readonly dialogs = inject(DialogService);
  readonly work = input.required<TechnicianWork>();
  readonly t = t;

  private readonly now = signal(utcNow());
  readonly time = computed(() => {
    const started = this.work().running()?.start_time;
    return started ? timer(started, this.now()) : '00:00:00';
  });
  readonly startTime = computed(() => localTime(this.work().running()?.start_time, this.work().garage.time_zone));

  readonly labelOf = labelOf;
  readonly labelOfChoice = labelOfChoice;
  readonly chosen = computed(() => this.work().chosen());
  readonly part = computed(() => {
    const choice = this.chosen();
    return choice?.selectedType === 'PART' ? choice.part : undefined;
  });
  readonly vehicle = computed(() => {
    const choice = this.chosen();
    return choice && choice.selectedType !== 'GENERAL' ? choice.order.user_vehicle_info_response : undefined;
  });
  readonly current = computed(() => {
    const [running, chosen] = [this.work().running(), this.chosen()];
    return chosen ? keyOf(chosen) : running && keyOfLog(running);
  });
  /** The technician's unfinished work, which can be chosen here without opening the chooser. */
  readonly jobs = computed(() =>
    this.work()
      .jobs.rows()
      .map(({ order, ...items }) => ({
        order,
        modified_service: items.modified_service.filter(({ status }) => status !== 'COMPLETED'),
        modified_part: items.modified_part.filter(({ status }) => status !== 'COMPLETED'),
      }))
      .filter((items) => items.modified_service.length || items.modified_part.length)
      .map(choicesOf),
  );
  /** The note for technicians on the running service. */
  readonly comment = computed(() => {
    const running = this.work().running();
    if (running?.type !== 'SERVICE') return undefined;
    const services = this.work()
      .jobs.rows()
      .flatMap(({ order, modified_service }) => (order.order_id === running.order_id ? modified_service : []));
    return services.find(({ service_id }) => service_id === running.service_id)?.comment;
  });

  constructor() {
    const ticking = setInterval(() => this.now.set(utcNow()), 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(ticking));
  }

  chooseWork = userAction(async () => {
    const work = this.work();
    const chosen = this.chosen();
    const isUnassigned = chosen ? chosen.selectedType === 'ORDER' && chosen.orderType : work.running()?.log_type === 'UNASSIGNED';
    const group = isUnassigned ? 'UNASSIGNED' : 'ASSIGNED';
    const choice = await this.dialogs.open(workChooser, { technicianId: work.technician.user_id, current: this.current(), group });
    if (choice) work.choose(choice);
  });

  showNotes = userAction(async () => {
    const { order_id, service_id, service_name = '' } = this.work().running()!;
    await this.dialogs.open(orderNotes, { activitylog: { order_id: order_id!, service_id: service_id!, service_name } });
  });
}
