import { inject, Injectable, type Signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { reloadingList } from '#shared/paged-list';
import { type ExpenseHead, FinanceService } from '#backend/ledgers';
import { PART_PURCHASE } from '#rules/expenses/expenses';

const MAX_NAME_LENGTH = 100;

type Question = [header: string, message: string, confirm: string];

/** Lists, adds and renames the labels of expenses. */
@Injectable({ providedIn: 'root' })
export class ExpenseHeadsService {
  private readonly finance = inject(FinanceService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  /** Call this in an injection context. */
  list(query: Signal<string>) {
    return reloadingList(
      query,
      async (page, name) => {
        const { content, last } = await this.finance.getExpenseHeadV2(this.garageId, page, name);
        return { rows: content.filter(({ expense_head_name }) => expense_head_name !== PART_PURCHASE), last };
      },
      'expense_head_id',
    );
  }

  /** Returns undefined if the user cancels. */
  async add(): Promise<ExpenseHead | undefined> {
    const question: Question = [text('Add new'), text('Enter a name for this new label'), text('Add')];
    const head = await this.askUntilStored(question, '', (expense_head_name) =>
      this.finance.createExpenseHead({ garage_id: this.garageId, generic: false, expense_head_name }),
    );
    if (head) void this.util.presentToast('Label added successfully', 'done');
    return head;
  }

  /** Returns undefined if the name stays the same. */
  async rename(head: ExpenseHead): Promise<ExpenseHead | undefined> {
    if (head.generic) return void this.util.presentToast("Generic labels can't be edited");
    const question: Question = [text('Edit label'), text('Enter a new name for this label'), text('Save')];
    const renamed = await this.askUntilStored(question, head.expense_head_name, (expense_head_name) =>
      this.finance.updateExpenseHead(
        { generic: false, garage_id: this.garageId, expense_head_name, updated_at: head.updated_at },
        head.expense_head_id!,
      ),
    );
    if (renamed) void this.util.presentToast('Label updated successfully', 'done');
    return renamed;
  }

  private get garageId() {
    return this.storage.garage.garage_id;
  }

  /**
   * Asks for a name until it is stored. If a name is refused, the form opens again with it. Returns undefined if the user cancels or
   * doesn't change the name.
   */
  private async askUntilStored(
    [header, message, confirm]: Question,
    previous: string,
    store: (name: string) => Promise<ExpenseHead>,
  ): Promise<ExpenseHead | undefined> {
    const check = (name: string) => (name.trim().length > MAX_NAME_LENGTH ? text('Maximum of 100 characters are allowed') : undefined);
    for (let typed: string | undefined = previous; ;) {
      typed = await this.util.enter(header, { placeholder: text('Name'), value: typed, check }, confirm, message);
      const name = typed?.trim();
      if (!name || name === previous) return undefined;
      try {
        return await store(name);
      } catch (error) {
        if (!(error instanceof ReportedError)) throw error;
      }
    }
  }
}
