import { inject, Injectable } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { type Inspection, InspectionService } from '#backend/inspections';
import { itemId } from '#rules/orders/cart';
import { rejectionReason } from '#pages/inspections/dialogs';
import type { Row } from './cart';
import { OrderForm } from './order-form';
import { proposalsOf } from './proposals';

/** What inspections of a stored order proposed for it. Whoever takes such an item off the order again says why. */
@Injectable()
export class InspectedItemsService {
  private readonly backend = inject(InspectionService);
  private readonly dialogs = inject(DialogService);
  private readonly form = inject(OrderForm);
  private readonly garage_id = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  private readonly inspections = this.load();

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
    const proposals = proposalsOf(await this.inspections, item);
    if (!proposals.length) return true;
    const why = await this.dialogs.open(rejectionReason, {});
    if (!why) return false;
    const { order_id } = this.form.order!;
    for (const proposal of proposals) await this.backend.mapRejectionOnServicePartRemoval({ ...proposal, ...item, ...why, order_id });
    return true;
  }
}
