import { inject, Injectable } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { type Inspection, InspectionService, type RejectionMapRequest } from '#backend/inspections';
import type { OrderRequest } from '#backend/orders';
import { toNumber } from '#rules/money/rounding';
import { itemId } from '#rules/orders/cart';
import { rejectionReason } from '#pages/inspections/dialogs';
import type { Row } from './cart';
import { OrderForm } from './order-form';
import { isTakenOff, proposalsOf } from './proposals';

/** What inspections of a stored order proposed for it. Whoever takes such an item off the order again says why. */
@Injectable()
export class InspectedItemsService {
  private readonly backend = inject(InspectionService);
  private readonly dialogs = inject(DialogService);
  private readonly form = inject(OrderForm);
  private readonly garage_id = inject(StorageService).garage.garage_id;
  private readonly page = pageRef<PageParams['CreateRepairOrder']>();
  private readonly inspections = this.load();
  reasons = this.page.params.rejections ?? [];

  private async load(): Promise<Inspection[]> {
    const { order_id } = this.form.order ?? {};
    if (!order_id) return [];
    try {
      return (await this.backend.getInspections(this.garage_id, { page: 0, order_id })).inspection_list;
    } catch (error) {
      if (error instanceof ReportedError) return [];
      throw error;
    }
  }

  /** Tells whether the row may go. */
  async release(row: Row): Promise<boolean> {
    const item = { item_id: itemId(row), item_type: 'part' in row ? ('PART' as const) : ('SERVICE' as const) };
    // of an item with two lines, the inspection proposed the one that no package brought
    const isPacked = ({ by_package }: Row) => !!toNumber(by_package);
    const rows: readonly Row[] = 'part' in row ? this.form.cart.parts.given() : this.form.cart.services.given();
    if (isPacked(row) && rows.some((one) => itemId(one) === item.item_id && !isPacked(one))) return true;
    const proposals = proposalsOf(await this.inspections, item);
    if (!proposals.length) return true;
    const why = await this.dialogs.open(rejectionReason, {});
    if (!why) return false;
    const { order_id } = this.form.order!;
    this.reasons = [
      ...this.reasons.filter(({ item_id, item_type }) => item_id !== item.item_id || item_type !== item.item_type),
      ...proposals.map((proposal) => ({ ...proposal, ...item, ...why, order_id })),
    ];
    this.page.keep({ rejections: this.reasons });
    return true;
  }

  /** Why the order lacks what inspections proposed, to be stored with it. What was put in again needs no reason. */
  rejectionsFor(order: OrderRequest): RejectionMapRequest[] {
    return this.reasons.filter((item) => isTakenOff(item, this.form.order!, order));
  }
}
