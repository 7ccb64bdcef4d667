import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { GaragePropertyService } from '#backend/garage-property.service';
import type { GaragePropertyItem } from '#backend/garages';
import { CustomerPaymentService, type PaymentMethod } from '#backend/payments';
import { paymentModeText } from '#blocks/money/payment-mode';
import { paymentMethod } from '#blocks/payments/dialogs';
import '../icons';

const DEFAULT = GARAGE_PROPERTY_NAMES.default_payment_method_id;

/** The payment modes of the garage. */
@Component({
  imports: [FormsModule, IonButton, IonCard, IonCardContent, IonIcon, IonToggle, ListPageComponent],
  templateUrl: './payment-master.page.html',
  styles: `
    .mode {
      display: grid;
      grid-template-columns: 1fr auto auto;
      align-items: center;
      gap: 12px;
      overflow-wrap: anywhere;
    }
    /* keeps the switches aligned, even if some modes have no edit button */
    :host:has(.vm-tap) .mode {
      grid-template-columns: 1fr auto auto 32px;
    }
    .vm-bar {
      grid-column: 3;
    }
  `,
})
export default class PaymentMasterPage {
  private readonly payments = inject(CustomerPaymentService);
  private readonly properties = inject(GaragePropertyService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;
  readonly shownMode = paymentModeText;

  readonly methods = singlePageList(async () => {
    const rows = await this.payments.getPaymentMehod(this.garageId, true);
    // if this request fails, the previous default mode stays marked
    const stored = this.properties.getGaragePropertyIdFromGarageProperty(this.garageId, DEFAULT);
    this.defaultProperty.set(await stored.catch(() => this.defaultProperty()));
    return rows;
  });
  /** The garage property that contains the default payment mode for invoices. */
  private readonly defaultProperty = signal<Partial<GaragePropertyItem> | undefined>(undefined);
  /** The payment mode whose switch the user has changed, until that is stored. */
  private readonly changing = signal<PaymentMethod | undefined>(undefined);

  constructor() {
    void this.methods.reload();
  }

  isDefault = ({ method_id }: PaymentMethod) => this.defaultProperty()?.property_value === String(method_id);
  isOn = (method: PaymentMethod) => method.active !== (this.changing() === method);

  edit = userAction(async (paymentData?: PaymentMethod) => {
    await this.dialogs.open(paymentMethod, { paymentData });
    await this.methods.reload({ keepRows: true });
  });

  toggle = userAction(async (method: PaymentMethod) => {
    const { method_id, active } = method;
    this.changing.set(method);
    try {
      const question = active
        ? 'Are you sure you want to disable the payment mode?'
        : 'Are you sure you want to activate the payment mode?';
      if (!(await this.util.confirm(question, '', 'Confirm'))) return;
      // only changes the switch: a colleague may have changed the name in the meantime
      const latest = (await this.payments.getPaymentMehod(this.garageId, true)).find((item) => item.method_id === method_id) ?? method;
      const { method_name, updated_at } = latest;
      const request = { garage_id: this.garageId, active: !active, generic: false, method_name, updated_at };
      await this.payments.updatePaymentMethod(request, method_id!);
      await this.methods.reload({ keepRows: true });
    } finally {
      this.changing.set(undefined);
    }
  });

  setAsDefault = userAction(async ({ method_id, method_name }: PaymentMethod) => {
    const question = `${t('Default payment mode will be set as')} ${paymentModeText(method_name)} ${t('for invoice payments')}`;
    if (!(await this.util.confirm(question, '', 'Confirm'))) return;
    const item = { garage_id: this.garageId, property_name: DEFAULT, property_value: String(method_id) };
    this.defaultProperty.set(await this.properties.createAndUpdateGaragePropertyV1(item));
    await this.properties.getGarageProperties(true);
  });

  removeDefault = userAction(async () => {
    if (!(await this.util.confirm('Default payment mode will be removed for invoice payments', '', 'Confirm', 'Cancel', true))) return;
    await this.properties.deleteProperty(this.garageId, this.defaultProperty()!.id!);
    this.defaultProperty.set(undefined);
    await this.properties.getGarageProperties(true);
  });
}
