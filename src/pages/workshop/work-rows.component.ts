import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { timeSpan } from '#core/words/elapsed';
import { t } from '#core/words/translation';
import './icons';
import { keyOf, type WorkChoice } from './work-choice';

/** A list of work that a technician can choose, usually on one order. The rows are high enough for a gloved finger. */
@Component({
  selector: 'app-work-rows',
  imports: [IonIcon],
  template: `
    <div class="vm-card" role="radiogroup">
      @for (choice of choices(); track keyOf(choice)) {
        <button class="vm-pick" role="radio" [attr.aria-checked]="keyOf(choice) === current()" (click)="choose.emit(choice)">
          <i class="vm-check"></i>
          @switch (choice.selectedType) {
            @case ('GENERAL') {
              {{ t('General') }}
            }
            @case ('ORDER') {
              <span class="vm-bar">
                <b dir="ltr"># {{ choice.order.external_order_id }}</b>
                @if (choice.order.user_vehicle_info_response; as vehicle) {
                  <bdi>{{ vehicle.display_name }}</bdi>
                  @if (vehicle.reg_number; as plate) {
                    <span class="vm-plate">{{ plate }}</span>
                  }
                }
              </span>
            }
            @case ('SERVICE') {
              <span class="vm-fact">
                <small>{{ t('Service') }}</small>
                <span>
                  <bdi>{{ choice.service.service_name }}</bdi>
                  @if (choice.service.allocated_hours; as hours) {
                    ({{ timeSpan(hours, 'hour') }})
                  }
                </span>
              </span>
            }
            @case ('PART') {
              <span class="vm-fact">
                <small>{{ t('Part') }}</small>
                <span
                  ><bdi>{{ choice.part.part_name }}</bdi> ({{ choice.part.quantity }})</span
                >
              </span>
            }
          }
          @if (isDone(choice)) {
            <ion-icon class="vm-end" name="done" [attr.aria-label]="t('Completed')" />
          }
        </button>
      }
    </div>
  `,
})
export class WorkRowsComponent {
  readonly choices = input.required<WorkChoice[]>();
  /** The key of the chosen or running work. */
  readonly current = input<string>();
  readonly choose = output<WorkChoice>();
  readonly t = t;
  readonly timeSpan = timeSpan;
  readonly keyOf = keyOf;

  isDone(choice: WorkChoice): boolean {
    const item = choice.selectedType === 'SERVICE' ? choice.service : choice.selectedType === 'PART' ? choice.part : undefined;
    return item?.status === 'COMPLETED';
  }
}
