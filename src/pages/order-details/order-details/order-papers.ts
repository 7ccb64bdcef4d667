import { computed, inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { isDesktop } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { OpenerService } from '#core/backend/opener';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { CustomerService } from '#backend/customer.service';
import { OrderService } from '#backend/order.service';
import { InspectionMessageService } from '#blocks/inspections/inspection-message.service';
import { serviceSticker } from '#pages/vehicles/dialogs';
import { papersOf } from './papers';
import { OrderRecord } from './order-record';

/** The documents of the order, including those that are only created on demand. */
@Injectable()
export class OrderPapers {
  private readonly record = inject(OrderRecord);
  private readonly orders = inject(OrderService);
  private readonly customers = inject(CustomerService);
  private readonly loader = inject(LoaderService);
  private readonly opener = inject(OpenerService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly messages = inject(InspectionMessageService);

  readonly papers = computed(() =>
    papersOf(this.record.order()!, {
      inspection: this.record.inspection(),
      invoice: this.record.invoice(),
      insuranceInvoice: this.record.insuranceInvoice(),
      sheets: this.record.sheets(),
      gatePass: this.record.gatePass(),
    }),
  );

  readonly sendInspection = userAction(() => this.messages.send(this.record.inspection()!, this.record.order()!.user_info_response));

  readonly createGatePass = userAction(async () => {
    this.record.gatePass.set(await this.orders.createGatepass(this.record.order()!.order_id));
    await this.util.presentToast('Gatepass created successfully', 'done');
  });

  readonly openTechnicianCopy = userAction(async () => {
    const technicianCopy = this.orders.getTechnicianCopy(this.record.order()!.order_id);
    if (!isDesktop()) return this.opener.open(technicianCopy);
    await this.opener.load(technicianCopy);
    const question = text('Do you want to download technician copy?');
    await this.util.decide(question, [text('Download')], 'Cancel', 'Confirm download', () => this.opener.open(technicianCopy));
  });

  readonly regenerateInvoice = userAction(async () => {
    await this.loader.during(this.orders.onUpdateInvoicePdf(this.record.order()!.order_id));
    await this.util.presentToast('Invoice PDF updated successfully', 'done');
    await this.record.load();
  });

  readonly openServiceSticker = userAction(() => {
    const { customer_id, garage_id, user_car_id } = this.record.order()!;
    return this.opener.open(this.orders.getStickerPDF(customer_id, garage_id, user_car_id!), 'Sticker not found');
  });

  readonly showServiceSticker = userAction(async () => {
    const { customer_id, garage_id, user_car_id } = this.record.order()!;
    const reminders =
      user_car_id && (await this.loader.during(this.customers.getReminderByCustomerId(garage_id, customer_id, user_car_id)));
    if (reminders && reminders.total_elements) await this.dialogs.open(serviceSticker, { reminder: reminders.reminder_responses });
    else await this.util.presentToast('Reminder next service due not found');
  });

  readonly requestFeedback = userAction(async () => {
    const { customer_id, garage_id, obfuscated_order_id } = this.record.order()!;
    await this.customers.resendFeedbackLink({ customer_id, garage_id, obfuscated_order_id: obfuscated_order_id! });
    await this.util.presentToast('Feedback requested successfully.', 'done');
  });
}
