import { Component, computed, inject, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { userAction } from '#core/backend/busy';
import { UtilService } from '#core/messages/util';
import { DialogService } from '#core/pages/dialogs';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { PromotionItemType } from '#backend/discounts';
import { categoryPicker } from '#blocks/catalogue-import/dialogs';
import { partPicker, servicePicker } from '#pages/pickers/dialogs';
import { withItemType, type RuleItem } from './code-form';

const TYPES: { type: PromotionItemType; label: string }[] = [
  { type: 'SERVICE_CATEGORY', label: text('Service category') },
  { type: 'PART_CATEGORY', label: text('Part category') },
  { type: 'SERVICE', label: text('Service') },
  { type: 'PART', label: text('Part') },
];
/** Makes the pickers close after one item is chosen, and offer all items as a choice. */
const ONE_OR_ALL = '4';
const ANY_ITEM = { number: '0', name: '' };

/** One side of a buy-and-get rule: an item and its quantity. */
@Component({
  selector: 'app-rule-item',
  imports: [FormsModule, IonCard, IonIcon, IonSelect, IonSelectOption],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ heading() }}</h2>
      </div>
      <div class="vm-fields">
        <ion-select
          labelPlacement="stacked"
          interface="popover"
          toggleIcon="chevron-down"
          [label]="t('Type')"
          [ngModel]="item().type"
          (ngModelChange)="setType($event)"
        >
          @for (entry of TYPES; track entry.type) {
            <ion-select-option [value]="entry.type">{{ t(entry.label) }}</ion-select-option>
          }
        </ion-select>
        <button class="vm-pick" [attr.data-field]="field()" (click)="choose()" [disabled]="choose.busy()">
          <span class="vm-fact">
            <small>{{ t('Item') }}</small>
            <bdi [class.vm-empty]="!item().number">{{ name() }}</bdi>
          </span>
          <ion-icon name="chevron-forward" />
        </button>
      </div>
      @if (countsItems()) {
        <div class="vm-head">
          <span>{{ t('Quantity') }}</span>
          <span class="vm-line vm-end">
            <button class="vm-tap" [attr.aria-label]="t('One less')" (click)="count(-1)"><ion-icon name="minus" /></button>
            <output>{{ item().quantity }}</output>
            <button class="vm-tap" [attr.aria-label]="t('One more')" (click)="count(1)"><ion-icon name="add" /></button>
          </span>
        </div>
      }
      <ng-content />
    </ion-card>
  `,
})
export class RuleItemComponent {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly heading = input.required<string>();
  readonly field = input.required<'buy' | 'get'>();
  readonly item = model.required<RuleItem>();
  readonly t = t;
  readonly TYPES = TYPES;

  readonly name = computed(() => (this.item().number === '0' ? t('All') : this.item().name || t('Select item')));
  /** Whether a quantity can be entered. If the customer may buy any item, the quantity doesn't matter. */
  readonly countsItems = computed(() => this.field() === 'get' || this.item().number !== '0');

  setType(type: PromotionItemType): void {
    if (type !== this.item().type) this.item.update((item) => withItemType(item, type));
  }

  count(step: number): void {
    this.item.update((item) => ({ ...item, quantity: Math.max(1, item.quantity + step) }));
  }

  choose = userAction(async () => {
    const chosen = await this.pick();
    if (!chosen) return;
    if (!chosen.number) return this.util.presentToast(t('{{name}} has no number yet. Add one to choose it here.', chosen));
    this.item.update((item) => ({ ...item, ...chosen }));
  });

  /** Returns undefined if the picker is closed without a choice. */
  private async pick(): Promise<Pick<RuleItem, 'number' | 'name'> | undefined> {
    const { type } = this.item();
    if (type === 'SERVICE_CATEGORY' || type === 'PART_CATEGORY') {
      const itemType = type === 'PART_CATEGORY' ? 'PART' : 'SERVICE';
      const category = await this.dialogs.open(categoryPicker, { type: itemType, allow_leaf_selection_only: true });
      return category && { number: category.selectedNode.name, name: category.selectedNode.name };
    }
    if (type === 'SERVICE') {
      const picked = await this.dialogs.open(servicePicker, { promotionType: ONE_OR_ALL, isAddService: true });
      const service = picked?.cart[0]?.service;
      if (service) return { number: service.service_number ?? '', name: service.service_display_name };
      return picked?.selectedAll && ANY_ITEM;
    }
    const params = { promotionType: ONE_OR_ALL, showQty: false, part_recommendation: false, isAddParts: true };
    const picked = await this.dialogs.open(partPicker, params);
    const part = picked?.cart[0]?.part;
    if (part) return { number: part.part_number ?? '', name: part.part_display_name };
    return picked?.selectedAll && ANY_ITEM;
  }
}
