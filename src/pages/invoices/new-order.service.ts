import { inject, Injectable } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { DraftStore } from '#core/typed/draft-store';
import { newUuid } from '#core/backend/uuid';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { CustomerService } from '#backend/customer.service';
import { InspectionService } from '#backend/inspections';
import type { Order, OrderRequest } from '#backend/orders';
import { LatestOrderService } from '#blocks/orders/latest-order.service';

declare module '#core/session/session' {
  interface Stored {
    /** The idempotency keys of the latest new orders that were stored. */
    DRAFT_STORED: string[];
  }
}
/** How many of these keys are remembered. */
const MAX_STORED_KEYS = 50;

@Injectable({ providedIn: 'root' })
export class NewOrderService {
  private readonly customers = inject(CustomerService);
  private readonly inspections = inject(InspectionService);
  private readonly latest = inject(LatestOrderService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);

  async store(input: OrderRequest, notify?: boolean): Promise<Order> {
    const order = { ...input, uuid: await this.keyFor(input) };
    try {
      const stored = await this.customers.createOrder(order, notify);
      const drafts = new DraftStore<null, OrderRequest>(this.storage, 'ORDER_TEMP_DATA');
      if (stored?.order_id) {
        drafts.end(({ uuid }) => uuid === order.uuid || uuid === input.uuid);
        this.remember(order.uuid);
      }
      return stored;
    } catch (error) {
      const isRefused = error instanceof ReportedError && error.isRefusal;
      if (isRefused) await this.offerExistingOrder(order);
      throw error;
    }
  }

  /**
   * The idempotency key to store an order with. If it was used before, the same draft may be open in two windows. Then the user is asked,
   * so that the second order doesn't overwrite the first.
   */
  private async keyFor({ uuid }: OrderRequest): Promise<string | undefined> {
    if (!uuid || !this.storage.get('DRAFT_STORED')?.includes(uuid)) return uuid;
    const isAnother = await this.util.askIfAnotherRecord(
      text('This order is already saved'),
      text('It was finished in another window. Do you want to save this as another one?'),
    );
    if (!isAnother) throw new ReportedError('Stored in another window');
    return newUuid();
  }
  private remember(uuid = ''): void {
    try {
      this.storage.set('DRAFT_STORED', [...(this.storage.get('DRAFT_STORED') ?? []), uuid].slice(-MAX_STORED_KEYS));
    } catch {
      // if the browser's storage is full, the order is stored all the same, but the user won't be asked
    }
  }

  /**
   * Offers to open the order that a colleague has already created from the same inspection or appointment. What is missing there can be
   * added to it.
   */
  private async offerExistingOrder(request: OrderRequest): Promise<void> {
    const { garage_id } = request;
    const order_id = await this.findExistingOrderId(request);
    const existingOrder = order_id ? await this.latest.getLatest({ garage_id, order_id }) : undefined;
    if (!existingOrder || existingOrder.order_status === 'CANCELLED') return;
    const question = t('Order {{number}} was already created for this visit. Do you want to open it? What you entered here is kept.', {
      number: existingOrder.external_order_id,
    });
    if (await this.util.confirm('Repair order already exists', question, 'Open order'))
      await this.navigation.push('OrderDetails', { order: existingOrder });
  }

  private async findExistingOrderId({ garage_id, appointment_id, inspection_id }: OrderRequest): Promise<number | undefined> {
    const response = inspection_id ? await this.inspections.getInspections(garage_id, { inspection_id }) : undefined;
    const order_id = response?.inspection_list[0]?.order_id;
    if (order_id || !appointment_id) return order_id;
    return (await this.customers.getAppointment(garage_id, appointment_id))?.order_id;
  }
}
