import { Component, computed, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { isDesktop } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { timeAgo } from '#core/words/elapsed';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { OrderStatus } from '#backend/value-types';
import { maySetSubStatus, statusChoices } from '#rules/orders/allowed';
import { insuranceInvoiceNumber, invoiceNumber } from '#rules/orders/invoice-number';
import '#blocks/orders/icons';
import { OrderContactService } from '#blocks/orders/order-contact.service';
import { completedAt, IN_WORK, statusColor, statusLabel } from '#rules/orders/status';
import { VehicleNameComponent } from '#blocks/vehicles/vehicle-name.component';
import { bayAssignment } from '#pages/workshop/dialogs';
import { orderBays } from '../dialogs';
import './icons';
import { OrderProgress } from './order-progress';
import { OrderRecord } from './order-record';

/** The steps that orders go through. A cancelled order is at none of them. */
const STEPS: { label: string; statuses: OrderStatus[] }[] = [
  { label: statusLabel('CREATED'), statuses: ['CREATED'] },
  { label: statusLabel('IN_PROGRESS'), statuses: ['IN_PROGRESS'] },
  { label: statusLabel('VEHICLE_READY'), statuses: ['VEHICLE_READY'] },
  { label: statusLabel('PAYMENT_DUE'), statuses: ['PAYMENT_DUE'] },
  { label: statusLabel('PAYMENT_DONE'), statuses: ['PAYMENT_DONE', 'COMPLETED'] },
];

/** The customer and the vehicle, the progress of the order and its dates. */
@Component({
  selector: 'app-summary-card',
  imports: [IonCard, IonCardContent, IonIcon, VehicleNameComponent],
  templateUrl: './summary-card.component.html',
})
export class SummaryCardComponent {
  readonly record = inject(OrderRecord);
  readonly progress = inject(OrderProgress);
  readonly contact = inject(OrderContactService);
  private readonly dialogs = inject(DialogService);
  private readonly garage = inject(StorageService).get('GARAGE_INFO');
  readonly isDesktop = isDesktop();
  readonly distanceType = this.garage?.country_code === 'USA' ? text('Miles') : text('Km');
  readonly STEPS = STEPS;
  readonly statusLabel = statusLabel;
  readonly statusColor = statusColor;
  readonly invoiceNumber = invoiceNumber;
  readonly insuranceInvoiceNumber = insuranceInvoiceNumber;
  readonly t = t;

  readonly order = computed(() => this.record.order()!);
  /** Reserves space for the bay and the sub-status while it isn't known whether the garage uses them, so that the page doesn't jump. */
  readonly reservesSpace = !this.record.properties();
  readonly canChangeStatus = computed(() => statusChoices(this.record.situation()).length > 0);
  readonly hasSubStatus = computed(() => maySetSubStatus(this.record.situation()));
  readonly subStatusColor = computed(() => {
    const { order_sub_status } = this.order();
    return this.record.subStatuses().find(({ name }) => name === order_sub_status)?.color;
  });
  readonly step = computed(() => STEPS.findIndex(({ statuses }) => statuses.includes(this.order().order_status)));
  readonly isInWork = computed(() => IN_WORK.includes(this.order().order_status));

  /** The estimated delivery date or, once the work is done, the completion date. */
  readonly date = computed(() => {
    const { order_type, estimated_delivery_time } = this.order();
    const completed = completedAt(this.order());
    if (!this.isInWork()) return completed ? { label: text('Completion date'), time: this.local(completed) } : undefined;
    if (order_type === 'COUNTER_SALE') return undefined;
    return { label: text('Estimated delivery date'), time: this.local(estimated_delivery_time) };
  });
  readonly createdAt = computed(() => this.local(this.order().created_at));
  readonly age = computed(() => timeAgo(this.order().created_at));

  private local(time: string | undefined): string {
    return localTime(time, this.garage?.time_zone);
  }

  readonly hasBays = computed(() => !!this.record.properties()?.bay_enabled && this.order().order_type === 'REPAIR_ORDER');
  /** The current bay or, once the work is done, the last one. */
  readonly bay = computed(() => this.record.bays()?.at(-1)?.bay);

  /** Always loads the bays again, even if the user has changed nothing, because colleagues may have moved the order. */
  chooseBay = userAction(async () => {
    const { order_id, external_order_id: job_card_id } = this.order();
    await this.dialogs.open(bayAssignment, { order_id, job_card_id, selected_bay_id: this.bay()?.bay_id });
    await this.record.loadBays();
  });

  showBays = userAction(() => this.dialogs.open(orderBays, { order_id: this.order().order_id }));
}
