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
import { isRemoved, proposalsOf } from './proposals';

/** The items that inspections have proposed for a stored order. A user who removes one has to give a reason. */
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

  /** Asks for a reason if an inspection has proposed the row. Returns whether the row may be removed. */
  async confirmRemoval(row: Row): Promise<boolean> {
    const item = { item_id: itemId(row), item_type: 'part' in row ? ('PART' as const) : ('SERVICE' as const) };
    // if an item has two lines, the inspection has proposed the one that isn't from a package
    const isPacked = ({ by_package }: Row) => !!toNumber(by_package);
    const rows: readonly Row[] = 'part' in row ? this.form.cart.parts.enteredRows() : this.form.cart.services.enteredRows();
    if (isPacked(row) && rows.some((other) => itemId(other) === item.item_id && !isPacked(other))) return true;
    const proposals = proposalsOf(await this.inspections, item);
    if (!proposals.length) return true;
    const reason = await this.dialogs.open(rejectionReason, {});
    if (!reason) return false;
    const { order_id } = this.form.order!;
    this.reasons = [
      ...this.reasons.filter(({ item_id, item_type }) => item_id !== item.item_id || item_type !== item.item_type),
      ...proposals.map((proposal) => ({ ...proposal, ...item, ...reason, order_id })),
    ];
    this.page.keep({ rejections: this.reasons });
    return true;
  }

  /** The reasons for removed items, to be stored with the order. Items that were added again need none. */
  rejectionsFor(order: OrderRequest): RejectionMapRequest[] {
    return this.reasons.filter((item) => isRemoved(item, this.form.order!, order));
  }
}
