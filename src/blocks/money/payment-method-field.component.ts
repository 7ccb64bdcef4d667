import { booleanAttribute, Component, computed, inject, input, model, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import { GaragePropertyService } from '#backend/garage-property.service';
import { OrderService } from '#backend/order.service';
import type { PaymentMethod } from '#backend/payments';
import { paymentMethod } from '#blocks/payments/dialogs';
import { paymentModeText } from './payment-mode';

const NEW = 'ADD NEW';

/** Chooses one of the garage's payment methods. Starts with the garage's default, or with the method that the page prefers. */
@Component({
  selector: 'app-payment-method-field',
  imports: [FormsModule, IonIcon, IonSelect, IonSelectOption],
  styles: ':host { display: block }',
  template: `
    @if (methods.items().length) {
      <ion-select
        labelPlacement="stacked"
        interface="popover"
        toggleIcon="chevron-down"
        [label]="label()"
        [placeholder]="t('Select payment method')"
        [ngModel]="add.busy() ? NEW : method()?.method_id"
        (ngModelChange)="$event === NEW ? add() : methodId.set($event)"
      >
        @for (item of methods.items(); track item.method_id) {
          <ion-select-option [value]="item.method_id">{{ shownMode(item.method_name) }}</ion-select-option>
        }
        @if (canAdd()) {
          <ion-select-option [value]="NEW">+ {{ t(NEW) }}</ion-select-option>
        }
      </ion-select>
    } @else {
      <button class="vm-pick" (click)="load()">
        <span class="vm-fact"
          ><small>{{ label() }}</small
          ><span class="vm-empty">{{ t('Select payment method') }}</span></span
        >
        <ion-icon name="chevron-down" />
      </button>
    }
  `,
})
export class PaymentMethodFieldComponent {
  private readonly backend = inject(OrderService);
  private readonly dialogs = inject(DialogService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;
  readonly shownMode = paymentModeText;

  readonly label = input.required<string>();
  /** The id of the method that the user has chosen. */
  readonly methodId = model<number>();
  /** The name of the method that is selected at first, instead of the garage's default. */
  readonly preferred = input<string>();
  /** The name of the method that is selected at first if there is neither the preferred nor a default one. */
  readonly otherwise = input<string>();
  /** Lets the user add a payment method. */
  readonly canAdd = input(false, { transform: booleanAttribute });
  readonly NEW = NEW;

  readonly methods = new OptionList(() => this.backend.getPaymentMehod(this.garageId));
  private readonly defaultId = signal<number | undefined>(undefined);
  readonly method = computed(() => {
    const methods = this.methods.items();
    const byId = (id: number | undefined) => methods.find(({ method_id }) => method_id === id);
    const named = (name: string | undefined) => methods.find(({ method_name }) => method_name === name);
    const chosen = this.methodId();
    if (chosen !== undefined) return byId(chosen);
    const preferred = this.preferred();
    return (preferred === undefined ? byId(this.defaultId()) : named(preferred)) ?? named(this.otherwise());
  });

  constructor() {
    inject(GaragePropertyService)
      .getGarageProperties()
      .then(
        ({ default_payment_method_id }) => this.defaultId.set(default_payment_method_id ?? undefined),
        () => undefined, // then there is no default
      );
  }

  load = userAction(() => this.methods.get());

  /** Waits for the list and returns the selected method. For pages that may send it before the user has seen the field. */
  async whenLoaded(): Promise<PaymentMethod | undefined> {
    await this.methods.get();
    return this.method();
  }

  add = userAction(async () => {
    const added = await this.dialogs.open(paymentMethod, {});
    if (!added) return;
    this.methods.add(added);
    this.methodId.set(added.method_id);
  });
}
