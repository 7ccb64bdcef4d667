import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { SideList } from '../../../app/core/side-list';
import { t } from '../../../app/core/translation';
import { ChecklistService } from '../../../backend/checklists';
import { OrderForm } from './order-form';
import { isReadable } from './order-texts';

/** The name of the checklist whose checkpoints are the garage's own fields of an order, and of its section. */
const ORDER = 'ORDER';

/** What a garage wants to know of its orders beyond the usual. */
@Component({
  selector: 'app-fields-card',
  imports: [FormsModule, IonButton, IonCard, IonInput, IonSelect, IonSelectOption],
  template: `
    @if (fields().length) {
      <ion-card>
        <div class="vm-head">
          <h2>{{ t('More details') }}</h2>
          <ion-button fill="clear" size="small" (click)="open.set(!open())">{{ t(open() ? 'Less' : 'MORE') }}</ion-button>
        </div>
        @if (open()) {
          <div class="vm-fields">
            @for (field of fields(); track field.name) {
              @if (field.options) {
                <ion-select
                  [label]="field.name + ' *'"
                  labelPlacement="stacked"
                  interface="popover"
                  toggleIcon="chevron-down"
                  [ngModel]="valueOf(field.name)"
                  (ngModelChange)="set(field.name, $event)"
                >
                  @for (option of field.options; track option) {
                    <ion-select-option [value]="option">{{ option }}</ion-select-option>
                  }
                </ion-select>
              } @else {
                <ion-input
                  [label]="field.name"
                  labelPlacement="stacked"
                  [ngModel]="valueOf(field.name)"
                  (ngModelChange)="set(field.name, $event)"
                />
              }
            }
          </div>
        }
      </ion-card>
    }
  `,
})
export class FieldsCardComponent {
  private readonly checklists = inject(ChecklistService);
  private readonly form = inject(OrderForm);
  readonly t = t;

  readonly open = signal(false);
  private readonly own = new SideList(async () => {
    const { check_list_group_list: [group] = [] } = await this.checklists.getByCheckListTypeAndGroup(ORDER, ORDER);
    return (group?.check_list_task_list ?? []).map(({ task_desc: name, options }) => ({ name, options: options?.split(',') }));
  });
  /** The garage's own ones, then others that came with the order. */
  readonly fields = computed(() => {
    const own: { name: string; options?: string[] }[] = this.own.items();
    const stored = this.form.fields().filter(isReadable);
    return [...own, ...stored.flatMap(({ key }) => (own.some(({ name }) => name === key) ? [] : { name: key, options: undefined }))];
  });

  valueOf(name: string): string {
    return this.form.fields().find(({ key }) => key === name)?.value ?? '';
  }

  set(name: string, value: string): void {
    this.form.fields.update((fields) => {
      const at = fields.findIndex(({ key }) => key === name);
      return at < 0 ? [...fields, { key: name, value }] : fields.with(at, { key: name, value });
    });
  }
}
