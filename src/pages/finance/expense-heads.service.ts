import { inject, Injectable, type Signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { askedList } from '#shared/paged-list';
import { type ExpenseHead, FinanceService } from '#backend/ledgers';
import { PART_PURCHASE } from '#rules/expenses/expenses';

const LONGEST_NAME = 100;

type Question = [header: string, message: string, confirm: string];

/** The names under which expenses are booked. */
@Injectable({ providedIn: 'root' })
export class ExpenseHeadsService {
  private readonly finance = inject(FinanceService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  /** Must be called where a page is built. */
  list(query: Signal<string>) {
    return askedList(
      query,
      async (page, name) => {
        const { content, last } = await this.finance.getExpenseHeadV2(this.garageId, page, name);
        return { rows: content.filter(({ expense_head_name }) => expense_head_name !== PART_PURCHASE), last };
      },
      'expense_head_id',
    );
  }

  /** Undefined when nobody gave it a name. */
  async add(): Promise<ExpenseHead | undefined> {
    const question: Question = [text('Add new'), text('Enter a name for this new label'), text('Add')];
    const head = await this.askUntilStored(question, '', (expense_head_name) =>
      this.finance.createExpenseHead({ garage_id: this.garageId, generic: false, expense_head_name }),
    );
    if (head) void this.util.presentToast('Label added successfully', 'done');
    return head;
  }

  /** Undefined when it keeps its name. */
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

  /** A name that was refused is offered again, as it was typed. Undefined when it is given up or stays the former one. */
  private async askUntilStored(
    [header, message, confirm]: Question,
    previous: string,
    store: (name: string) => Promise<ExpenseHead>,
  ): Promise<ExpenseHead | undefined> {
    const check = (name: string) => (name.trim().length > LONGEST_NAME ? text('Maximum of 100 characters are allowed') : undefined);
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
