import { inject, Injectable, type Signal } from '@angular/core';
import { StorageService } from '../../app/core/session';
import { text } from '../../app/core/translation';
import { UtilService } from '../../app/core/util';
import { askedList } from '../../app/shared/paged-list';
import { type ExpenseHead, FinanceService } from '../../backend/ledgers';
import { PART_PURCHASE } from '../../domain/expenses/expenses';

const LONGEST_NAME = 100;

/** The names under which expenses are booked. */
@Injectable({ providedIn: 'root' })
export class ExpenseHeadsService {
  private readonly finance = inject(FinanceService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);

  /** Must be called where a page is built. */
  list(sought: Signal<string>) {
    return askedList(
      sought,
      async (page, name) => {
        const { content, last } = await this.finance.getExpenseHeadV2(this.garageId, page, name);
        return { rows: content.filter(({ expense_head_name }) => expense_head_name !== PART_PURCHASE), last };
      },
      'expense_head_id',
    );
  }

  /** Undefined when nobody gave it a name. */
  async add(): Promise<ExpenseHead | undefined> {
    const expense_head_name = await this.askName(text('Add new'), text('Enter a name for this new label'), text('Add'));
    if (!expense_head_name) return undefined;
    const head = await this.finance.createExpenseHead({ garage_id: this.garageId, generic: false, expense_head_name });
    void this.util.presentToast('label added successfully', 'done');
    return head;
  }

  /** Undefined when it keeps its name. */
  async rename(head: ExpenseHead): Promise<ExpenseHead | undefined> {
    if (head.generic) return void this.util.presentToast('Generic label Not allowed to Edit');
    const { expense_head_id, expense_head_name: former } = head;
    const expense_head_name = await this.askName(text('Edit label'), text('Enter a new name for this label'), text('Save'), former);
    if (!expense_head_name || expense_head_name === former) return undefined;
    const renamed = await this.finance.updateExpenseHead({ ...head, garage_id: this.garageId, expense_head_name }, expense_head_id!);
    void this.util.presentToast('label updated successfully', 'done');
    return renamed;
  }

  private get garageId() {
    return this.storage.get('GARAGE_INFO')!.garage_id;
  }

  private async askName(header: string, message: string, confirm: string, value?: string): Promise<string | undefined> {
    const name = (await this.util.enter(header, { placeholder: text('Name'), value }, confirm, message))?.trim();
    if (!name || name.length <= LONGEST_NAME) return name;
    return void this.util.presentToast('Maximum of 100 characters are allowed');
  }
}
