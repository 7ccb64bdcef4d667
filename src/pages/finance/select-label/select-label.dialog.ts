import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { SearchBarComponent } from '#shared/search-bar.component';
import type { ExpenseHead } from '#backend/ledgers';
import { ExpenseHeadsService } from '../expense-heads.service';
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
  private readonly headsService = inject(ExpenseHeadsService);
  readonly page = pageRef<{ selectedExpenseHeadName?: string }, ExpenseHead>();
  readonly t = t;

  readonly query = signal('');
  readonly heads = this.headsService.list(this.query);

  add = userAction(async () => {
    const head = await this.headsService.add();
    if (head) this.page.close(head);
  });

  rename = userAction(async (head: ExpenseHead) => {
    const renamed = await this.headsService.rename(head);
    // loads the latest names, because a colleague may have renamed the label
    if (!renamed) return void this.heads.refresh();
    this.heads.replace(
      (expenseHead) => expenseHead === head,
      () => renamed,
    );
    // returns the label again if it is the chosen one, because the expense would keep the previous name
    if (head.expense_head_name === this.page.params.selectedExpenseHeadName) this.page.close(renamed);
  });
}
