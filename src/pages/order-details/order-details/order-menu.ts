import { inject, Injectable } from '@angular/core';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { type SheetAction, UtilService } from '#core/messages/util';
import { type OrderAction, orderActions } from '#rules/orders/allowed';
import { OrderPagesService } from '#blocks/orders/order-pages.service';
import { partToBuy } from '#rules/purchasing/part-approval';
import { mergeSameParts } from '#rules/purchasing/purchase-line';
import { partIssues } from '#pages/purchasing/dialogs';
import { orderNotes } from '../dialogs';
import { OrderPapers } from './order-papers';
import { OrderRecord } from './order-record';
import { OrderSteps } from './order-steps';

interface Entry extends SheetAction {
  /** The name of the event in the statistics. */
  event?: string;
}

/** The menu with further actions on the order. */
@Injectable()
export class OrderMenu {
  private readonly record = inject(OrderRecord);
  private readonly steps = inject(OrderSteps);
  private readonly papers = inject(OrderPapers);
  private readonly pages = inject(OrderPagesService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);

  readonly show = userAction(async () => {
    const entries = this.entries();
    const availableEntries = orderActions(this.record.situation()).flatMap((action) => entries[action] ?? []);
    const actions = availableEntries.map(({ event, run, ...entry }) => ({
      ...entry,
      run: () => {
        if (event) this.analytics.trackEvent('Click', event);
        return run();
      },
    }));
    await this.util.showActions(`${t('Order #')} ${this.record.order()!.external_order_id}`, actions);
  });

  private entries(): Partial<Record<OrderAction, Entry>> {
    const { navigation, papers, record, steps } = this;
    const order = record.order()!;
    return {
      editOrder: { text: text('Edit order'), icon: 'edit', event: 'onEditOrder', run: () => steps.edit() },
      editInvoice: {
        text: text('Edit invoice'),
        icon: 'edit',
        event: 'onEditOrder',
        run: () => steps.edit(),
      },
      returnItems: {
        text: text('Sales order return'),
        icon: 'give-back',
        event: 'onEditOrder',
        run: () => navigation.push('PartReturnPage', { orderData: order }),
      },
      editHealthCard: {
        text: text('Create/edit health card'),
        icon: 'health-card',
        event: 'Create/EditHealthcardClick',
        run: () => navigation.push('HealthcardPage', { order, healthCardResponse: record.sheets().HEALTH_CARD }),
      },
      downloadTechnicianCopy: {
        text: text('Download technician copy'),
        icon: 'download',
        immediate: true,
        run: () => papers.openTechnicianCopy(),
      },
      createPurchaseOrder: {
        text: text('Create purchase order'),
        icon: 'cart',
        run: () => {
          const purchase_data = mergeSameParts(order.parts_break_up).map((line) => partToBuy(line, order.garage_id));
          return navigation.push('CreatePurchaseOrderPage', { order_data: order, purchase_data, isOrderDetailPage: true });
        },
      },
      editInternalNotes: {
        text: text('Add/view internal notes'),
        icon: 'note',
        event: 'onAddNote',
        run: () => this.dialogs.open(orderNotes, { services: order.services_break_up, orderid: order.order_id }),
      },
      createInspection: {
        text: text('Create inspection'),
        icon: 'inspection',
        event: 'onCreateInspection',
        run: () => this.createInspection(),
      },
      editInspection: {
        text: text('Edit inspection'),
        icon: 'inspection',
        event: 'onCreateInspection',
        run: () => this.openInspection(false),
      },
      showActivityLog: {
        text: text('Activity log'),
        icon: 'history',
        event: 'onEditOrder',
        run: () => this.openActivityLog(),
      },
      showPartIssues: {
        text: text('Part issue/return detail'),
        icon: 'info',
        event: 'onEditOrder',
        run: () => this.dialogs.open(partIssues, { order }),
      },
      downloadServiceSticker: {
        text: text('Next service due sticker'),
        icon: 'sticker',
        event: 'onEditOrder',
        immediate: true,
        run: () => papers.openServiceSticker(),
      },
      showServiceSticker: {
        text: text('Save or share sticker'),
        icon: 'share',
        event: 'onEditOrder',
        run: () => papers.showServiceSticker(),
      },
      voidInvoice: {
        text: text('Void invoice'),
        icon: 'trash',
        event: 'Invoice Void',
        destructive: true,
        run: () => steps.voidInvoice(),
      },
      showEditHistory: {
        text: text('Order edit history'),
        icon: 'document',
        run: () => navigation.push('PdfHistoryPage', { orderID: order.order_id }),
      },
      showTechnicianWorklog: {
        text: text('Technician worklog'),
        icon: 'technicians',
        event: 'TechnicianWorklog',
        run: () => navigation.push('TechnicianDetailsPage', { orderID: order.order_id, order_data: order }),
      },
      addExpense: { text: text('Add expense'), icon: 'expense', run: () => this.addExpense() },
      createGatePass: {
        text: record.gatePass().gate_pass_link ? text('Update gatepass') : text('Generate gatepass'),
        icon: 'gate-pass',
        event: 'createGatepass',
        run: () => papers.createGatePass(),
      },
      addAdvancePayment: { text: text('Add advance payment'), icon: 'payment', run: () => steps.pay() },
      returnAdvancePayment: { text: text('Return advance payment'), icon: 'give-back', run: () => steps.pay(true) },
      regenerateInvoice: { text: text('Regenerate invoice PDF'), icon: 'refresh', run: () => papers.regenerateInvoice() },
      cancelOrder: {
        text: text('Cancel order'),
        icon: 'trash',
        event: 'showCancelOrderConfirm',
        destructive: true,
        run: () => steps.cancel(),
      },
      requestFeedback: { text: text('Request feedback now'), icon: 'feedback', run: () => papers.requestFeedback() },
    };
  }

  readonly openActivityLog = userAction(() => this.pages.openActivityLog(this.record.order()!));

  /** `showAddtoRepair`: the inspection's items can be added to the order directly. */
  readonly openInspection = userAction(async (showAddtoRepair: boolean) => {
    await this.navigation.push('InspectionSheetPage', {
      mode: 'EDIT',
      order_created: true,
      editButton: true,
      showAddtoRepair,
      inspection: this.record.inspection() ?? undefined,
      order: this.record.order(),
    });
  });

  private async createInspection(): Promise<void> {
    const order = this.record.order()!;
    await this.navigation.push('ChooseInspectionPage', {
      order,
      userInfo: order.user_info_response!,
      vehicleInfo: order.user_vehicle_info_response!,
      fuelLevel: order.fuel_tank_value,
      odometer: order.odometer_reading,
    });
  }

  private async addExpense(): Promise<void> {
    const kinds = [
      { label: text('Part purchase'), value: 'AddPartExpensePage' as const },
      { label: text('Other'), value: 'AddNewExpanse' as const },
    ];
    // a user who may open neither page is told so without having to choose first
    const mayChoose = kinds.some(({ value }) => this.navigation.canAccess(value));
    const page = mayChoose ? await this.util.choose('Select expense type', kinds, kinds[0]!.value, 'OK') : kinds[0]!.value;
    if (page) await this.navigation.push(page, { order_data: this.record.order() });
  }
}
