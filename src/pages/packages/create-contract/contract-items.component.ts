import { ChangeDetectionStrategy, Component, input, model, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { toNumber } from '#rules/money/rounding';
import { type ContractItem, DISCOUNT } from './contract-form';

/** The services or parts that a contract includes. */
@Component({
  selector: 'app-contract-items',
  imports: [IonButton, IonCard, IonIcon, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    .vm-chip:last-child {
      margin-inline-end: 12px;
    }
  `,
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>
          {{ heading() }} <small>{{ items().length }}</small>
        </h2>
        @if (!readonly()) {
          <ion-button fill="clear" size="small" (click)="add.emit()"><ion-icon slot="start" name="add" />{{ addText() }}</ion-button>
        }
      </div>
      @for (item of items(); track item.id) {
        <div class="vm-item">
          <div class="vm-head">
            <h2>
              <bdi>{{ item.item_name }}</bdi>
            </h2>
            @if (toNumber(item.discount) === 100) {
              <span class="vm-chip">{{ t('Free') }}</span>
            }
            @if (!readonly()) {
              <button class="vm-tap" [attr.aria-label]="t('Remove')" (click)="remove(item.id)"><ion-icon name="close" /></button>
            }
          </div>
          <div class="vm-cells" style="--cols: 2">
            <label class="vm-cell">
              <small>{{ t('Qty') }}</small>
              <input [appNumber]="item.quantity" [readonly]="readonly()" (typed)="change(item.id, { quantity: $event })" />
            </label>
            <label class="vm-cell">
              <small>{{ t('Disc.') }} %</small>
              <input
                [kind]="DISCOUNT"
                [appNumber]="item.discount"
                [readonly]="readonly()"
                (typed)="change(item.id, { discount: $event })"
              />
            </label>
          </div>
        </div>
      }
    </ion-card>
  `,
})
export class ContractItemsComponent {
  readonly heading = input.required<string>();
  readonly addText = input.required<string>();
  readonly items = model.required<ContractItem[]>();
  readonly readonly = input(false);
  readonly add = output();
  readonly t = t;
  readonly toNumber = toNumber;
  readonly DISCOUNT = DISCOUNT;

  /** Finds the item by its id, because barcode scanners type so fast that the row on the screen may be outdated. */
  change(id: number, changes: Partial<ContractItem>): void {
    this.items.update((items) => items.map((item) => (item.id === id ? { ...item, ...changes } : item)));
  }

  remove(id: number): void {
    this.items.update((items) => items.filter((item) => item.id !== id));
  }
}
