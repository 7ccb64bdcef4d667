import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import type { ExpenseHead } from '#backend/ledgers';
import { ExpenseHeadsService } from '../expense-heads.service';
import '../icons';

/** Lists the garage's labels for expenses. */
@Component({
  imports: [IonButton, IonCard, IonIcon, ListPageComponent],
  template: `
    <app-list-page
      [heading]="t('Expense labels')"
      [hint]="t('Search label')"
      [(query)]="query"
      [list]="heads"
      [emptyText]="t('No labels found')"
    >
      <ion-button bar (click)="add()" [disabled]="add.busy()"><ion-icon slot="start" name="add" />{{ t('Add') }}</ion-button>
      @if (heads.rows().length) {
        <ion-card>
          @for (head of heads.rows(); track head.expense_head_id) {
            <div class="vm-pick">
              <bdi>{{ head.expense_head_name }}</bdi>
              <button
                class="vm-tap"
                [attr.aria-label]="t('Edit') + ' ' + head.expense_head_name"
                (click)="rename(head)"
                [disabled]="rename.busy()"
              >
                <ion-icon name="edit" />
              </button>
            </div>
          }
        </ion-card>
      }
    </app-list-page>
  `,
})
export default class ExpenseLabelMasterPage {
  private readonly headsService = inject(ExpenseHeadsService);
  readonly t = t;

  readonly query = signal('');
  readonly heads = this.headsService.list(this.query);

  add = userAction(async () => {
    if (await this.headsService.add()) await this.heads.reload({ keepRows: true });
  });

  rename = userAction(async (head: ExpenseHead) => {
    const renamed = await this.headsService.rename(head);
    // loads the latest names, because a colleague may have renamed the label
    if (!renamed) return void this.heads.refresh();
    this.heads.replace(
      (expenseHead) => expenseHead === head,
      () => renamed,
    );
  });
}
