import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction, succeeds } from '#core/backend/busy';
import { isOutdated, continueIfStored } from '#core/backend/changed-meanwhile';
import { Leaving } from '#core/pages/leaving';
import { DialogService } from '#core/pages/dialogs';
import { GARAGE_OWNER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { type PromptField, UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList } from '#shared/paged-list';
import { periodCaption } from '#blocks/orders/order-filter';
import { type ContraChannel, FinanceService, type Ledger } from '#backend/ledgers';
import { AmountComponent } from '#blocks/money/amount.component';
import { formatAmount, round } from '#rules/money/rounding';
import { ledgerFilter } from '../dialogs';
import '../icons';
import { ALL_MOVEMENTS, DIRECTIONS } from '../ledger-filter/ledger-filter.dialog';
import { MovementsComponent } from './movements.component';
import { type NumberKind, NumberReader } from '#blocks/money/parse-number';

type LedgerType = Ledger['ledger_type'];

const ACCOUNTS: readonly { type: LedgerType; other: LedgerType; channel: ContraChannel; title: string; hint: string }[] = [
  {
    type: 'CASH',
    other: 'BANK',
    channel: 'CASH_TO_BANK',
    title: text('Cash in hand'),
    hint: text('Money kept to pay small amounts but not deposited in the bank'),
  },
  {
    type: 'BANK',
    other: 'CASH',
    channel: 'BANK_TO_CASH',
    title: text('Amount in bank'),
    hint: text('Money available in the bank'),
  },
];
const TRANSFER_TEXTS: Record<ContraChannel, string> = {
  CASH_TO_BANK: text('From cash to the bank'),
  BANK_TO_CASH: text('From the bank to cash'),
};
const POINTS_HINT = text(
  'Loyalty point programs let customers accumulate points that they can redeem for rewards or free products/services',
);
const TABS = { CASH: text('Cash transactions'), BANK: text('Bank transactions'), LOYALTY_POINT: text('Loyalty cashback') };

interface EntryForm {
  amount: string;
  comment: string;
}
/** A balance may be negative. */
const BALANCE: NumberKind = { min: -99_999_999_999.99 };
const TRANSFER_AMOUNT: NumberKind = {
  ...BALANCE,
  refuse: (amount) => (round(amount) > 0 ? undefined : text('Please enter an amount above 0')),
};
type LedgerEntry = Required<Pick<Ledger, 'available_credits' | 'comment'>>;

/** The balances of the garage's cash, bank account and loyalty points, with their transactions. */
@Component({
  imports: [
    AmountComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    MovementsComponent,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
  ],
  templateUrl: './account-book.page.html',
  styles: `
    ion-card > .vm-bar {
      padding: 8px var(--vm-pad);
    }
    ion-card {
      container-type: inline-size;
    }
    /* a million fits into one line, also on a phone */
    .vm-total {
      font-size: min(var(--vm-22), 11cqi);
    }
  `,
})
export default class AccountBookPage {
  private readonly finance = inject(FinanceService);
  private readonly dialogs = inject(DialogService);
  private readonly leaving = inject(Leaving);
  private readonly util = inject(UtilService);
  private readonly numbers = inject(NumberReader);
  private readonly storage = inject(StorageService);
  private readonly garageId = this.storage.get('GARAGE_INFO')?.garage_id;
  readonly t = t;
  readonly accounts = ACCOUNTS;
  readonly pointsHint = POINTS_HINT;
  readonly mayCorrect = mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER]);

  private readonly ledgerList = signal<readonly Ledger[] | undefined>(undefined);
  readonly ledgers = computed(() => {
    const ledgers = this.ledgerList();
    return ledgers && (Object.fromEntries(ledgers.map((ledger) => [ledger.ledger_type, ledger])) as Partial<Record<LedgerType, Ledger>>);
  });
  readonly tabs = computed(() =>
    Object.entries(TABS).flatMap(([type, label]) => (this.ledgers()?.[type as LedgerType] ? { type: type as LedgerType, label } : [])),
  );
  readonly selected = signal<LedgerType>('CASH');

  readonly filter = signal(ALL_MOVEMENTS);
  readonly filterTexts = computed(() => {
    const { type, cmnt } = this.filter();
    return [periodCaption(this.filter()), type && t(DIRECTIONS[type]), cmnt].filter(Boolean);
  });

  readonly movements = new PagedList(
    async (page, { id, filter: { range_values, type, cmnt } }) => {
      const query = { ...range_values, type: type || undefined, comment: cmnt };
      const { ledger_transactions: rows, last } = await this.finance.getDailyBookTransaction(id!, page, query);
      return { rows, last };
    },
    { query: () => ({ id: this.ledgers()?.[this.selected()]?.ledger_id, filter: this.filter() }) },
  );

  constructor() {
    void this.load();
  }

  load = userAction(async () => {
    this.ledgerList.set(await this.finance.getDailyBook());
    const [first] = this.tabs();
    if (first) this.open(first.type);
  });

  private async reload(): Promise<void> {
    this.ledgerList.set(await this.finance.getDailyBook());
    await this.movements.refresh();
  }

  open(type: LedgerType): void {
    this.selected.set(type);
    void this.movements.reload();
  }

  private replace(changed: readonly Ledger[]): void {
    const types = changed.map(({ ledger_type }) => ledger_type);
    this.ledgerList.update((existing = []) => [...existing.filter(({ ledger_type }) => !types.includes(ledger_type)), ...changed]);
  }

  explain(title: string, hint: string): Promise<void> {
    return this.util.alert(title, hint);
  }

  /**
   * Shows a form for an entry until it is booked or the user cancels. If the entry is refused, the form opens again with the user's input.
   */
  private async book(
    header: string,
    start: EntryForm,
    confirm: string,
    send: (entry: LedgerEntry) => Promise<unknown>,
    { kind = BALANCE, needsComment, message }: { kind?: NumberKind; needsComment?: boolean; message?: () => string } = {},
  ): Promise<void> {
    const amountError = (typed: string) => {
      const { number, error } = this.numbers.parse(typed, kind);
      return error ?? (number === undefined ? text('Amount should not be empty') : undefined);
    };
    const commentError = (typed: string) => (needsComment && !typed.trim() ? text('Please enter comment') : undefined);
    const { sent } = this.leaving;
    for (let typed = start; ;) {
      const fields: Record<keyof EntryForm, PromptField> = {
        amount: { ...this.numbers.promptField({ placeholder: text('Amount'), value: typed.amount }), check: amountError },
        comment: { placeholder: text('Comment'), value: typed.comment, check: commentError },
      };
      const entered = await this.util.fill(header, fields, confirm, message?.());
      if (!entered) {
        if (!(await (this.leaving.question?.() ?? true))) continue;
        this.leaving.giveUp(sent);
        // an entry without a response may be booked nevertheless, so the balances are loaded again
        return typed === start ? undefined : this.reload();
      }
      typed = entered;
      const amount = round(this.numbers.parse(typed.amount, kind).number!);
      if (await succeeds(send({ available_credits: amount, comment: typed.comment.trim() }))) break;
    }
    void this.util.presentToast('Saved', 'done');
  }

  define = userAction((ledger_type: LedgerType) =>
    this.book(t('Enter {{ledger}} amount', { ledger: t(ledger_type) }), { amount: '', comment: '' }, 'Add', async (entry) => {
      const { ledger_id, updated_at } = this.ledgers()?.[ledger_type] ?? {};
      const stored = ledger_id
        ? this.finance.updateDailyBook({ ...entry, ledger_type, updated_at }, ledger_id)
        : continueIfStored(this.finance.createDailyBook({ ...entry, garage_id: this.garageId, ledger_type }), (first) =>
            this.replace([first]),
          );
      this.replace([await stored]);
      this.open(ledger_type);
    }),
  );

  correct = userAction(async ({ ledger_id, ledger_type }: Ledger) => {
    // payments may have changed the balance while the page was open, so the user corrects the latest amount
    this.ledgerList.set(await this.finance.getDailyBook());
    const stored = () => this.ledgers()![ledger_type]!;
    let message: string = text('The current balance. It replaces the previous amount');
    await this.book(
      'Manual entry',
      { amount: String(stored().available_credits), comment: t('Manual entry') },
      'Update',
      async (entry) => {
        try {
          const { updated_at } = stored();
          this.replace([await this.finance.updateDailyBook({ ...entry, ledger_type, updated_at }, ledger_id!)]);
        } catch (error) {
          if (isOutdated(error)) {
            this.ledgerList.set(await this.finance.getDailyBook());
            message = t('Saved now: {{texts}}', { texts: formatAmount(stored().available_credits) });
          }
          throw error;
        }
        void this.movements.refresh();
      },
      { needsComment: true, message: () => message },
    );
  });

  /** Transfers money between cash and bank. */
  transfer = userAction((from: Ledger, to: Ledger, transaction_channel: ContraChannel) =>
    this.book(
      'Contra entry',
      { amount: '', comment: transaction_channel.replaceAll('_', ' ') },
      'Update',
      async ({ available_credits: amount, comment }) => {
        const [from_ledger_id, to_ledger_id] = [from.ledger_id!, to.ledger_id!];
        this.replace(await this.finance.ledgerContraTransfer({ amount, comment, from_ledger_id, to_ledger_id, transaction_channel }));
        void this.movements.refresh();
      },
      { kind: TRANSFER_AMOUNT, message: () => TRANSFER_TEXTS[transaction_channel] },
    ),
  );

  choose = userAction(async () => {
    this.filter.set((await this.dialogs.open(ledgerFilter, { filters: this.filter() })) ?? ALL_MOVEMENTS);
    if (this.tabs().length) await this.movements.reload();
  });
}
