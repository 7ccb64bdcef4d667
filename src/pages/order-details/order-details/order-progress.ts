import { inject, Injectable } from '@angular/core';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction, succeeds } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { GaragePropertyService } from '#backend/garage-property.service';
import { OrderService } from '#backend/order.service';
import type { OrderStatus } from '#backend/value-types';
import { mayChangeOrder, statusChoices } from '#rules/orders/allowed';
import { statusLabel } from '#rules/orders/status';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { OrderRecord } from './order-record';

const AND_NOTIFY = text('Yes & notify customer');

/** Changes the status, the sub-status, the tags and the finished items of the order. */
@Injectable()
export class OrderProgress {
  private readonly record = inject(OrderRecord);
  private readonly latest = inject(LatestOrderService);
  private readonly orders = inject(OrderService);
  private readonly garageProperties = inject(GaragePropertyService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);

  readonly chooseStatus = userAction(async () => {
    this.analytics.trackEvent('Click', 'showChangeStatusPrompt');
    const choices = statusChoices(this.record.situation()).map((status) => ({ label: statusLabel(status), value: status }));
    const status = await this.util.choose('Change status', choices, this.record.order()!.order_status, 'OK');
    if (status) await this.change(status);
  });

  readonly changeStatus = userAction((status: OrderStatus) => this.change(status));

  private async change(status: OrderStatus): Promise<void> {
    if (!mayChangeOrder(this.storage.get('GARAGE_USER_INFO')))
      return this.util.presentToast('You have no access. Please ask your garage owner.');
    const answer = await this.confirmStatus(status);
    if (!answer) return;
    if (answer !== AND_NOTIFY && (await this.lacksTag())) return;
    if (!(await this.record.checkUnchanged())) return;
    const { order_id, discount_code, discount_code_id } = this.record.order()!;
    const code = discount_code && discount_code_id ? { discount_code, discount_code_id } : {};
    const request = this.orders.updateOrderWithStatus({ status, ...code }, order_id, answer === AND_NOTIFY);
    this.record.showStored(await this.record.send(request));
    // not awaited, so that the user can already choose the next status
    if (status !== 'VEHICLE_READY') void this.util.presentToast('Status updated successfully', 'done');
    if (this.record.properties()?.bay_enabled) void succeeds(this.record.loadBays());
  }

  /** Asks for confirmation. If the vehicle is ready, the user can also notify the customer. */
  private async confirmStatus(status: OrderStatus): Promise<string | false | undefined> {
    const question = text('Are you sure you want to change the order status?');
    if (status === 'VEHICLE_READY') return this.util.decide(question, [text('Yes'), AND_NOTIFY], 'No');
    return (await this.util.confirm('Change order status?', question, 'Yes', 'No')) && 'Yes';
  }

  /** Whether the garage requires a tag and the order has none. Tells the user. */
  async lacksTag(): Promise<boolean> {
    const { tag_mandatory } = await this.garageProperties.getGarageProperties();
    const isMissing = tag_mandatory && !this.record.order()!.tags?.length;
    if (isMissing) await this.util.presentToast('Please select at least one tag');
    return isMissing;
  }

  readonly chooseSubStatus = userAction(async () => {
    this.analytics.trackEvent('Click', 'onEditOrderTagClick');
    const { order_id, order_sub_status } = this.record.order()!;
    const choices = this.record.subStatuses().map(({ name }) => ({ label: name, value: name }));
    const name = await this.util.choose('Sub-status', choices, order_sub_status);
    if (!name || name === order_sub_status) return;
    await this.orders.updateOrderSubstatus(order_id, name).catch(async (error) => {
      await this.util.presentToast('You have no access. Please ask your garage owner.');
      throw error;
    });
    this.record.change({ order_sub_status: name });
  });

  readonly chooseTags = userAction(async () => {
    this.analytics.trackEvent('Click', 'onEditOrderTagClick');
    const order = this.record.order()!;
    const garageTags = this.record.tags() ?? [];
    const choices = garageTags.map((tag) => ({ label: tag.tag_name, value: tag.tag_id! }));
    const chosen = await this.util.chooseSome(
      'Tags',
      choices,
      (order.tags ?? []).map(({ tag_id }) => tag_id!),
    );
    if (!chosen) return;
    if (!chosen.length && this.record.properties()?.tag_mandatory) return this.util.presentToast('Please select at least one tag');
    const chosenTags = garageTags.filter(({ tag_id }) => chosen.includes(tag_id!));
    this.record.change({ tags: await this.record.send(this.latest.changeTags(order, chosenTags)) });
  });

  /** Sends the whole list with the changed checkboxes, by the index of their line. Returns false if they weren't stored. */
  async save(list: 'services_break_up' | 'parts_break_up', changes: ReadonlyMap<number, boolean>): Promise<boolean> {
    if (!(await this.record.checkUnchanged())) return false;
    const order = this.record.order()!;
    const lines = order[list].map((line, index) => ({ ...line, done: changes.get(index) ?? line.done }));
    this.record.showStored(await this.record.send(this.orders.updateOrderProgress(order.order_id, { [list]: lines })));
    void this.util.presentToast('Progress updated successfully!', 'done');
    return true;
  }
}
