import { afterNextRender, Component, computed, ElementRef, inject, Injector } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ignoreSecondTap } from '#core/screen/second-tap';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { showField } from '#shared/show-field';
import { BayService, type ShiftDenomination, type ShiftDenominationRequest } from '#backend/bays';
import { CustomerPaymentService } from '#backend/payments';
import { AmountComponent } from '#blocks/money/amount.component';
import { type Currencies, currenciesOf } from '#rules/money/currencies';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { paymentModeText } from '#blocks/money/payment-mode';
import { formatAmount } from '#rules/money/rounding';
import { itemPicker } from '#blocks/pickers/dialogs';
import {
  type CashRow,
  cashTotal,
  sumOf,
  type Drawer,
  drawerError,
  isSameCount,
  mergeDrawers,
  newCash,
  NO_RATE,
  toDeclaration,
  toDrawer,
  valueOf,
} from './drawer';
import { SHIFT_VISIT } from './visit';

declare module '#core/session/session' {
  interface Stored {
    /** An unfinished count. Cashiers may be called away and continue later. */
    DRAFT_SHIFT_COUNT: { shiftId: number; drawer: Partial<Drawer> };
  }
}

/** Ends the user's shift with a count of the drawer, or corrects the count of a previous shift. */
@Component({
  selector: 'app-stop-shift-screen',
  imports: [AmountComponent, HeaderComponent, ListEndComponent, NumberFieldDirective, IonButton, IonCard, IonContent, IonFooter, IonIcon],
  templateUrl: './stop-shift.component.html',
  styleUrl: './stop-shift.component.css',
})
export class StopShiftComponent {
  private readonly backend = inject(BayService);
  private readonly payments = inject(CustomerPaymentService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly page = inject(SHIFT_VISIT);
  readonly t = t;
  readonly shownMode = paymentModeText;
  readonly localTime = localTime;
  readonly formatAmount = formatAmount;
  readonly sumOf = sumOf;
  readonly NO_RATE = NO_RATE;

  private readonly garage = this.storage.garage;
  readonly zone = this.garage.time_zone;
  readonly ownCurrency = this.storage.get('SYSTEM_CURRENCY')!;
  readonly isCorrection = this.page.params.mode === 'EDIT';
  readonly entry = this.page.params.shiftHistoryData;
  readonly startedAt = this.page.params.shift_start_timestamp ?? this.entry?.shift_start_timestamp;
  readonly initialCash = this.page.params.initial_declaration;
  private readonly shift = {
    garage_id: this.garage.garage_id,
    user_id: this.entry?.user_id ?? this.storage.get('GARAGE_USER_INFO')!.user_id,
    shift_id: this.page.params.shiftId!,
  };

  private readonly edited = new EditedRecord<Partial<ShiftDenomination>, Drawer>(this.isCorrection ? this.page : this.draft(), {
    initial: {},
    read: () => this.backend.getExistingShiftDenominations(this.shift.shift_id),
    toForm: (stored) =>
      this.isCorrection || stored.shift_id ? toDrawer(stored) : { cash: [newCash(this.ownCurrency.currency_code)], takings: [] },
    names: { withValue: {} },
    // only the cashier counts the drawer of an open shift, so there is nothing to merge
    merge: (forms) => (this.isCorrection ? mergeDrawers(forms, paymentModeText) : undefined),
  });
  readonly drawer = this.edited.form;

  /** Everything that is needed for the count, as a list with one row. If a previous attempt has stored the count, it is loaded, too. */
  readonly setupList = singlePageList(async () => {
    const { garage_id } = this.shift;
    const [exchanges, methods] = await Promise.all([
      this.payments.getCurrencyExchanges(garage_id),
      this.payments.getPaymentMehod(garage_id),
      this.edited.load(),
    ]);
    return [{ currencies: currenciesOf(exchanges, { ...this.ownCurrency, garage_id }), methods }];
  });
  readonly setup = computed(() => this.setupList.rows()[0]);
  private readonly currencies = computed((): Currencies => this.setup()?.currencies ?? new Map());
  readonly total = computed(() => cashTotal(this.drawer(), this.currencies()));

  constructor() {
    void this.setupList.reload();
  }

  /** Keeps the count of an open shift on the device until the user continues. */
  private draft() {
    const draft = this.storage.get('DRAFT_SHIFT_COUNT');
    return {
      params: { typed: draft?.shiftId === this.shift.shift_id ? draft.drawer : undefined },
      keep: ({ typed }: { typed?: Partial<Drawer> }) => this.keepCount(typed),
    };
  }
  private keepCount(drawer: Partial<Drawer> | undefined): void {
    if (!drawer) return this.storage.remove('DRAFT_SHIFT_COUNT');
    try {
      this.storage.set('DRAFT_SHIFT_COUNT', { shiftId: this.shift.shift_id, drawer });
    } catch {
      // if the storage is full, only the draft is lost
    }
  }

  async confirmLeaving(): Promise<boolean> {
    return !this.isCorrection || !this.edited.typed() || this.util.confirmLoss();
  }

  valueOf = (row: CashRow) => valueOf(row, this.currencies());
  symbolOf = (code: string) => this.currencies().get(code)?.currency_symbol ?? '';

  private change(changes: Partial<Drawer>): void {
    this.edited.set(changes);
  }
  private changeCash(index: number, changes: Partial<CashRow>): void {
    this.change({ cash: this.drawer().cash.map((row, position) => (position === index ? { ...row, ...changes } : row)) });
  }

  addCash(): void {
    const { cash } = this.drawer();
    this.change({ cash: [...cash, newCash(this.ownCurrency.currency_code)] });
    afterNextRender(() => showField(this.host, `cash-${cash.length}`), { injector: this.injector });
  }
  removeCash(index: number): void {
    ignoreSecondTap();
    this.change({ cash: this.drawer().cash.filter((_, position) => position !== index) });
  }
  setDenomination(index: number, typed: string): void {
    this.changeCash(index, { denomination: typed });
  }
  setCount(index: number, typed: string): void {
    this.changeCash(index, { count: typed });
  }

  chooseCurrency = userAction(async (index: number) => {
    const displayData = [...this.setup()!.currencies.values()].map(({ currency_code, currency_symbol }) => ({
      value: currency_code,
      displayName: `${currency_symbol} ${currency_code}`,
    }));
    const selectedValues = displayData.filter(({ value }) => value === this.drawer().cash[index]?.currency_code);
    const picked = await this.dialogs.open(itemPicker, { screenClass: t('Stop shift'), displayData, selectedValues, isSearch: true });
    const [chosen] = picked?.selectedEntry ?? [];
    if (chosen) this.changeCash(index, { currency_code: String(chosen.value) });
  });

  addTaking = userAction(async () => {
    const { methods } = this.setup()!;
    const displayData = methods.map(({ method_id, method_name }) => ({ value: method_id!, displayName: paymentModeText(method_name) }));
    const picked = await this.dialogs.open(itemPicker, { screenClass: t('Select payment method'), displayData, isSearch: true });
    const { takings } = this.drawer();
    const chosen = methods.find(({ method_id }) => method_id === picked?.selectedEntry[0]?.value);
    if (!chosen) return;
    this.change({ takings: [...takings, { method: chosen.method_name, method_id: chosen.method_id!, amount: '0' }] });
    afterNextRender(() => showField(this.host, `taking-${takings.length}`), { injector: this.injector });
  });
  removeTaking(index: number): void {
    ignoreSecondTap();
    this.change({ takings: this.drawer().takings.filter((_, position) => position !== index) });
  }
  setTaking(index: number, amount: string): void {
    this.change({ takings: this.drawer().takings.map((row, position) => (position === index ? { ...row, amount } : row)) });
  }

  save = userAction(async () => {
    const { currencies, methods } = this.setup()!;
    if (this.isCorrection) await this.edited.latest();
    // the checked values are stored, even if the user changes something in the meantime
    const drawer = this.drawer();
    const error = drawerError(drawer, currencies);
    if (error) return this.util.presentToast(error);
    if (!(await this.util.confirm('Confirm', 'Are you sure?', 'Yes', 'No'))) return;
    const declaration = toDeclaration(drawer, this.shift, currencies, methods);
    await (this.isCorrection ? this.correct(declaration) : this.close(declaration));
  });

  private async correct(declaration: ShiftDenominationRequest): Promise<void> {
    const stored = this.edited.record();
    this.edited.markSaved(await this.edited.trackSave(this.storeCount({ ...declaration, updated_at: stored.updated_at }, stored)));
    await this.util.presentToast('Shift data updated successfully', 'done');
    this.page.close();
  }

  /** Continues after a failed attempt, even if only its response was lost. */
  private async close(declaration: ShiftDenominationRequest): Promise<void> {
    const { garage_id, user_id, shift_id } = declaration;
    const responses = Promise.all([
      this.backend.getShiftStatus(garage_id, user_id),
      this.backend.getExistingShiftDenominations(shift_id),
    ] as const);
    const [open, stored] = await this.loader.during(responses);
    if (open.active_shift && open.shift_id === shift_id) {
      await this.storeCount(declaration, stored);
      await this.backend.endShift(shift_id);
    } else if (!isSameCount(declaration, stored)) {
      return this.util.presentToast('This shift has already ended. A supervisor can correct its count in the shift history.');
    }
    this.edited.markSaved(declaration);
    await this.navigation.setRoot('Dashboard');
  }

  private storeCount(
    declaration: ShiftDenominationRequest,
    { shift_denomination_id: id }: Partial<ShiftDenomination>,
  ): Promise<ShiftDenomination> {
    return id ? this.backend.updateShiftDenomination(declaration, id) : this.backend.createShiftDenomination(declaration);
  }
}
