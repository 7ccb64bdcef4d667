import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { guard } from '../../../app/core/busy';
import { pageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { askedList } from '../../../app/shared/paged-list';
import { SearchBarComponent } from '../../../app/shared/search-bar.component';
import { FinanceService, type ExpenseHead } from '../../../backend/ledgers';
import { PART_PURCHASE } from '../../../domain/expenses/expenses';
import '../icons';

@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon, IonToolbar, ListEndComponent, SearchBarComponent],
  templateUrl: './select-label.dialog.html',
  styles: `
    .head {
      display: flex;
      align-items: center;
    }
  `,
})
export default class SelectLabelDialog {
  private readonly finance = inject(FinanceService);
  private readonly util = inject(UtilService);
  private readonly garage_id = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  readonly page = pageRef<{ selectedExpenseHeadName?: string }, ExpenseHead>();
  readonly t = t;

  readonly sought = signal('');
  readonly heads = askedList(this.sought, async (page, sought) => {
    const { content, last } = await this.finance.getExpenseHeadV2(this.garage_id, page, sought);
    return { rows: content, last };
  });
  readonly shown = computed(() => this.heads.rows().filter(({ expense_head_name }) => expense_head_name !== PART_PURCHASE));

  add = guard(async () => {
    const expense_head_name = await this.askName(text('Add new'), text('Enter a name for this new label'), text('Add'));
    if (!expense_head_name) return;
    const head = await this.finance.createExpenseHead({ garage_id: this.garage_id, generic: false, expense_head_name });
    void this.util.presentToast('label added successfully', 'done');
    this.page.close(head);
  });

  rename = guard(async (head: ExpenseHead) => {
    const expense_head_name = await this.askName(
      text('Edit label'),
      text('Enter a new name for this label'),
      text('Save'),
      head.expense_head_name,
    );
    if (!expense_head_name) return;
    const renamed = await this.finance.updateExpenseHead({ ...head, garage_id: this.garage_id, expense_head_name }, head.expense_head_id!);
    this.heads.replace(
      (one) => one === head,
      () => renamed,
    );
    void this.util.presentToast('label updated successfully', 'done');
    // the expense would be booked under the former name
    if (head.expense_head_name === this.page.params.selectedExpenseHeadName) this.page.close(renamed);
  });

  private async askName(header: string, message: string, confirm: string, value?: string): Promise<string | undefined> {
    return (await this.util.enter(header, { placeholder: text('Name'), value }, confirm, message))?.trim();
  }
}
