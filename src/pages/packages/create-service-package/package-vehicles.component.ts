import { ChangeDetectionStrategy, Component, computed, effect, inject, untracked } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { userAction } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { FitmentChoiceComponent } from '#blocks/vehicles/fitment-choice.component';
import { fitmentOfClass, fitmentOfScope, type Scope } from './package-fitment';
import { PackageForm } from './package-form';
import { PackageLists } from './package-lists';

/** Lets the user choose the vehicles that the package is for. */
@Component({
  selector: 'app-package-vehicles',
  imports: [FitmentChoiceComponent, FormsModule, IonCard, IonItem, IonRadio, IonRadioGroup, IonSelect, IonSelectOption],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Applicable to') }}</h2>
      </div>
      <ion-radio-group [attr.aria-label]="t('Applicable to')" [ngModel]="fitment().scope" (ngModelChange)="setScope($event)">
        <ion-item>
          <ion-radio labelPlacement="end" justify="start" value="ALL">{{ t('All vehicles') }}</ion-radio>
        </ion-item>
        <ion-item>
          <ion-radio labelPlacement="end" justify="start" value="CLASS">
            {{ t('Select class') }}
            <span class="vm-label">{{
              isBike ? t('(such as up to 180 cc, more than 180 cc)') : '(' + t('such as hatchback, sedan') + ')'
            }}</span>
          </ion-radio>
        </ion-item>
        <ion-item>
          <ion-radio labelPlacement="end" justify="start" value="CHOSEN">{{ t('Brands and models') }}</ion-radio>
        </ion-item>
      </ion-radio-group>
      @let chosen = fitment();
      @if (chosen.scope === 'CLASS') {
        <ion-select
          labelPlacement="stacked"
          interface="popover"
          toggleIcon="chevron-down"
          [label]="t('Category') + ' *'"
          [ngModel]="chosen.vehicle_class_id"
          (ngModelChange)="setClass($event)"
        >
          @for (row of lists.classes.rows(); track row.car_class_id) {
            <ion-select-option [value]="row.car_class_id">{{ t(row.car_class_category) }}</ion-select-option>
          }
        </ion-select>
      } @else if (chosen.scope === 'CHOSEN') {
        <app-fitment-choice [choice]="chosen.choice" (choiceChange)="form.set({ fitment: { scope: 'CHOSEN', choice: $event } })" />
      }
    </ion-card>
  `,
})
export class PackageVehiclesComponent {
  readonly form = inject(PackageForm);
  readonly lists = inject(PackageLists);
  readonly isBike = inject(StorageService).get('GARAGE_INFO')?.type === 'BIKE';
  readonly t = t;

  readonly fitment = computed(() => this.form.fields().fitment);
  private readonly needsClasses = computed(() => this.fitment().scope === 'CLASS');
  private readonly loadClasses = userAction(() => this.lists.classes.get());

  constructor() {
    effect(() => {
      if (this.needsClasses()) untracked(() => void this.loadClasses());
    });
  }

  setScope(scope: Scope): void {
    if (scope !== this.fitment().scope) this.form.set({ fitment: fitmentOfScope(scope) });
  }
  setClass(id: number): void {
    const chosen = this.lists.classes.rows().find(({ car_class_id }) => car_class_id === id);
    if (chosen) this.form.set({ fitment: fitmentOfClass(chosen) });
  }
}
