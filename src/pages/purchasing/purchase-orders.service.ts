import { inject, Injectable } from '@angular/core';
import { userAction, ReportedError } from '#core/backend/busy';
import { chatLink } from '#core/screen/device';
import { OpenerService } from '#core/backend/opener';
import { BUYERS, GARAGE_OWNER, mayOpen, PURCHASE_ORDER_APPROVAL, maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import type { ListPage, PagedList } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import { type PurchaseOrder, type PurchaseOrderFilter, PurchaseOrderService } from '#backend/purchase-orders';
import type { PurchaseOrderStatus } from '#backend/value-types';
import { internationalNumber } from '#rules/customers/phone-number';
import { type Decision, decisionOn } from '#rules/purchasing/decision';

type OrderList = PagedList<PurchaseOrder, unknown>;

export const STATUSES: { status: PurchaseOrderStatus; label: string; emptyText: string; color: string }[] = [
  { status: 'CREATED', label: text('Created'), emptyText: text('No purchase orders are waiting for approval'), color: '#c25700' },
  { status: 'APPROVED', label: text('Approved'), emptyText: text('No approved purchase orders'), color: 'var(--vm-green)' },
  {
    status: 'COMPLETED',
    label: text('Completed / stock in'),
    emptyText: text('No purchase orders have been delivered yet'),
    color: 'var(--vm-blue)',
  },
  { status: 'REJECTED', label: text('Rejected'), emptyText: text('No rejected purchase orders'), color: 'var(--vm-danger)' },
];

/** Shared by the two lists of purchase orders. */
@Injectable({ providedIn: 'root' })
export class PurchaseOrdersService {
  private readonly backend = inject(PurchaseOrderService);
  private readonly customers = inject(CustomerService);
  private readonly opener = inject(OpenerService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  get mayDecide(): boolean {
    return mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, PURCHASE_ORDER_APPROVAL]);
  }

  /** The document contains purchase prices, so only users who may see them or write purchase orders can open it. */
  documentOf({ vendor_invoice_link }: PurchaseOrder): string | undefined {
    const user = this.storage.get('GARAGE_USER_INFO');
    return maySeePurchasePrices(user) || mayOpen(user, BUYERS) ? vendor_invoice_link : undefined;
  }

  async rowsOf(page: number, filter: PurchaseOrderFilter): Promise<ListPage<PurchaseOrder>> {
    const { garage_id } = this.storage.garage;
    const { purchase_order_responses: rows, last } = await this.backend.getAllPurchaseOrders(garage_id, page, filter);
    return { rows, last };
  }

  async decide(order: PurchaseOrder, decision: Decision, list: OrderList): Promise<void> {
    const body = decisionOn(order, decision, this.storage.get('GARAGE_USER_INFO')!);
    await this.updateListAfter(
      this.backend.updatePurchaseOrderByPOId(order.purchase_order_id, body, decision.is_notification_required),
      list,
    );
  }

  async remove({ purchase_order_id }: PurchaseOrder, list: OrderList): Promise<void> {
    await this.updateListAfter(this.backend.deletePurchaseOrder(purchase_order_id), list);
    await this.util.presentToast('Purchase order deleted successfully', 'done');
  }

  /** Updates the list after a change. Also after a refused one, because then a colleague has usually changed the order first. */
  private async updateListAfter(work: Promise<unknown>, list: OrderList): Promise<void> {
    try {
      await work;
    } catch (error) {
      if (error instanceof ReportedError && error.isRefusal) await list.refresh();
      throw error;
    }
    if (!(await list.refresh())) await list.reload({ keepRows: true });
  }

  /** Opens a message with the order to its vendor, which the user can send. */
  readonly share = userAction(({ garage_id, purchase_order_id, garage_vendor }: PurchaseOrder) => {
    const requested = this.customers.getWhatsappMessage(garage_id, 'PURCHASE_ORDER', { purchase_id: purchase_order_id });
    const phone = garage_vendor?.phone;
    // without a number, the messenger lets the user choose the recipient
    const number = phone ? internationalNumber(phone, String(this.storage.get('SYSTEM_COUNTRY')?.phone_code ?? '')) : '';
    return this.opener.open(requested.then((message) => message && chatLink(number, message)));
  });
}
