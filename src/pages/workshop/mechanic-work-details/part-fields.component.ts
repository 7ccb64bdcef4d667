import { Component, computed, inject, input, model } from '@angular/core';
import { isPhone } from '#core/screen/device';
import { GARAGE_OWNER, mayOpen, TECHNICIAN_PART } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { PartAssignment } from '#backend/technicians';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import type { Amount } from '#rules/money/rounding';
import { isUsed } from './part-use';

/** The input for the quantity of a part that is used. On phones, the first use takes the whole quantity, so there is no input. */
@Component({
  selector: 'app-part-fields',
  imports: [NumberFieldDirective],
  template: `
    @if (isUsed() || !isPhone) {
      <div class="vm-cells" [style.--cols]="isUsed() ? 2 : 1">
        @if (isUsed()) {
          <div class="vm-cell vm-read vm-sum">
            <small>{{ t('Consumed so far') }}</small><span dir="ltr">{{ part().quantity }}</span>
          </div>
        }
        <label class="vm-cell vm-sum">
          <small>{{ t('Additional consumed qty:') }}</small>
          <input [appNumber]="quantity()" [readOnly]="!mayEdit" (typed)="quantity.set($event)" />
        </label>
      </div>
    }
  `,
})
export class PartFieldsComponent {
  private readonly storage = inject(StorageService);
  readonly part = input.required<PartAssignment>();
  readonly quantity = model.required<Amount>();
  readonly t = t;

  readonly isUsed = computed(() => isUsed(this.part()));
  readonly isPhone = isPhone();
  /** If the store issues parts, the issued quantity can't be changed. */
  readonly mayEdit =
    !this.storage.get('GARAGE_INFO')?.part_issuance_enabled &&
    mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, TECHNICIAN_PART]);
}
