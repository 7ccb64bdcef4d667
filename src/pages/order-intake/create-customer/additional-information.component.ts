import { Component, inject, input, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRange } from '@ionic/angular/ion-range';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { latinDigits } from '../../../app/core/text';
import { t } from '../../../app/core/translation';
import { RewriteDirective } from '../../../app/shared/rewrite.directive';
import { ChecklistService, type ChecklistTask } from '../../../backend/checklists';
import type { GarageProperties } from '../../../backend/garage-properties';
import { IntakeState } from './intake.state';

/** What is read off the vehicle at this visit, and what the garage wants to know of every order. */
@Component({
  selector: 'app-additional-information',
  imports: [FormsModule, RewriteDirective, IonButton, IonCard, IonIcon, IonInput, IonItem, IonRange, IonSelect, IonSelectOption],
  template: `
    @let intake = state.intake()!;
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Additional Information') }}</h2>
        @if (intake.customFields) {
          <ion-button fill="clear" size="small" (click)="state.edit({ customFields: undefined })">{{ t('Remove') }}</ion-button>
        }
      </div>
      <ion-input
        labelPlacement="stacked"
        inputmode="numeric"
        data-field="odometer"
        [label]="t(inMiles ? 'Odometer (in Miles)' : 'Odometer (in Kms)') + (switches().odometer_required ? ' *' : '')"
        [rewrite]="wholeNumber"
        [ngModel]="intake.odometer"
        (ngModelChange)="state.edit({ odometer: $event })"
      />
      <ion-item>
        <ion-range [step]="5" [attr.aria-label]="t('Fuel level')" [ngModel]="intake.fuel" (ngModelChange)="state.edit({ fuel: $event })">
          <ion-icon slot="start" name="tank-empty" />
          <ion-icon slot="end" name="tank-full" />
        </ion-range>
      </ion-item>
      <p class="vm-lead">{{ t('Fuel level') }}: {{ intake.fuel }}</p>

      @if (intake.customFields; as values) {
        @for (task of fields(); track task.id) {
          @if (task.options) {
            <ion-select
              labelPlacement="stacked"
              interface="popover"
              toggleIcon="chevron-down"
              [attr.data-field]="task.task_desc"
              [label]="task.task_desc + ' *'"
              [ngModel]="values[task.task_desc]"
              (ngModelChange)="fill(task, $event)"
            >
              @for (option of task.options.split(','); track $index) {
                <ion-select-option [value]="option">{{ option }}</ion-select-option>
              }
            </ion-select>
          } @else {
            <ion-input
              labelPlacement="stacked"
              [attr.data-field]="task.task_desc"
              [label]="task.task_desc"
              [ngModel]="values[task.task_desc]"
              (ngModelChange)="fill(task, $event)"
            />
          }
        }
      } @else if (fields().length) {
        <button class="vm-pick" (click)="ask()">
          <b>{{ t('MORE') }}</b><ion-icon name="chevron-down" />
        </button>
      }
    </ion-card>
  `,
})
export class AdditionalInformationComponent {
  readonly state = inject(IntakeState);
  readonly t = t;
  readonly switches = input.required<GarageProperties>();
  readonly inMiles = this.state.place.garage.country_code === 'USA';
  readonly wholeNumber = (typed: string) => {
    const [whole = '', fraction] = latinDigits(typed)
      .replace(/[^\d.]/g, '')
      .split('.');
    return fraction === undefined ? whole : whole || '0';
  };

  readonly fields = signal<ChecklistTask[]>([]);

  constructor() {
    const checklists = inject(ChecklistService);
    void checklists.getByCheckListTypeAndGroup('ORDER', 'ORDER').then(
      ({ check_list_group_list: [group] = [] }) => this.fields.set(group?.check_list_task_list ?? []),
      () => undefined, // the order does without
    );
  }

  ask(): void {
    this.state.edit({ customFields: Object.fromEntries(this.fields().map(({ task_desc }) => [task_desc, ''])) });
  }

  fill({ task_desc }: ChecklistTask, value: string): void {
    this.state.edit({ customFields: { ...this.state.intake()!.customFields, [task_desc]: value } });
  }
}
