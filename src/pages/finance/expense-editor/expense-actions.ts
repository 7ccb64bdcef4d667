import { computed, inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { OpenerService } from '#core/backend/opener';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { type SheetAction, UtilService } from '#core/messages/util';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { expenseHeadText } from '#blocks/expenses/expense-head';
import { DocumentService } from '#blocks/files/document.service';
import { formatAmount } from '#rules/money/rounding';
import { outgoingPaymentHistory } from '../dialogs';
import { ExpenseEditor } from './expense-editor';

/** The actions on a stored expense. */
@Injectable()
export class ExpenseActions {
  private readonly backend = inject(GarageInventoryService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly editor = inject(ExpenseEditor);
  private readonly dialogs = inject(DialogService);
  private readonly documents = inject(DocumentService);
  private readonly loader = inject(LoaderService);
  private readonly opener = inject(OpenerService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);

  /** The stock-in that has created the expense. Its parts determine the amount. */
  readonly purchaseOrderId = computed(() => this.editor.expense()?.purchase_order_id);

  readonly pay = userAction(async () => {
    if (await this.editor.confirmLeaving()) await this.navigation.push('OutgoingPaymentPage', { expenseData: this.editor.expense()! });
  });

  readonly showPayments = userAction(() => this.dialogs.open(outgoingPaymentHistory, { payments: this.editor.source().payments ?? [] }));

  readonly showMenu = userAction(() => {
    const purchase_order_id = this.purchaseOrderId();
    const expense_data = this.editor.expense()!;
    const cancel: SheetAction = { text: text('Cancel expense'), icon: 'trash', destructive: true, run: () => this.cancel() };
    const memo: SheetAction = {
      text: text('Vendor memo'),
      icon: 'note',
      run: () => this.navigation.push('ExpenseVendorMemoPage', { purchase_order_id, expense_data }),
    };
    const returnPayment: SheetAction = {
      text: text('Return payment'),
      icon: 'give-back',
      destructive: true,
      run: () => this.returnPayment(),
    };
    const isPaid = (this.editor.paid() ?? 0) > 0;
    return this.util.showActions(expenseHeadText(expense_data.expense_head), [
      purchase_order_id ? memo : cancel,
      ...(isPaid ? [returnPayment] : []),
    ]);
  });

  private async returnPayment(): Promise<void> {
    const totalAmount = this.editor.paid()!;
    if (!(await this.editor.confirmLeaving())) return;
    await this.navigation.push('ReturnPaymentPage', { expenseData: { ...this.editor.expense()!, paid_amount: totalAmount }, totalAmount });
  }

  private async cancel(): Promise<void> {
    const paid = this.editor.paid();
    const refundText = paid ? t('The {{amount}} that was paid is refunded.', { amount: formatAmount(paid) }) : '';
    const question = `${t("This cancels the expense and can't be undone")}. ${refundText}`;
    if (!(await this.util.confirm('Are you sure?', question, 'Yes', 'No', true))) return;
    const { lost_credit } = await this.backend.deleteExpense(this.editor.expense()!.expense_id!);
    this.editor.discardChanges();
    await this.navigation.setRoot('Finance');
    if (!lost_credit) return;
    const message = text("{{amount}} had been paid with vendor credit. It couldn't be returned, because the expense has no vendor.");
    await this.util.alert('The expense is cancelled', t(message, { amount: formatAmount(lost_credit) }));
  }

  readonly openStockIn = userAction(() => this.opener.open(this.backend.getStockInCsv(this.purchaseOrderId()!, this.garageId)));

  /** A stock-in can't be edited once parts of it were returned to the vendor, because the vendor memo is based on its current parts. */
  readonly editStockIn = userAction(async () => {
    const purchaseOrderId = this.purchaseOrderId()!;
    const { content } = await this.loader.during(this.backend.getVendorCreditNote(this.garageId, { purchase_order_id: purchaseOrderId }));
    if (content.length)
      return this.util.alert(
        'Cannot update this stock-in',
        "A vendor memo already exists for this part, so the stock-in can't be edited",
        'OK',
      );
    if (await this.editor.confirmLeaving())
      await this.navigation.push('InventoryStockInNewPage', { purchaseOrderId, accountStockinEdit: true });
  });

  readonly sharePictures = userAction(() =>
    this.documents.sharePictures(this.editor.pictures.addresses(), {
      message: this.editor.isPurchase ? text('The pictures of the purchase:') : text('The pictures of the expense:'),
      subject: text('Image'),
    }),
  );
}
