import { Component, computed, inject, input, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { partPicker, servicePicker } from '#pages/pickers/dialogs';
import { isCapped, type CodeForm, type NamedItem } from './code-form';
import { NamedRowsComponent } from './named-rows.component';

const RANGES: { range: CodeForm['applicable_for']; label: string }[] = [
  { range: 'NONE', label: text('Whole order') },
  { range: 'SERVICE', label: text('Some services') },
  { range: 'PART', label: text('Some parts') },
  { range: 'ALL', label: text('Some services and parts') },
];

const row = { quantity: 1, discount: 0 };
const servicesToPick = (services: readonly NamedItem[]) =>
  services.map(({ id, name }): ServiceLineItem => ({ ...row, service: { service_id: id, service_display_name: name } }));
const partsToPick = (parts: readonly NamedItem[]) =>
  parts.map(({ id, name }): PartLineItem => ({ ...row, part: { part_id: id, part_display_name: name } }));

/** The fields for the discount on an order, or on some of its items. */
@Component({
  selector: 'app-discount-part',
  imports: [FormsModule, IonCard, IonSegment, IonSegmentButton, IonSelect, IonSelectOption, NamedRowsComponent, NumberFieldDirective],
  template: `
    @let code = form();
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Discount') }}</h2>
      </div>
      <div class="vm-cells vm-with-number">
        <ion-segment
          [attr.aria-label]="t('Amount or percent')"
          [ngModel]="code.discount_type"
          (ngModelChange)="changed.emit({ discount_type: $event })"
        >
          <ion-segment-button value="PERCENTAGE">%</ion-segment-button>
          <ion-segment-button value="AMOUNT">{{ currency }}</ion-segment-button>
        </ion-segment>
        <label class="vm-cell" data-field="discount_value">
          <small>{{ t('Discount value') }} *</small>
          <input
            [kind]="{ isPercent: code.discount_type === 'PERCENTAGE' }"
            [appNumber]="code.discount_value"
            (typed)="changed.emit({ discount_value: $event })"
          />
        </label>
      </div>
      <div class="vm-cells" [style.--cols]="isCapped() ? 2 : 1">
        <label class="vm-cell" data-field="minimum_order_amount">
          <small>{{ t('Minimum order value') }} ({{ currency }})</small>
          <input [appNumber]="code.minimum_order_amount" (typed)="changed.emit({ minimum_order_amount: $event })" />
        </label>
        @if (isCapped()) {
          <label class="vm-cell" data-field="max_discount">
            <small>{{ t('Maximum discount allowed') }} ({{ currency }})</small>
            <input [appNumber]="code.max_discount" (typed)="changed.emit({ max_discount: $event })" />
          </label>
        }
      </div>
      <ion-select
        labelPlacement="stacked"
        interface="popover"
        toggleIcon="chevron-down"
        data-field="items"
        [label]="t('Applicable for')"
        [ngModel]="code.applicable_for"
        (ngModelChange)="changed.emit({ applicable_for: $event })"
      >
        @for (item of RANGES; track item.range) {
          <ion-select-option [value]="item.range">{{ t(item.label) }}</ion-select-option>
        }
      </ion-select>
    </ion-card>
    @if (code.applicable_for === 'SERVICE' || code.applicable_for === 'ALL') {
      <ion-card>
        <app-named-rows
          [heading]="t('Services')"
          [addText]="t('Add service')"
          [rows]="code.services"
          (rowsChange)="changed.emit({ services: $event })"
          (add)="addServices()"
        />
      </ion-card>
    }
    @if (code.applicable_for === 'PART' || code.applicable_for === 'ALL') {
      <ion-card>
        <app-named-rows
          [heading]="t('Parts')"
          [addText]="t('Add part')"
          [rows]="code.parts"
          (rowsChange)="changed.emit({ parts: $event })"
          (add)="addParts()"
        />
      </ion-card>
    }
  `,
})
export class DiscountPartComponent {
  private readonly dialogs = inject(DialogService);
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol ?? '';
  readonly form = input.required<CodeForm>();
  readonly changed = output<Partial<CodeForm>>();
  readonly isCapped = computed(() => isCapped(this.form()));
  readonly t = t;
  readonly RANGES = RANGES;

  addServices = userAction(async () => {
    const already_selected = servicesToPick(this.form().services);
    const picked = await this.dialogs.open(servicePicker, { already_selected, isAddService: true });
    const items = picked?.cart.map((serviceLineItem) => ({
      id: itemId(serviceLineItem),
      name: serviceLineItem.service.service_name ?? serviceLineItem.service.service_display_name,
    }));
    if (items) this.changed.emit({ services: items });
  });

  addParts = userAction(async () => {
    const params = { showQty: false, part_recommendation: false, isAddParts: true };
    const picked = await this.dialogs.open(partPicker, { ...params, already_selected: partsToPick(this.form().parts) });
    const items = picked?.cart.map((partLineItem) => ({
      id: itemId(partLineItem),
      name: partLineItem.part.part_name ?? partLineItem.part.part_display_name,
    }));
    if (items) this.changed.emit({ parts: items });
  });
}
